#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A card of the summoner's book: a class to summon, or the summoner's own next level. The player drags it to its
/// target, or taps first the card and then the target.
class SummonCard final : public CachedTransformObject {
public:
    /// How the player is holding the card.
    /// - None: the card is in its place, or the player has dragged it away from there.
    /// - Drag: the player has pressed the card, and the finger is still on it.
    /// - Click: the player has tapped the card, and now has to tap a target.
    /// - ClickedDrag: the player has tapped the card and pressed it again. Lifting the finger now puts the card back.
    NESTED_ENUM(State, None, Drag, Click, ClickedDrag)

    Ref<UISprite> background, flash, selected;
    Ref<UiButtonController> uiButton;
    Ref<Object> actualParent;

    /// Returns the card that the player has taken, or null.
    static SummonCard* ActiveCard();
    /// Whether the player has tapped a card and now has to tap its target (state Click).
    static bool IsWaitingForTarget();
    /// Called when a finger moves or is lifted while a card is taken. `touchedWidget` is the part of the interface
    /// under the finger, `hitPoint` the point on the ground.
    static void ActiveCardTap_Move(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);
    static void ActiveCardTap_Up(const Object* touchedWidget, vec3 hitPoint);

    State CurrentState() const { return _currentState; }
    /// The class that the card summons, or `Summoner` on the card for the summoner's next level.
    PlayerClassType AssignedClass() const { return _assignedClass; }
    void AssignedClass(PlayerClassType classType);
    bool IsUpgradeCard() const { return _assignedClass == SUMMONER; }
    void ShowPrice(int mana);

    // ---- positions in design coordinates, for the lessons that point at the card
    vec3 Pivot() const;
    vec3 ParentOffset() const;

    void OnCardPress(bool isPressed);
    /// Select is called when the player takes the card, Deselect when the card goes back or has been played.
    void Select();
    void Deselect();

    void OnCreated() override;
    void OnEnabled() override;
    /// Darkens the card while it cannot be taken.
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// False while a lesson does not allow summoning.
    static bool IsAllowed();
    /// Whether there is enough mana and, for a unit, a free slot.
    bool CanBePlayed() const;
    void SelectUnitToSummon() const;
    static void SelectLevelUpSummoner();
    void FollowFinger(vec2 fingerPos);
    /// Makes the sprite that follows the finger a smaller copy of the card.
    void MakeDragCopy();

    PlayerClassType _assignedClass{};
    State _currentState = State::None;
    DESCRIBE(SummonCard, (CachedTransformObject), background, flash, selected, uiButton, _assignedClass, _currentState)
};
