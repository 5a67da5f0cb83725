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
constexpr Color AS_DRAWN{1, 1, 1, 1}, COST{0.89f, 0.82f, 0.96f, 1}, TOO_DEAR{1, 0.4f, 0.4f, 1};
}

void StateButton::OnCreated() { CurrentState(State::Unavailable); }

void StateButton::OnStarted() {
    for (LinkedUIButton* button : root->AllBelow<LinkedUIButton>(Inactive::Include))
        button->OnButtonClicked.Add(this, &StateButton::OnButtonClicked);
    for (UpgradeFacilityLevelButton* button : root->AllBelow<UpgradeFacilityLevelButton>(Inactive::Include))
        button->OnSelected.Add(this, &StateButton::OnLevelButtonSelected);
}

void StateButton::OnButtonClicked(LinkedUIButton* button) {
    using Node = LinkedUIButton::State;
    Offer(button->object, button->Cost(), button->GetState() == Node::Activated, button->GetState() == Node::Available);
}

void StateButton::OnLevelButtonSelected(UpgradeFacilityLevelButton* button) {
    using Level = UpgradeFacilityLevelButton::State;
    Offer(button->object, button->GetUpgradeFacilityData().cost, button->CurrentState() == Level::DONE_UPGRADE,
          button->CurrentState() != Level::LOCKED);
}

void StateButton::Offer(Object* upgrade, int cost, bool isBought, bool isOffered) {
    selectedButtonGO = upgrade;
    selectedUpgradeCost = cost;
    const bool isAffordable = BaseResourceManager::Instance()->Stars() >= cost;
    isBeyondPurse = isOffered && !isBought && !isAffordable;
    CurrentState(isBought ? State::Activated : isOffered && isAffordable ? State::Available : State::Unavailable);
}

void StateButton::OfferNothing() {
    selectedButtonGO = nullptr;
    selectedUpgradeCost = 0;
    isBeyondPurse = false;
    CurrentState(State::Unavailable);
}

void StateButton::CurrentState(State state) {
    _currentState = state;
    const int face = static_cast<int>(state) + 1;
    Helper::ChangeSprite(buttonSprite, "btn_upgrade_" + std::to_string(face));
    numberSprite->Enabled(state != State::Activated && selectedUpgradeCost > 0);
    if (numberSprite->Enabled()) Helper::ChangeSprite(numberSprite, GetNumberSpriteName());
    Helper::SetActive(animatedSprite->object, state == State::Available);
    Helper::SetActive(invitation, state == State::Available);
    ShowTooDear(false);
    if (state == State::Activated) OnActivated(object);
}

void StateButton::ShowTooDear(bool isTooDear) {
    numberSprite->color = isTooDear ? TOO_DEAR : AS_DRAWN;
    costLabel->color = isTooDear ? TOO_DEAR : COST;
    LinkedUIButton* node = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (node) node->IsTooDear(isTooDear);
}

std::string StateButton::GetNumberSpriteName() const {
    return "number" + std::to_string(selectedUpgradeCost) + (_currentState == State::Available ? "_2" : "_1");
}

/// Returns why the selected upgrade cannot be bought. Null if it has been bought, or if no unit upgrade is selected.
const char* StateButton::WhyNot() const {
    const LinkedUIButton* node = selectedButtonGO ? selectedButtonGO->Get<LinkedUIButton>() : nullptr;
    if (!node || _currentState == State::Activated) return nullptr;
    if (node->GetState() == LinkedUIButton::State::Locked)
        return node->upgradeType == UnitCategoryUpgrade::MAGIC ? "A Magician has to join you first."
                                                               : "A Rogue has to join you first.";
    return BaseResourceManager::Instance()->Stars() < selectedUpgradeCost ? "Not enough stars yet."
                                                                          : "Take the one before it first.";
}

void StateButton::OnClick() {
    if (_currentState != State::Available || !selectedButtonGO) {
        UiMainController::ShakeButton(object);
        if (isBeyondPurse) ShowTooDear(true);
        const char* reason = WhyNot();
        SelectionPanel* panel = reason ? Scene::First<SelectionPanel>() : nullptr;
        if (panel) panel->Say(reason);
        return;
    }
    if (auto* node = selectedButtonGO->Get<LinkedUIButton>()) {
        node->SetState(LinkedUIButton::State::Activated, false, false);
        OnButtonClicked(node);
    } else if (auto* skill = selectedButtonGO->Get<UpgradeFacilityLevelButton>()) {
        skill->PurchaseUpgrade();
        OnLevelButtonSelected(skill);
    }
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Confirm");
    SaveDataController::SaveGameData(true);
    OnClickButton(object);
}
