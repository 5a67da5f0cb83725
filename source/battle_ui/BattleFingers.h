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
    void LetGo();
    /// Whether the last finger that came down was ignored because another finger holds something.
    static bool IsSecond() { return Instance() && _instance->isSecond; }

    /// Returns the unit or enemy that a touch at this point on the ground is meant for, or null.
    static Object* Meant(vec3 hitPoint);
    /// Returns the part of the battle interface at this pixel, or null.
    static Object* UiCamRaycastHitObj(vec2 tapPos);

    /// Whether a unit is being dragged to a new place.
    bool CanDragMove() const { return _canDragMove; }
    void CanDragMove(bool drag);

    void OnCreated() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;

private:
    void OnPinch(const Pinch& pinch);

    /// The state of one touch, from the moment when the finger comes down until it is lifted.
    struct Touch {
        int finger = NOBODY;
        vec2 touchStartPos{0}, dragMapStartPos{0};  // in pixels: where the touch began, and where the map drag began
        vec3 landing{0};                            // where the finger came down on the ground
        bool firstDrag = true;                      // the touch has not dragged the map yet
        bool canMoveCamera = false;
        bool isRefused = false;  // the touch began on a unit while no unit takes orders
        Ref<Object> rayHitObj;   // the part of the interface where the touch began, or null
        Ref<PlayerController> selectedPlayer;
        Ref<EnemyController> selectedEnemy;
        Ref<PlayerController> behindEnemy;  // a unit behind `selectedEnemy`; see TakeFromBehind
    };

    bool Holds() const { return touch.finger != NOBODY && (touch.rayHitObj || touch.selectedPlayer); }
    /// Stops the camera from following the summoner while the player uses the finger. A touch that only rests on the
    /// screen, such as a palm, does not stop the camera.
    void KeepPicture() const;

    // ---- finger down
    void LandOnInterface();
    /// Returns true if the touch was meant for one of the player's units, so that nothing else reacts to it.
    bool LandOnPlayer();
    /// Selects the touched unit if it can take orders now. Returns true if nothing else may react to the touch.
    bool TakeOrders();
    void LandOnEnemy(EnemyController* enemy);
    static void TapWaveLines(vec3 hitPoint);

    // ---- finger move
    /// Drags the button on which the touch began. Returns false if the touch did not begin on such a button.
    bool CheckRayHitObject(vec2 fingerPos);
    /// Selects the unit behind an enemy when the finger starts to drag, since enemies cannot be dragged.
    void TakeFromBehind(vec3 hitPoint);
    /// Drags the selected unit. Does nothing until the finger has left the unit.
    void DragUnit(const Finger& finger);
    bool HasLeftUnit(vec3 hitPoint) const;
    void DragUnitTo(vec3 place, bool isAllowed);
    void DragMap(vec2 fingerPos);
    /// Shows the aim of the summoner's skill at this point, or hides it if the point is out of reach.
    static void SetUnsetActiveSkills(const Object* uiObj, vec2 fingerPos, vec3 hitPoint);

    // ---- finger up
    bool IsTap(vec2 fingerPos) const;
    void LiftFromInterface(vec2 fingerPos);
    void LiftFromField(const Finger& finger, bool wasDragged);
    static void DisableSkillFlash(const Finger& finger);
    static void OrderChosenUnit(const Finger& finger, bool isInReach);

    static constexpr int NOBODY = -1;
    Touch touch;
    bool isSecond = false;
    bool _canDragMove = false;
    vec3 dragMoveVector{0};   // the point to which the unit is being dragged
    float dragMoveAlpha = 1;  // opacity of the line to that point; lower if the unit cannot go there
    DESCRIBE(BattleFingers, (CachedTransformObject), _canDragMove)
};
