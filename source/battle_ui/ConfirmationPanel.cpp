#include "battle_ui/ConfirmationPanel.h"

#include "battle_ui/NotEnoughResourcePanel.h"
#include "battle_ui/UiCardUnlockController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/SideBySide.h"
#include "engine/interface/Interface.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ConfirmationPanel);

namespace {
constexpr float WORD_SPACING = 8, COINS_LINE_SPACING = 5;
}  // namespace

void ConfirmationPanel::Open(PlayerClassType recruit, SwitchAtlasPanel::AtlasType atlasType) {
    if (!panel) return;
    panel->object->Get<SwitchAtlasPanel>()->SwitchAtlas(atlasType);
    // The panel translates and measures its texts when it is enabled, so it has to be shown first.
    panel->Show();
    panel->SetupUI(recruit);
}

/// Fills in the unit's name, its price and the player's coins.
void ConfirmationPanel::SetupUI(PlayerClassType classType) {
    const GameData::UnitRecruit& recruit = *SaveDataController::GetUnlockedUnitRecruit(classType);
    const int coins = BaseResourceManager::Instance()->Coins();
    price = recruit.price;
    priceLabel->text = std::to_string(price);
    coinsLabel->text = " " + std::to_string(coins) + " " + Localized(coins < 2 ? "coin" : "coins");
    classLabel->text = Localized(PlayerController::ClassNameFix(classType));
    classLabel->color = recruit.textColorTint;
    WriteQuestion();
    SideBySide::Arrange(coinsLine, COINS_LINE_SPACING);
}

/// Writes the question around the unit's name. The name is a separate label because it has its own colour. In Japanese
/// it comes first, without a space after it.
void ConfirmationPanel::WriteQuestion() {
    const std::string namePlaceholder = "…", question = Localized("Recruit …");
    const std::size_t nameStart = question.find(namePlaceholder);
    purchaseText->text = question.substr(0, nameStart) + question.substr(nameStart + namePlaceholder.size());
    const bool isNameFirst = nameStart == 0;
    if (isNameFirst)
        SideBySide::Arrange({classLabel, purchaseText}, /*gap=*/0);
    else
        SideBySide::Arrange({purchaseText, classLabel}, WORD_SPACING);
}

void ConfirmationPanel::OnAnswered(bool isYes) {
    isTooExpensive = isYes && BaseResourceManager::Instance()->Coins() < price;
}

void ConfirmationPanel::ClosePanel() {
    ChoicePanel::ClosePanel();
    if (isTooExpensive) NotEnoughResourcePanel::Open();
}

/// Recruits a unit and saves the game. Returns false if the unit cannot be recruited, is already owned or is too
/// expensive. If `subtractsPrice` is false, the player's coins are neither checked nor changed.
bool ConfirmationPanel::RecruitUnit(PlayerClassType classType, bool subtractsPrice) {
    GameData::UnitRecruit* recruit = SaveDataController::GetUnlockedUnitRecruit(classType);
    BaseResourceManager* wallet = BaseResourceManager::Instance();
    if (!recruit || recruit->owned) return false;
    const bool isForSale = recruit->price > 0;
    const bool canPay = isForSale && wallet->Coins() >= recruit->price;
    if (subtractsPrice && !canPay) return false;
    recruit->owned = true;
    MainController::PlayAudio_SoundEffect_UI("SFX_Reward_CardUnlock");
    if (subtractsPrice) wallet->DeductCoins(recruit->price);
    SaveDataController::UpdateUnitEnemyCollection();             // the books about units and enemies
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);  // the player's upgrades have not changed
    UiCardUnlockController::ShowBought(classType);
    return true;
}
