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

void StateButton::OnCreated() { CurrentState(State::Unavailable); }

void StateButton::OnStarted() {
    for (LinkedUIButton* button : root->AllBelow<LinkedUIButton>(Inactive::Include))
        button->OnButtonClicked.Add(this, &StateButton::OnButtonClicked);
    for (UpgradeFacilityLevelButton* button : root->AllBelow<UpgradeFacilityLevelButton>(Inactive::Include))
        button->OnSelected.Add(this, &StateButton::OnLevelButtonSelected);
}

void StateButton::OnButtonClicked(LinkedUIButton* button) {
    using UnitUpgradeState = LinkedUIButton::State;
    SetUpgrade(button->object, button->Cost(), button->GetState() == UnitUpgradeState::Activated,
               button->GetState() == UnitUpgradeState::Available);
}

void StateButton::OnLevelButtonSelected(UpgradeFacilityLevelButton* button) {
    using SkillState = UpgradeFacilityLevelButton::State;
    SetUpgrade(button->object, button->GetUpgradeFacilityData().cost,
               button->CurrentState() == SkillState::DONE_UPGRADE, button->CurrentState() != SkillState::LOCKED);
}

/// Makes this button sell the upgrade that has just been selected.
void StateButton::SetUpgrade(Object* upgrade, int cost, bool isBought, bool isUnlocked) {
    selectedButtonGO = upgrade;
    selectedUpgradeCost = cost;
    const bool isAffordable = BaseResourceManager::Instance()->Stars() >= cost;
    hasTooFewStars = isUnlocked && !isBought && !isAffordable;
    CurrentState(isBought ? State::Activated : isUnlocked && isAffordable ? State::Available : State::Unavailable);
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
    const int spriteNumber = static_cast<int>(state) + 1;
    Helper::ChangeSprite(buttonSprite, "btn_upgrade_" + std::to_string(spriteNumber));
    numberSprite->Enabled(state != State::Activated && selectedUpgradeCost > 0);
    if (numberSprite->Enabled()) Helper::ChangeSprite(numberSprite, GetNumberSpriteName());
    Helper::SetActive(animatedSprite->object, state == State::Available);
    Helper::SetActive(invitation, state == State::Available);  // a hint for new players
    ShowPriceInRed(false);
    if (state == State::Activated) OnActivated(object);
}

/// Shows the price in red after an attempt to buy with too few stars.
void StateButton::ShowPriceInRed(bool isRed) {
    numberSprite->color = isRed ? TOO_EXPENSIVE_COLOR : UNTINTED_COLOR;
    costLabel->color = isRed ? TOO_EXPENSIVE_COLOR : COST_LABEL_COLOR;
    LinkedUIButton* unitUpgrade = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (unitUpgrade) unitUpgrade->ShowPriceInRed(isRed);
}

std::string StateButton::GetNumberSpriteName() const {
    return "number" + std::to_string(selectedUpgradeCost) + (_currentState == State::Available ? "_2" : "_1");
}

/// Returns why the selected upgrade cannot be bought. Null if it has been bought, or if no unit upgrade is selected.
const char* StateButton::GetRefusalReason() const {
    const LinkedUIButton* unitUpgrade = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (!unitUpgrade || _currentState == State::Activated) return nullptr;
    if (unitUpgrade->GetState() == LinkedUIButton::State::Locked)
        return unitUpgrade->upgradeType == UnitCategoryUpgrade::MAGIC ? "A Magician has to join you first."
                                                                      : "A Rogue has to join you first.";
    return BaseResourceManager::Instance()->Stars() < selectedUpgradeCost ? "Not enough stars yet."
                                                                          : "Take the one before it first.";
}

/// Buys the selected upgrade. If this is not possible, shakes the button and shows the reason.
void StateButton::OnClick() {
    if (_currentState != State::Available || !selectedButtonGO) {
        UiMainController::ShakeButton(object);
        if (hasTooFewStars) ShowPriceInRed(true);
        const char* reason = GetRefusalReason();
        SelectionPanel* panel = reason ? Scene::First<SelectionPanel>() : nullptr;
        if (panel) panel->ShowMessage(reason);
        return;
    }
    if (auto* unitUpgrade = selectedButtonGO->Get<LinkedUIButton>()) {
        unitUpgrade->SetState(LinkedUIButton::State::Activated, /*isRestored=*/false,
                              /*payForRestored=*/false);  // pays and unlocks it
        OnButtonClicked(unitUpgrade);
    } else if (auto* skill = selectedButtonGO->Get<UpgradeFacilityLevelButton>()) {
        skill->PurchaseUpgrade();
        OnLevelButtonSelected(skill);
    }
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Confirm");
    SaveDataController::SaveGameData(/*includeUpgrade=*/true);
    OnClickButton(object);
}
