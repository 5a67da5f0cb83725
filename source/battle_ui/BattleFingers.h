#pragma once

#include "core/Singleton.h"

class EnemyController;
class Object;
class PlayerController;
struct Finger;
struct Pinch;

/// Handles fingers on the battlefield: picks up items, selects characters, drags the map, moves units, aims skills and
/// taps enemies. It follows one finger at a time. A second finger takes over if the first one holds nothing; otherwise
/// the second finger is ignored.
class BattleFingers final : public Singleton<BattleFingers> {
public:
    void OnFingerDown(const Finger& finger);
    void OnFingerMove(const Finger& finger);
    void OnFingerStationary(const Finger& finger);
    void OnFingerUp(const Finger& finger);
    /// Cancels the current touch, even if the finger is still down. What the finger held goes back to its place.
    void CancelTouch();
    /// Whether the last finger that came down was ignored because another finger holds something.
    static bool IgnoredLastFinger() { return Instance() && _instance->ignoredLastFinger; }

    /// Returns the unit or enemy that a touch at this point on the ground is meant for, or null.
    static Object* FindTouchedCharacter(vec3 hitPoint);
    /// Returns the part of the battle interface at this pixel, or null.
    static Object* UiCamRaycastHitObj(vec2 tapPos);

    /// Whether a unit is being dragged to a new place.
    bool CanDragMove() const { return _canDragMove; }
    void CanDragMove(bool isDraggingUnit);

    void OnCreated() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

private:
    void OnPinch(const Pinch& pinch);

    /// The state of one touch, from the moment when the finger comes down until it is lifted.
    struct Touch {
        int finger = NO_FINGER;
        vec2 touchStartPos{0}, dragMapStartPos{0};  // in pixels: where the touch began, and where the map drag began
        vec3 startOnGround{0};                      // where the finger came down on the ground
        bool firstDrag = true;                      // the touch has not dragged the map yet
        bool canMoveCamera = false;
        bool beganDuringLevelUp = false;  // the touch began on a unit while no unit takes orders
        Ref<Object> rayHitObj;            // the part of the interface where the touch began, or null
        Ref<PlayerController> selectedPlayer;
        Ref<EnemyController> selectedEnemy;
        Ref<PlayerController> unitBehindEnemy;  // a unit behind `selectedEnemy`; see SelectUnitBehindEnemy
    };

    bool HoldsUnitOrButton() const { return touch.finger != NO_FINGER && (touch.rayHitObj || touch.selectedPlayer); }
    /// Stops the camera from following the summoner while the player uses the finger. A touch that only rests on the
    /// screen, such as a palm, does not stop the camera.
    void StopCameraFollowing() const;

    // ---- finger down
    void BeginTouchOnInterface();
    /// Returns true if the touch was meant for one of the player's units, so that nothing else reacts to it.
    bool BeginTouchOnUnit();
    /// Selects the touched unit if it can take orders now. Returns true if nothing else may react to the touch.
    bool SelectTouchedUnit();
    void BeginTouchOnEnemy(EnemyController* enemy);
    static void TapCountdownRings(vec3 hitPoint);

    // ---- finger move
    /// Drags the button on which the touch began. Returns false if the touch did not begin on such a button.
    bool CheckRayHitObject(vec2 fingerPos);
    /// Selects the unit behind an enemy when the finger starts to drag, since enemies cannot be dragged.
    void SelectUnitBehindEnemy(vec3 hitPoint);
    /// Drags the selected unit. Does nothing until the finger has left the unit.
    void DragUnit(const Finger& finger);
    bool FingerHasLeftUnit(vec3 hitPoint) const;
    void ShowDragTarget(vec3 position, bool isAllowed);
    void DragMap(vec2 fingerPos);
    /// Shows the aim of the summoner's skill at this point, or hides it if the point is out of reach.
    static void SetUnsetActiveSkills(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint);

    // ---- finger up
    bool IsTap(vec2 fingerPos) const;
    void EndTouchOnInterface(vec2 fingerPos);
    void EndTouchOnBattlefield(const Finger& finger, bool wasDraggingUnit);
    static void DisableSkillFlash(const Finger& finger);
    static void SendDraggedUnit(const Finger& finger, bool isInReach);

    static constexpr int NO_FINGER = -1;
    Touch touch;
    bool ignoredLastFinger = false;
    bool _canDragMove = false;
    vec3 dragMoveVector{0};   // the point to which the unit is being dragged
    float dragMoveAlpha = 1;  // opacity of the line to that point; lower if the unit cannot go there
    DESCRIBE(BattleFingers, (CachedTransformObject), _canDragMove)
};
