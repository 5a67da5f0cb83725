#pragma once

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/scene/Ref.h"
#include "engine/time/Tween.h"

class Camera;
struct Pinch;

/// The camera of a battle. It looks straight down and shows nothing beyond the edge of the ground. It follows the
/// summoner, the player's main character, but the player can drag and zoom the view. The game also moves the camera to
/// other places, for example to show a boss.
class BattleCamera {
public:
    /// The camera's height above the ground, in world units. The height does not change what is visible, because the
    /// view has no perspective.
    static constexpr float HEIGHT = 500;

    /// Takes control of the scene's main camera. Does not create a camera.
    BattleCamera();

    // ---- limits of the view
    /// Lets the camera show `extraWidth` units more on the right, for a stage whose picture of the ground is wider than
    /// the battlefield.
    void ExtendViewOnRight(float extraWidth) { extraWidthOnRight = extraWidth; }
    /// Returns the camera position nearest to `focusPos` at which the player sees nothing beyond the edge of the
    /// ground. A stage can set narrower limits.
    vec3 CameraFocusPos(vec3 focusPos) const;
    /// Returns the part of `movement` that the camera can make from its present position without showing anything
    /// beyond the edge of the ground.
    vec3 LimitMovement(vec3 movement) const;
    /// Whether a position is visible: on the screen, at least `margin.x` pixels away from the left and right edges, and
    /// at least `margin.y` pixels below the upper edge.
    bool IsCameraFocused(vec3 position, vec2 margin) const;
    /// Whether the player may drag the camera. Always false while the stage fixes the camera in one place.
    bool AllowCameraMove() const;
    void AllowCameraMove(bool isAllowed) { _allowCameraMove = isAllowed; }
    /// Whether the player may zoom with two fingers ("scroll" stands for zooming here).
    bool AllowCameraScroll() const { return _allowCameraScroll; }
    void AllowCameraScroll(bool isAllowed) { _allowCameraScroll = isAllowed; }
    /// Returns true while the player cannot drag the camera, for example because the game is moving it. Despite its
    /// name, the function does not stop the camera.
    bool StopCamMove() const;

    // ---- automatic movement
    /// Moves the camera back if the player can see something beyond the edge of the ground. Called while the player
    /// zooms.
    void FocusCamera();
    /// Shows the summoner at the beginning of the stage, zoomed out as far as possible.
    void StartAt(vec3 summonerPosition);
    /// Moves the camera smoothly back to the summoner. Does nothing if it is already near her.
    void ReturnToSummoner();
    /// Lets the camera follow the summoner while she walks. After a touch, the camera waits for a few seconds before it
    /// follows her again. Called once per frame during the fight, except while a MapPanController moves the camera.
    void Follow();
    /// Moves the camera to `focusPos` within `seconds`, and keeps it there for `staySeconds`. During this time the
    /// player cannot move the camera, and it does not follow the summoner. Returns the id of the tween, the animation
    /// that moves the camera.
    int CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float staySeconds);
    bool CamIsFocusingTo() const;
    /// Stops a movement that CameraFocusTo has started. The camera stays where it is, and the player can drag it again.
    void CamNotFocusingTo();

    // ---- touch control
    /// Stops following the summoner. The camera follows her again when the player has not touched the screen for a few
    /// seconds.
    void StopFollowing();
    bool cameraIsAutoFocus() const { return _cameraIsAutoFocus; }
    /// Sets whether the camera follows the summoner. After `false`, the camera follows her again when the player has
    /// not touched the screen for a few seconds.
    void cameraIsAutoFocus(bool followsSummoner);
    /// Called when a finger touches the ground. Saves the camera's position as the starting point for MoveCamera.
    void SavePositionForDrag();
    /// Moves the camera as far as the finger has moved: from `fingerStart`, where the touch began, to `fingerNow`. Both
    /// are in pixels.
    void MoveCamera(vec2 fingerStart, vec2 fingerNow);
    /// Fires when the player moves the view by dragging the ground. Very short drags do not count.
    inline static Event<> onLookedAround;
    void OnPinch(const Pinch& pinch);

    // ---- zoom limits; 1 is an orthographic size of 96
    static float minZoomPerc();
    static float maxZoomPerc();

private:
    /// The camera's position relative to its parent, the CameraShake. While the parent shakes, this position stays
    /// steady.
    vec3 CameraPosition() const;
    void CameraPosition(vec3 position);
    /// Whether the game itself moves the camera at the moment, or holds it still. The player must not move it then.
    bool IsMovedByGame() const;
    void FocusCameraOnSummoner();
    /// Whether the camera must return to the summoner, because she is not on the screen or too far from its centre.
    bool ShouldReturnToSummoner() const;
    void PinchUpdate(float fingerDistanceChange);
    /// Zooms so that half the height of the view is `halfHeight` units. Respects the zoom limits.
    void ZoomTo(float halfHeight);
    /// Called when the screen has a new size. Corrects the zoom and the position of the camera.
    void AdaptToScreenSize();

    Ref<Camera> camera;
    float extraWidthOnRight = 0;
    vec3 cameraOriPos{0};  // the camera's position when the latest touch began
    bool _allowCameraMove = false, _allowCameraScroll = false;
    bool isPinched = false;
    bool _cameraIsAutoFocus = false;  // the camera follows the summoner
    bool isLookingAround = false;     // the player has moved or zoomed the view
    /// Counts down the seconds after a touch until the camera follows the summoner again. If the player has only tapped
    /// and she is not on the screen, the camera does not wait until 0.
    float cameraLoseFocusTimer = 0;
    float focusEndTime = -1;   // game time in seconds at which the latest CameraFocusTo ends
    int latestMovementId = 0;  // increased to stop a movement that CameraFocusTo has started
    Subscription resizeSubscription;
};
