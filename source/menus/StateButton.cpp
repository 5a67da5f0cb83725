#include "menus/StateButton.h"

#include "battle_ui/UiMainController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "menus/LinkedUIButton.h"
#include "menus/UpgradeFacilityData.h"
#include "menus/UpgradeFacilityLevelButton.h"
#include "menus/UpgradePanels.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(StateButton);

namespace {
constexpr Color UNTINTED_COLOR{1, 1, 1, 1}, COST_LABEL_COLOR{0.89f, 0.82f, 0.96f, 1},
    TOO_EXPENSIVE_COLOR{1, 0.4f, 0.4f, 1};
}

/// This button buys the selected upgrade. At first, none is selected.
void StateButton::OnCreated() { CurrentState(State::Unavailable); }

/// Listens to all buttons with which the player can select an upgrade: a `LinkedUIButton` stands for a unit upgrade, an
/// `UpgradeFacilityLevelButton` for a skill.
void StateButton::OnStarted() {
    for (LinkedUIButton* button : root->AllBelow<LinkedUIButton>(Inactive::Include))
        button->OnButtonClicked.Add(this, &StateButton::OnButtonClicked);
    for (UpgradeFacilityLevelButton* button : root->AllBelow<UpgradeFacilityLevelButton>(Inactive::Include))
        button->OnSelected.Add(this, &StateButton::OnLevelButtonSelected);
}

/// Makes this button sell the unit upgrade that the player has selected.
void StateButton::OnButtonClicked(LinkedUIButton* button) {
    using UnitUpgradeState = LinkedUIButton::State;
    SetUpgrade(button->object, button->Cost(), button->GetState() == UnitUpgradeState::Activated,
               button->GetState() == UnitUpgradeState::Available);
}

/// Makes this button sell the next level of the skill that the player has selected.
void StateButton::OnLevelButtonSelected(UpgradeFacilityLevelButton* button) {
    using SkillState = UpgradeFacilityLevelButton::State;
    SetUpgrade(button->object, button->GetUpgradeFacilityData().cost,
               button->CurrentState() == SkillState::DONE_UPGRADE, button->CurrentState() != SkillState::LOCKED);
}

/// Makes this button sell the upgrade that has just been selected.
void StateButton::SetUpgrade(Object* upgrade, int cost, bool isBought, bool isUnlocked) {
    selectedButtonGO = upgrade;  // the upgrade's button; "GO" means game object
    selectedUpgradeCost = cost;
    const bool isAffordable = BaseResourceManager::Instance()->Stars() >= cost;
    hasTooFewStars = isUnlocked && !isBought && !isAffordable;
    const bool canBeBought = isUnlocked && isAffordable;
    CurrentState(isBought ? State::Activated : canBeBought ? State::Available : State::Unavailable);
}

void StateButton::ClearUpgrade() {
    selectedButtonGO = nullptr;
    selectedUpgradeCost = 0;
    hasTooFewStars = false;
    CurrentState(State::Unavailable);
}

/// Shows the price of the selected upgrade, and whether the player can buy it.
void StateButton::CurrentState(State state) {
    _currentState = state;
    const int spriteNumber = static_cast<int>(state) + 1;  // each state has a sprite of its own
    Helper::ChangeSprite(buttonSprite, "btn_upgrade_" + std::to_string(spriteNumber));
    const bool hasPrice = state != State::Activated && selectedUpgradeCost > 0;
    numberSprite->Enabled(hasPrice);
    if (hasPrice) Helper::ChangeSprite(numberSprite, GetNumberSpriteName());
    Helper::SetActive(animatedSprite->object, state == State::Available);  // the glow behind the button
    Helper::SetActive(invitation, state == State::Available);              // a hint for new players
    // The price may still be red because the player had too few stars.
    ShowPriceInRed(false);
    if (state == State::Activated) OnActivated(object);  // an event; nothing listens to it yet
}

void StateButton::ShowPriceInRed(bool isRed) {
    numberSprite->color = isRed ? TOO_EXPENSIVE_COLOR : UNTINTED_COLOR;
    costLabel->color = isRed ? TOO_EXPENSIVE_COLOR : COST_LABEL_COLOR;
    LinkedUIButton* unitUpgrade = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (unitUpgrade) unitUpgrade->ShowPriceInRed(isRed);
}

std::string StateButton::GetNumberSpriteName() const {
    return "number" + std::to_string(selectedUpgradeCost) + (_currentState == State::Available ? "_2" : "_1");
}

/// Returns the text that tells the player why the selected unit upgrade cannot be bought. Returns null if the upgrade
/// has been bought already, or if the player has selected a skill or nothing.
const char* StateButton::GetRefusalReason() const {
    const LinkedUIButton* unitUpgrade = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (!unitUpgrade || _currentState == State::Activated) return nullptr;
    // Only the upgrades for Magicians and for Rogues can be locked.
    if (unitUpgrade->GetState() == LinkedUIButton::State::Locked)
        return unitUpgrade->upgradeType == UnitCategoryUpgrade::MAGIC ? "A Magician has to join you first."
                                                                      : "A Rogue has to join you first.";
    // If there are enough stars, the only reason left is that the upgrade before this one is missing.
    const bool hasEnoughStars = BaseResourceManager::Instance()->Stars() >= selectedUpgradeCost;
    return hasEnoughStars ? "Take the one before it first." : "Not enough stars yet.";
}

/// Buys the selected upgrade. If this is not possible, shakes the button and shows the reason.
void StateButton::OnClick() {
    const bool canBuy = _currentState == State::Available && selectedButtonGO;
    if (!canBuy) {
        UiMainController::ShakeButton(object);
        if (hasTooFewStars) ShowPriceInRed(true);
        const char* reason = GetRefusalReason();
        SelectionPanel* panel = reason ? Scene::First<SelectionPanel>() : nullptr;
        if (panel) panel->ShowMessage(reason);
        return;
    }
    if (auto* unitUpgrade = selectedButtonGO->Get<LinkedUIButton>()) {
        // Buys the upgrade and subtracts its price. `payForRestored` only matters for restored upgrades.
        unitUpgrade->SetState(LinkedUIButton::State::Activated, /*isRestored=*/false, /*payForRestored=*/false);
        OnButtonClicked(unitUpgrade);  // shows that it has been bought
    } else if (auto* skill = selectedButtonGO->Get<UpgradeFacilityLevelButton>()) {
        skill->PurchaseUpgrade();
        OnLevelButtonSelected(skill);  // shows the price of the next level
    }
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Confirm");
    SaveDataController::SaveGameData(/*includeUpgrade=*/true);
    OnClickButton(object);  // an event; nothing listens to it yet
}
