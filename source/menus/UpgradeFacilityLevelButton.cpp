/*
 * Keeps the level of one skill and derives the button's state, pictures and price from it. A new
 * level sets the state, which redraws the button and then notifies listeners. A purchase takes the
 * same path, and its OnUpgrade event lets UpgradeFacilityManager count the level.
 */
#include "menus/UpgradeFacilityLevelButton.h"

#include <algorithm>

#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "menus/StateButton.h"
#include "menus/UpgradeFacilityManager.h"
#include "persistence/BaseResourceManager.h"

DESCRIBED_BEHAVIOUR(UpgradeFacilityLevelButton);

namespace {
constexpr const char* SELECTED_BACKGROUND = "ui_upgfac_upgtier_bgprogress_on";
// Indexed by the number of the State, so the entries must keep the order of that enum:
// NOT_ENUF_GOLD is 3 and picks "not_enuf_gold".
constexpr const char* BACKGROUNDS_BY_STATE[] = {"ui_upgfac_upgtier_bgprogress_unav", "upgradable", "upgradable",
                                                "not_enuf_gold", "ui_upgfac_upgtier_bgprogress_unav"};
}  // namespace

int UpgradeFacilityLevelButton::MaxCount() const { return UpgradeFacilityManager::GetUpgradeTypeMaxCount(upgradeType); }

/// Sets the skill's level. A level below 0 locks the skill.
void UpgradeFacilityLevelButton::CurrentLevel(int level) {
    const int previousLevel = _currentLevel;
    _currentLevel = std::clamp(level, 0, MaxCount());  // a locked skill has level 0
    if (level < 0) return CurrentState(State::LOCKED);
    CurrentState(State::AVAILABLE);
    // Fires once even if the level jumps, for example from 0 to 3 when a saved game is loaded. The
    // manager ignores it then, or the loaded levels would be counted again.
    if (previousLevel < _currentLevel) OnUpgrade(this);
}

/// Sets the state. AVAILABLE is replaced by a more exact one: complete, affordable, or too few stars (NOT_ENUF_GOLD).
void UpgradeFacilityLevelButton::CurrentState(State state) {
    if (state == State::AVAILABLE)
        state = _currentLevel == MaxCount() ? State::DONE_UPGRADE
                : IsAffordable()            ? State::UPGRADE_ABLE
                                            : State::NOT_ENUF_GOLD;
    _currentState = state;
    Draw();
    OnStateChanged(this);
}

void UpgradeFacilityLevelButton::Refresh() {
    if (_currentState != State::LOCKED) CurrentState(State::AVAILABLE);
}

void UpgradeFacilityLevelButton::Draw() {
    bgSprite->spriteName = _isSelected ? SELECTED_BACKGROUND : BACKGROUNDS_BY_STATE[static_cast<int>(_currentState)];
    buttonSprite->spriteName = GetUpgradeFacilityData().iconSpriteName;
}

const UpgradeFacilityData& UpgradeFacilityLevelButton::GetUpgradeFacilityData() const {
    // At level 2 this is the upgrade of tier 3. At level 5 the index is clamped to 4, the last
    // upgrade.
    return UpgradeFacilityData::NextUpgrade(upgradeType, _currentLevel);
}

bool UpgradeFacilityLevelButton::IsAffordable() const {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    return purse && purse->Stars() >= GetUpgradeFacilityData().cost;
}

void UpgradeFacilityLevelButton::PurchaseUpgrade() {
    if (_currentLevel == MaxCount() || !IsAffordable()) return;
    // Pay before raising the level, because the price is looked up by the current level.
    BaseResourceManager::Instance()->DeductStars(GetUpgradeFacilityData().cost);
    CurrentLevel(_currentLevel + 1);
}

// ---- selection

/// Selects this skill and deselects everything else. With false, only deselects this one.
void UpgradeFacilityLevelButton::IsSelected(bool isSelected) {
    _isSelected = isSelected;
    Draw();
    // Deselecting ends here, so buttons that answer the call below do not start another round of
    // calls.
    if (!isSelected) return;
    uiRoot->CallBelow("OnSelectedButton", object);  // deselects all other upgrades
    OnSelected(this);
}

void UpgradeFacilityLevelButton::OnSelectedButton(Object* selectedButton) {
    if (selectedButton != object) IsSelected(false);
}

void UpgradeFacilityLevelButton::OnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    IsSelected(true);
}

void UpgradeFacilityLevelButton::OnDoubleClick() {
    // The purchase goes through the buy button, so a double click does nothing unless that button
    // is Available.
    StateButton* buyButton = Scene::First<StateButton>();
    if (buyButton && buyButton->CurrentState() == StateButton::State::Available) buyButton->OnClick();
}
