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
    /// A level below 0 locks the skill.
    void CurrentLevel(int level);
    /// Returns the highest level.
    int MaxCount() const;
    State CurrentState() const { return _currentState; }
    /// Sets the state. AVAILABLE is replaced by the exact state: DONE_UPGRADE at the highest level, otherwise
    /// UPGRADE_ABLE, or NOT_ENUF_GOLD if there are too few stars.
    void CurrentState(State state);
    /// Returns the data of the next level, or of the last one if there are no more.
    const UpgradeFacilityData& GetUpgradeFacilityData() const;
    /// Updates the button for the player's present number of stars.
    void Refresh();
    /// Buys the next level. Does nothing if there are not enough stars.
    void PurchaseUpgrade();

    bool IsSelected() const { return _isSelected; }
    /// Selects this skill and deselects everything else. With false, only deselects this one.
    void IsSelected(bool isSelected);
    /// Called when any upgrade of the screen has been selected. Deselects this one if `selectedButton` is another.
    void OnSelectedButton(Object* selectedButton);

    void OnClick() override;
    /// Buys the next level.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    void Draw();

    Ref<Object> uiRoot;  // OnSelectedButton is called on everything below this object
    int _currentLevel = 0;
    State _currentState = State::LOCKED;
    bool _isSelected = false;
    DESCRIBE(UpgradeFacilityLevelButton, (CachedTransformObject), upgradeType, bgSprite, buttonSprite, uiRoot,
             _currentLevel, _currentState, _isSelected, OnSelectedButton)
};
