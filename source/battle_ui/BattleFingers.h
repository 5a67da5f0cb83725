#pragma once

#include "core/Singleton.h"

class EnemyController;
class Object;
class PlayerController;
struct Finger;
struct Pinch;

/// Does what fingers on the battlefield mean: pick up, select, drag the map, move units, aim, tap enemies awake. It
/// follows one finger at a time. A second one takes its place if the first holds nothing, or else does nothing.
class BattleFingers final : public Singleton<BattleFingers> {
public:
    void OnFingerDown(const Finger& finger);
    void OnFingerMove(const Finger& finger);
    void OnFingerStationary(const Finger& finger);
    void OnFingerUp(const Finger& finger);
    /// The finger means nothing any more, though it may still be there: what it held goes back.
    void LetGo();
    /// Whether the finger that came down last found another one holding something.
    static bool IsSecond() { return Instance() && _instance->isSecond; }

    /// Whom of both sides a finger on the ground means, or none.
    static Object* Meant(vec3 hitPoint);
    /// What of the battle's interface lies under a pixel, or none.
    static Object* UiCamRaycastHitObj(vec2 tapPos);

    /// A unit is being dragged to a new place.
    bool CanDragMove() const { return _canDragMove; }
    void CanDragMove(bool drag);

    void OnCreated() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

private:
    void OnPinch(const Pinch& pinch);

    /// All that belongs to one touch, from the finger's landing to its lift.
    struct Touch {
        int finger = NOBODY;
        vec2 touchStartPos{0}, dragMapStartPos{0};
        vec3 landing{0};        // on the ground
        bool firstDrag = true;  // it has not dragged the map yet
        bool canMoveCamera = false;
        Ref<Object> rayHitObj;  // the part of the interface on which it landed
        Ref<PlayerController> selectedPlayer;
        Ref<EnemyController> selectedEnemy;
        Ref<PlayerController> behindEnemy;
    };

    bool Holds() const { return touch.finger != NOBODY && (touch.rayHitObj || touch.selectedPlayer); }
    /// As long as the finger does something there. One that only rests, a palm perhaps, does not stop the camera.
    void KeepPicture() const;

    // ---- it lands
    void LandOnInterface();
    /// True if the touch means one of our own.
    bool LandOnPlayer();
    bool TakeOrders();
    void LandOnEnemy(EnemyController* enemy);
    static void TapWaveLines(vec3 hitPoint);

    // ---- it moves
    /// Drags the button on which the touch began; false if it began on none.
    bool CheckRayHitObject(vec2 fingerPos);
    /// Enemies cannot be dragged: then the friend behind one is meant.
    void TakeFromBehind(vec3 hitPoint);
    /// Nothing before the finger has left the unit.
    void DragUnit(const Finger& finger);
    bool HasLeftUnit(vec3 hitPoint) const;
    void DragUnitTo(vec3 place, bool isAllowed);
    void DragMap(vec2 fingerPos);
    /// The summoner aims there, if she reaches so far.
    static void SetUnsetActiveSkills(const Object* uiObj, vec2 fingerPos, vec3 hitPoint);

    // ---- it is lifted
    bool IsTap(vec2 fingerPos) const;
    void LiftFromInterface(vec2 fingerPos);
    void LiftFromField(const Finger& finger, bool wasDragged);
    static void DisableSkillFlash(const Finger& finger);
    static void OrderChosenUnit(const Finger& finger, bool isInReach);

    static constexpr int NOBODY = -1;
    Touch touch;
    bool isSecond = false;
    bool _canDragMove = false;
    vec3 dragMoveVector{0};
    float dragMoveAlpha = 1;  // less where the unit cannot go
    DESCRIBE(BattleFingers, (CachedTransformObject), _canDragMove)
};
