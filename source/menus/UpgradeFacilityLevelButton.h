#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class UISprite;
struct UpgradeFacilityData;

/// A skill of the Summoner on the upgrade screen, which is improved level by level.
class UpgradeFacilityLevelButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, LOCKED, AVAILABLE, UPGRADE_ABLE, NOT_ENUF_GOLD, DONE_UPGRADE)

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::SKILLA;
    Ref<UISprite> bgSprite, buttonSprite;

    Event<UpgradeFacilityLevelButton*> OnSelected, OnStateChanged;
    Event<UpgradeFacilityLevelButton*> OnUpgrade;  // its level has risen

    int CurrentLevel() const { return _currentLevel; }
    /// Below 0 it is locked.
    void CurrentLevel(int level);
    int MaxCount() const;
    State CurrentState() const { return _currentState; }
    /// Of what is available it finds out itself whether it can be paid.
    void CurrentState(State state);
    /// The next level, or the last one.
    const UpgradeFacilityData& GetUpgradeFacilityData() const;
    /// As it looks with what is in the purse now.
    void Refresh();
    /// Does nothing if there are not enough stars.
    void PurchaseUpgrade();

    bool IsSelected() const { return _isSelected; }
    void IsSelected(bool isSelected);
    /// Somebody on the screen has been selected.
    void OnSelectedButton(Object* selected);

    void OnClick() override;
    /// Buys the next level.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    void Draw();

    Ref<Object> uiRoot;  // of all who want to know who is selected
    int _currentLevel = 0;
    State _currentState = State::LOCKED;
    bool _isSelected = false;
    DESCRIBE(UpgradeFacilityLevelButton, (CachedTransformObject), upgradeType, bgSprite, buttonSprite, uiRoot,
             _currentLevel, _currentState, _isSelected, OnSelectedButton)
};
