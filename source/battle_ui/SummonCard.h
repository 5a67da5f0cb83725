#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A card of the summoner's book: a class to summon, or the summoner's own next level. It is dragged to its place, or
/// tapped first and then its place.
class SummonCard final : public CachedTransformObject {
public:
    /// Of the one in the player's hand. None: dragged off its place. Drag: the finger that took it still lies on it.
    /// Click: tapped, and waiting for a place. ClickedDrag: touched again.
    NESTED_ENUM(State, None, Drag, Click, ClickedDrag)

    Ref<UISprite> background, flash, selected;
    Ref<UiButtonController> uiButton;
    Ref<Object> actualParent;

    /// The one in the player's hand, or none.
    static SummonCard* ActiveCard();
    /// No finger has to hold it.
    static bool WaitsForPlace();
    /// A finger moves, or was lifted, while one is in the player's hand: what of the interface lies under it, where it
    /// is, and the ground below.
    static void ActiveCardTap_Move(const Object* hitGo, vec2 tapPos, vec3 hitPoint);
    static void ActiveCardTap_Up(const Object* hitGo, vec3 hitPoint);

    State CurrentState() const { return _currentState; }
    /// Summoner stands for her next level.
    PlayerClassType AssignedClass() const { return _assignedClass; }
    void AssignedClass(PlayerClassType classType);
    bool IsUpgradeCard() const { return _assignedClass == SUMMONER; }
    /// Writes what it costs. Nothing without a class.
    void ShowPrice(int mana);

    // ---- places in the design, for whoever points at it
    vec3 Pivot() const;
    vec3 ParentOffset() const;

    void OnCardPress(bool isPressed);
    /// It lies in the player's hand now, and goes back.
    void Select();
    void Deselect();

    void OnCreated() override;
    void OnEnabled() override;
    /// Bright while a press would take it.
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// Some lessons hold it back.
    static bool IsAllowed();
    /// She has the mana, and a place for a unit.
    bool CanBePaid() const;
    void SelectUnitToSummon() const;
    static void SelectLevelUpSummoner();
    void FollowFinger(vec2 tapPos);
    /// In the player's hand: who will come.
    void ShowFriend();

    PlayerClassType _assignedClass{};
    State _currentState = State::None;
    DESCRIBE(SummonCard, (CachedTransformObject), background, flash, selected, uiButton, _assignedClass, _currentState)
};
