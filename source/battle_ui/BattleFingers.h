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
    /// Ends the current touch without an effect, even if the finger is still down. If the finger was dragging the card
    /// of a new unit or of a character's next level, the card goes back to its place.
    void CancelTouch();
    /// Whether the last finger that came down was ignored because another finger holds a unit or a button.
    static bool IgnoredLastFinger() { return Instance() && _instance->ignoredLastFinger; }

    /// Returns the unit or enemy that the player probably means with a touch at this point on the ground, or null.
    static Object* FindTouchedCharacter(vec3 hitPoint);
    /// Returns the button or panel of the battle interface at this position on the screen, or null.
    static Object* UiCamRaycastHitObj(vec2 tapPos);

    /// True while the player is dragging a unit. Does not tell whether he may drag one.
    bool CanDragMove() const { return _canDragMove; }
    /// Sets whether the player is dragging a unit. When the drag ends, the line to its target disappears.
    void CanDragMove(bool isDraggingUnit);

    void OnCreated() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

private:
    void OnPinch(const Pinch& pinch);

    /// The state of one touch, from the moment when the finger comes down until it is lifted.
    struct Touch {
        int finger = NO_FINGER;
        vec2 touchStartPos{0};       // where on the screen the touch began, in pixels
        vec2 dragMapStartPos{0};     // where on the screen the finger began to drag the map, in pixels
        vec3 startOnGround{0};       // the point on the ground where the touch began
        bool firstDrag = true;       // true until the touch drags the map, and again when this is interrupted
        bool canMoveCamera = false;  // whether the touch can drag the map
        /// Whether the touch began on a unit while the selected unit was gaining a level. Units take no orders then.
        bool beganDuringLevelUp = false;
        Ref<Object> rayHitObj;                 // the button or panel where the touch began, or null
        Ref<PlayerController> selectedPlayer;  // the touched unit, even if it is not selected, or null
        Ref<EnemyController> selectedEnemy;    // the touched enemy, or null
        /// A unit at the same point as the touched enemy, or null. When the finger starts to drag, this unit is
        /// selected instead of the enemy, because enemies cannot be dragged.
        Ref<PlayerController> unitBehindEnemy;
    };

    bool HoldsUnitOrButton() const { return touch.finger != NO_FINGER && (touch.rayHitObj || touch.selectedPlayer); }
    /// Called while the finger is down. If the touch drags something or began on a unit, restarts the time after which
    /// the camera follows the summoner again. A finger that only rests on the ground does not restart this time.
    void StopCameraFollowing() const;

    // ---- finger down
    void BeginTouchOnInterface();
    /// Selects the touched unit, if any. Returns true if the touch has been used for a unit and must have no other
    /// effect.
    bool BeginTouchOnUnit();
    /// Selects the touched unit, and prepares it for being dragged. Selects nothing while units take no orders, for
    /// example during a level-up. Returns true if nothing else may react to the touch.
    bool SelectTouchedUnit();
    void BeginTouchOnEnemy(EnemyController* enemy);
    static void TapCountdownRings(vec3 hitPoint);

    // ---- finger move
    /// If the finger holds the card of a unit's next level and the player can buy this level, moves the card with the
    /// finger. If the finger holds the button that dismisses a unit, shows the question whether to dismiss it. Returns
    /// false if it did neither.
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
    /// Aims the summoner's selected skill at `hitPoint`, the point on the ground under the finger. If this point is out
    /// of her reach, shows a warning at `fingerPos` instead. `touchedWidget` is the button or panel under the finger,
    /// or null. If it is not null, hides the aim and the warning.
    static void SetUnsetActiveSkills(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);

    // ---- finger up
    /// Whether the finger is close to the point where the touch began.
    bool IsTap(vec2 fingerPos) const;
    void EndTouchOnInterface(vec2 fingerPos);
    void EndTouchOnBattlefield(const Finger& finger, bool wasDraggingUnit);
    /// Called when the player has aimed a skill of the summoner and lifts the finger. Uses the skill at this point, or
    /// cancels it if it cannot be used there. Also hides the "skill flash", a mark that warns of a target out of reach.
    void DisableSkillFlash(const Finger& finger) const;
    static void SendDraggedUnit(const Finger& finger, bool isInReach);

    static constexpr int NO_FINGER = -1;
    Touch touch;
    bool ignoredLastFinger = false;
    bool _canDragMove = false;
    vec3 dragMoveVector{0};   // the point on the ground to which a unit is being dragged
    float dragMoveAlpha = 1;  // opacity of the line from the dragged unit to the finger
    DESCRIBE(BattleFingers, (CachedTransformObject), _canDragMove)
};
