#pragma once

#include "core/Singleton.h"

class EnemyController;
class Object;
class PlayerController;
struct Finger;
struct Pinch;

/// Handles touches on the battlefield: picks up items, selects characters, drags the map, moves units, aims skills and
/// taps enemies. It follows one finger at a time. While this finger holds a unit or a button, a second finger is
/// ignored; otherwise the second finger replaces the first.
class BattleFingers final : public Singleton<BattleFingers> {
public:
    void OnFingerDown(const Finger& finger);
    void OnFingerMove(const Finger& finger);
    void OnFingerStationary(const Finger& finger);
    void OnFingerUp(const Finger& finger);
    /// Ends the current touch without an effect, even if the finger is still down. A card that the finger was dragging
    /// goes back to its place.
    void CancelTouch();
    /// Whether the last finger that came down was ignored because another finger holds a unit or a button.
    static bool IgnoredLastFinger() { return Instance() && _instance->ignoredLastFinger; }

    /// Returns the unit or enemy that the player probably means with a touch at this point on the ground, or null.
    static Object* FindTouchedCharacter(vec3 hitPoint);
    /// Returns the button or panel of the battle interface at this pixel of the screen, or null.
    static Object* UiCamRaycastHitObj(vec2 tapPos);

    /// Despite the name, returns whether the player is dragging a unit now.
    bool CanDragMove() const { return _canDragMove; }
    /// Despite the name, sets whether the player is dragging a unit now. False also hides the line from the unit to the
    /// finger.
    void CanDragMove(bool isDraggingUnit);

    void OnCreated() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

private:
    void OnPinch(const Pinch& pinch);

    /// The state of one touch, from the moment when the finger comes down until it is lifted.
    struct Touch {
        int finger = NO_FINGER;
        vec2 touchStartPos{0};    // where on the screen the touch began, in pixels
        vec2 dragMapStartPos{0};  // where on the screen the finger began to drag the map, in pixels
        vec3 startOnGround{0};    // the point on the ground where the touch began
        /// True until the finger begins to drag the map. Becomes true again when something interrupts the drag.
        bool firstDrag = true;
        bool canMoveCamera = false;  // whether the touch can drag the map
        /// Whether the touch began on a unit while the selected unit was gaining a level. Units take no orders then.
        bool beganDuringLevelUp = false;
        Ref<Object> rayHitObj;                 // the button or panel where the touch began, or null
        Ref<PlayerController> selectedPlayer;  // the touched unit, or null; despite the name, not always selected
        Ref<EnemyController> selectedEnemy;    // the touched enemy, or null; despite the name, not always selected
        /// A unit at the same point as the touched enemy, or null. When the finger starts to drag, this unit is
        /// selected instead of the enemy, because enemies cannot be dragged.
        Ref<PlayerController> unitBehindEnemy;
    };

    bool HoldsUnitOrButton() const { return touch.finger != NO_FINGER && (touch.rayHitObj || touch.selectedPlayer); }
    /// Keeps the camera from following the summoner for up to three seconds, if the finger drags something or has
    /// touched a unit.
    void StopCameraFollowing() const;

    // ---- finger down
    void BeginTouchOnInterface();
    /// Selects the touched unit, if any. Returns true if the touch has been used for a unit and must have no other
    /// effect.
    bool BeginTouchOnUnit();
    /// Selects the touched unit, so that the finger can drag the unit. Units cannot be selected while they take no
    /// orders, for example during a level-up. Returns true if the touch must have no other effect.
    bool SelectTouchedUnit();
    void BeginTouchOnEnemy(EnemyController* enemy);
    static void TapCountdownRings(vec3 hitPoint);

    // ---- finger move
    /// Moves the card with which a unit gains a level, if the finger holds this card and the player can afford the
    /// level. If the finger holds the dismiss button, asks whether to dismiss the unit. Returns false if neither
    /// happened.
    bool CheckRayHitObject(vec2 fingerPos);
    /// Selects the unit behind the touched enemy when the finger starts to drag, because enemies cannot be dragged.
    void SelectUnitBehindEnemy(vec3 hitPoint);
    /// Draws a line from the dragged unit to the finger. The line shows whether the unit can go there. The unit itself
    /// does not move yet. Does nothing until the finger has left the unit.
    void DragUnit(const Finger& finger);
    bool FingerHasLeftUnit(vec3 hitPoint) const;
    /// Shows a line from the dragged unit to this position. `isAllowed` is false if the unit cannot go there; the line
    /// is fainter then.
    void ShowDragTarget(vec3 position, bool isAllowed);
    void DragMap(vec2 fingerPos);
    /// Aims the summoner's selected skill at `hitPoint`, the point on the ground under the finger. If this point is too
    /// far from her, shows a warning under the finger instead. If the finger is on a button or panel (`touchedWidget`),
    /// hides the aim and the warning.
    static void SetUnsetActiveSkills(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);

    // ---- finger up
    /// Whether the finger is close to the point where the touch began.
    bool IsTap(vec2 fingerPos) const;
    void EndTouchOnInterface(vec2 fingerPos);
    void EndTouchOnBattlefield(const Finger& finger, bool wasDraggingUnit);
    /// Uses the summoner's selected skill where the player lifts the finger. Cancels the skill if it cannot be used
    /// there. In both cases, the mark for a point out of reach ("skill flash") disappears.
    void DisableSkillFlash(const Finger& finger) const;
    static void SendDraggedUnit(const Finger& finger, bool isInReach);

    static constexpr int NO_FINGER = -1;
    Touch touch;
    bool ignoredLastFinger = false;
    bool _canDragMove = false;
    vec3 dragMoveVector{0};   // the point on the ground to which a unit is being dragged
    float dragMoveAlpha = 1;  // opacity of the line from the dragged unit to the finger, from 0 to 1
    DESCRIBE(BattleFingers, (CachedTransformObject), _canDragMove)
};
