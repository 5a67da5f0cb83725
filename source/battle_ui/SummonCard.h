#pragma once

#include "core/CachedTransformObject.h"
#include "records/PlayerClassType.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A card of the summoner's book: a class to summon, or the summoner's own next level. It is dragged to its place, or
/// tapped first and then its place.
class SummonCard final : public CachedTransformObject {
public:
    /// Drag: under the finger. Click: tapped, and waiting for a place. ClickedDrag: touched again.
    NESTED_ENUM(State, None, Drag, Click, ClickedDrag)

    Ref<UISprite> background, flash, selected;
    Ref<UiButtonController> uiButton;
    Ref<Object> actualParent;

    /// The one that is selected, or none.
    static SummonCard* ActiveCard();
    static void ActiveCard(SummonCard* card);
    /// Drops it, and the summon that waits for its place.
    static void NullActiveCard();
    /// The finger that drags it means nothing any more. One that waits for its place goes on waiting.
    static void PutBack();
    /// A finger moves, or was lifted: what of the interface lies under it, where it is, and the ground below.
    static void ActiveCardTap_Move(Object* hitGo, vec2 tapPos, vec3 hitPoint);
    static void ActiveCardTap_Up(Object* hitGo, vec2 tapPos, vec3 hitPoint);

    /// Summoner stands for her next level.
    PlayerClassType AssignedClass() const { return _assignedClass; }
    void AssignedClass(PlayerClassType classType);
    bool IsUpgradeCard() const { return _assignedClass == PlayerClassType::Summoner; }
    State CurrentState() const { return _currentState; }
    void CurrentState(State state) { _currentState = state; }
    /// Writes what it costs. Nothing without a class.
    void ShowPrice(int mana);

    // ---- places in the design, for whoever points at it
    vec3 Pivot() const;
    vec3 ParentOffset() const;

    void OnCardPress(bool isPressed);
    void OnCardClick();
    void SelectUnitToSummon();
    void SelectLevelUpSummoner(bool isSelect);
    void RevertFlashAttributes();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// She has the mana, and a place for a unit.
    bool CanBePaid() const;
    void Select();
    void Deselect();
    void CancelSummon();
    void BeginSummon();
    void FollowFinger(vec2 tapPos);
    /// In the player's hand: who will come.
    void ShowFriend();

    PlayerClassType _assignedClass = PlayerClassType::Summoner;
    State _currentState = State::None;
    static Ref<SummonCard> _activeCard;
    DESCRIBE(SummonCard, (CachedTransformObject), background, flash, selected, uiButton, _assignedClass, _currentState)
};
