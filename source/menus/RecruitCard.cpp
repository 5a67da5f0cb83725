/*
 * Fills in one hiring card and keeps its price tag in step with the player's coins. `UnitRecruit`
 * picks the unit, and `UpdateCardStatus` then redraws the tag from the unit's record, as it does
 * after a coin change or a successful hire. A tap only opens the question; the answer comes back
 * through `ChoicePanel::onConfirm` and leads to `OnUnitRecruited`, which does the hiring.
 */
#include "menus/RecruitCard.h"

#include "battle_ui/ConfirmationPanel.h"
#include "battle_ui/NotEnoughResourcePanel.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/data/Text.h"
#include "engine/interface/Interface.h"
#include "menus/TavernPanel.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(RecruitCard);

namespace {
constexpr const char *UNITS_OWNED_STRING = "units_owned", *UNITS_BUY_STRING = "units_buy",
                     *UNITS_TOO_EXPENSIVE_STRING = "units_buy_off";
}  // namespace

void RecruitCard::OnEnabled() { Listen(true); }
void RecruitCard::OnDisabled() { Listen(false); }

/// Starts or stops listening to taps on the card, and to changes of the player's coins.
void RecruitCard::Listen(bool shouldListen) {
    Helper::Listen(buyBtn->onButtonClick, shouldListen, this, &RecruitCard::OnCardClick);
    if (auto* purse = BaseResourceManager::Instance())
        Helper::Listen(purse->OnCoinChangedEventHandler, shouldListen, this, &RecruitCard::OnCoinsChanged);
}

/// Shows a unit on this card.
void RecruitCard::UnitRecruit(PlayerClassType classType) {
    // Must be set before `UpdateCardStatus` runs below, because that function looks up the record
    // by this field.
    unitRecruit = classType;
    object->name = ToText(classType);
    const UnitCollection& unit = *MainController::GetUnitCollection(classType);
    Helper::ChangeSprite(image, "units_" + Text::Lower(ToText(classType)));
    name->text = Localized(unit.name);
    const GameData::UnitRecruit& recruit = *SaveDataController::GetUnlockedUnitRecruit(classType);
    name->color = recruit.textColorTint;
    desc->text = Localized(unit.description);
    UpdateCardStatus();
}

/// Shows the price of the unit, or that it has already been hired.
void RecruitCard::UpdateCardStatus() {
    const GameData::UnitRecruit& recruit = *SaveDataController::GetUnlockedUnitRecruit(unitRecruit);
    coin->Enabled(!recruit.owned);
    price->Enabled(!recruit.owned);
    price->text = std::to_string(recruit.price);
    // The exact price is enough: with 50 coins, a unit for 50 is affordable and one for 51 is not.
    const bool isAffordable = BaseResourceManager::Instance()->Coins() >= recruit.price;
    const char* const priceTag = isAffordable ? UNITS_BUY_STRING : UNITS_TOO_EXPENSIVE_STRING;
    // Ownership takes priority, so an owned unit shows the owned sign however few coins are left.
    Helper::ChangeSprite(ownedImage, recruit.owned ? UNITS_OWNED_STRING : priceTag);
}

/// Asks the player whether to hire the unit.
void RecruitCard::OnCardClick() {
    const GameData::UnitRecruit* recruit = SaveDataController::GetUnlockedUnitRecruit(unitRecruit);
    // The price is not checked here, so a tap on a unit that is too expensive also gets past this
    // line.
    if (!recruit || recruit->owned || !TavernPanel::CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    ConfirmationPanel::Open(unitRecruit, SwitchAtlasPanel::AtlasType::Tavern);
    ChoicePanel::onConfirm.Add(this, &RecruitCard::OnConfirm);
}

void RecruitCard::OnUnitRecruited(bool isConfirmed, bool subtractsPrice) {
    // After a "no", `RecruitUnit` is not called at all. If it returns false, the card stays as it
    // was.
    if (isConfirmed && ConfirmationPanel::RecruitUnit(unitRecruit, subtractsPrice)) UpdateCardStatus();
}

void RecruitCard::OnConfirm_NotEnoughResource(bool) {
    if (NotEnoughResourcePanel::panel) NotEnoughResourcePanel::panel->Close();
}
