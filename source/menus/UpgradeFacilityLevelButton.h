#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class UISprite;
struct UpgradeFacilityData;

/// The button of one of the Summoner's skills on the upgrade screen. Skills are upgraded level by level.
class UpgradeFacilityLevelButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, LOCKED, AVAILABLE, UPGRADE_ABLE, NOT_ENUF_GOLD, DONE_UPGRADE)

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::SKILLA;
    Ref<UISprite> bgSprite, buttonSprite;

    Event<UpgradeFacilityLevelButton*> OnSelected, OnStateChanged;
    Event<UpgradeFacilityLevelButton*> OnUpgrade;  // fires when the level has risen

    int CurrentLevel() const { return _currentLevel; }
    /// Sets the level of the skill. A level below 0 locks the skill.
    void CurrentLevel(int level);
    /// Returns the highest level of the skill.
    int MaxCount() const;
    State CurrentState() const { return _currentState; }
    /// Sets the state. AVAILABLE is replaced by the exact state: DONE_UPGRADE at the highest level, UPGRADE_ABLE if the
    /// player can pay for the next level, and NOT_ENUF_GOLD if he has too few stars.
    void CurrentState(State state);
    /// Returns the texts and the price of the skill's next level. At the highest level, returns those of this level.
    const UpgradeFacilityData& GetUpgradeFacilityData() const;
    /// Updates the button after the player's number of stars has changed.
    void Refresh();
    /// Buys the next level of the skill. Does nothing if the player has too few stars.
    void PurchaseUpgrade();

    bool IsSelected() const { return _isSelected; }
    /// With true, selects this skill and deselects all other upgrades. With false, deselects this skill.
    void IsSelected(bool isSelected);
    /// Called when the player selects an upgrade. Deselects this skill, unless its button is `selectedButton`.
    void OnSelectedButton(Object* selectedButton);

    void OnClick() override;
    /// Buys the next level of the skill.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    void Draw();

    Ref<Object> uiRoot;  // the parent of all buttons with which the player selects an upgrade
    int _currentLevel = 0;
    State _currentState = State::LOCKED;
    bool _isSelected = false;
    DESCRIBE(UpgradeFacilityLevelButton, (CachedTransformObject), upgradeType, bgSprite, buttonSprite, uiRoot,
             _currentLevel, _currentState, _isSelected, OnSelectedButton)
};
