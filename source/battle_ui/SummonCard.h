#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A card with which the player summons a unit or raises the summoner's level. The player drags the card to its target,
/// or taps first the card and then the target.
class SummonCard final : public CachedTransformObject {
public:
    /// How the player uses the card now.
    /// - None: not at all, or he is dragging the card over the battlefield.
    /// - Drag: his finger is on the card. Despite the name, he is not dragging the card yet.
    /// - Click: he has tapped the card, and now has to tap its target.
    /// - ClickedDrag: he has tapped the card before, and his finger is on the card again. If he lifts the finger here,
    ///   the card is put back.
    NESTED_ENUM(State, None, Drag, Click, ClickedDrag)

    Ref<UISprite> background, selected;
    /// Makes the card flash. While the player drags the card, this sprite is the copy that follows the finger.
    Ref<UISprite> flash;
    Ref<UiButtonController> uiButton;
    Ref<Object> actualParent;  // the panel that the card lies on

    /// Returns the card that the player is dragging or has tapped, or null.
    static SummonCard* ActiveCard();
    /// Whether the player has tapped a card and now has to tap its target.
    static bool IsWaitingForTarget();
    /// Called when the finger moves while the player uses a card. Drags the card, and shows whether it can be dropped
    /// here. The finger is at `fingerPos` on the screen, in pixels, and at `hitPoint` on the ground. `touchedWidget` is
    /// the button or panel under the finger, or null.
    static void ActiveCardTap_Move(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);
    /// Called when the player lifts the finger while he uses a card. After the first tap on the card, the card waits
    /// for a tap on its target. Otherwise plays the card at `hitPoint` on the ground, or puts it back. `touchedWidget`
    /// is the button or panel under the finger, or null.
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
    /// Highlights the card, and makes the copy of the card that follows the finger.
    void Select();
    /// Called when the card has been played or put back. Removes the highlight from the card, and hides the copy of the
    /// card that followed the finger.
    void Deselect();

    void OnCreated() override;
    void OnEnabled() override;
    /// Darkens the card while it cannot be taken.
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// Whether the player may take a card now. A lesson can forbid that during the fight.
    static bool IsAllowed();
    /// Whether there is enough mana for this card. If the card summons a unit, there must also be a free place for the
    /// unit beside the summoner.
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
