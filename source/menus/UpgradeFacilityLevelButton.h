#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class UISprite;
struct UpgradeFacilityData;

/// A button on the upgrade screen for one of the skills of the Summoner, the player's main character. Each purchase
/// raises the skill by one level.
class UpgradeFacilityLevelButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, LOCKED, AVAILABLE, UPGRADE_ABLE, NOT_ENUF_GOLD, DONE_UPGRADE)

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::SKILLA;
    Ref<UISprite> bgSprite, buttonSprite;

    Event<UpgradeFacilityLevelButton*> OnSelected, OnStateChanged;
    Event<UpgradeFacilityLevelButton*> OnUpgrade;  // fires when the level of the skill has risen

    int CurrentLevel() const { return _currentLevel; }
    /// Sets the level of the skill. A level below 0 locks the skill.
    void CurrentLevel(int level);
    /// Returns the highest level that the skill can reach.
    int MaxCount() const;
    State CurrentState() const { return _currentState; }
    /// Sets the state and updates the picture. For an unlocked skill, pass AVAILABLE. The function then finds out the
    /// exact state itself, such as NOT_ENUF_GOLD if the player has too few stars.
    void CurrentState(State state);
    /// Returns the texts and the price of the skill's next level. At the highest level, returns those of this level.
    const UpgradeFacilityData& GetUpgradeFacilityData() const;
    /// Updates the button after the player's number of stars has changed.
    void Refresh();
    /// Buys the next level of the skill. Does nothing if there is none, or if the player has too few stars.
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

    Ref<Object> uiRoot;  // the upgrade screen, which contains all upgrade buttons
    int _currentLevel = 0;
    State _currentState = State::LOCKED;
    bool _isSelected = false;
    DESCRIBE(UpgradeFacilityLevelButton, (CachedTransformObject), upgradeType, bgSprite, buttonSprite, uiRoot,
             _currentLevel, _currentState, _isSelected, OnSelectedButton)
};
