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
    /// Tells taps on the card from drags.
    /// - Drag: the finger has pressed the card and has not left it yet. It may become a tap or a drag.
    /// - Click: the player has tapped the card, and now has to tap a target.
    /// - ClickedDrag: the player has tapped the card and then pressed it again. Lifting the finger puts the card back.
    /// - None: everything else. The card is unused, or the finger has dragged it away from its place.
    NESTED_ENUM(State, None, Drag, Click, ClickedDrag)

    Ref<UISprite> background, flash, selected;  // `flash` also serves as the copy of the card that follows the finger
    Ref<UiButtonController> uiButton;
    Ref<Object> actualParent;  // the object of the SummonCardsPanel

    /// Returns the card that the player has taken, or null.
    static SummonCard* ActiveCard();
    /// Whether the player has tapped a card and now has to tap its target.
    static bool IsWaitingForTarget();
    /// Called when a finger moves or is lifted while a card is taken. `touchedWidget` is the part of the interface
    /// under the finger, or null; `hitPoint` is the point on the ground.
    static void ActiveCardTap_Move(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);
    static void ActiveCardTap_Up(const Object* touchedWidget, vec3 hitPoint);

    State CurrentState() const { return _currentState; }
    /// The class that the card summons. On the card for the summoner's next level it is `Summoner`.
    PlayerClassType AssignedClass() const { return _assignedClass; }
    void AssignedClass(PlayerClassType classType);
    bool IsUpgradeCard() const { return _assignedClass == SUMMONER; }
    void ShowPrice(int mana);

    // ---- positions in design coordinates, for the lessons that point at the card
    vec3 Pivot() const;
    vec3 ParentOffset() const;

    void OnCardPress(bool isPressed);
    /// Called when the player takes the card. Deselect is called when the card has been played or put back.
    void Select();
    void Deselect();

    void OnCreated() override;
    void OnEnabled() override;
    /// Darkens the card while it cannot be taken.
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// False while a lesson forbids summoning units.
    static bool IsAllowed();
    /// Whether there is enough mana and, for a unit, a free slot.
    bool CanBePlayed() const;
    void SelectUnitToSummon() const;
    static void SelectLevelUpSummoner();
    /// Moves the copy of the card to the finger.
    void FollowFinger(vec2 fingerPos);
    /// Turns the flash sprite into a smaller copy of the card, which can follow the finger.
    void MakeDragCopy();

    PlayerClassType _assignedClass{};
    State _currentState = State::None;
    DESCRIBE(SummonCard, (CachedTransformObject), background, flash, selected, uiButton, _assignedClass, _currentState)
};
