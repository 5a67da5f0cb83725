#pragma once

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/scene/Ref.h"
#include "engine/time/Tween.h"

class Camera;
struct Pinch;

/// The camera of a battle. It looks straight down and shows nothing beyond the edge of the ground. It follows the
/// summoner, the player can drag and zoom it, and it moves to what the player must see.
class BattleCamera {
public:
    /// Height above the ground. It does not change what is visible, because the camera has no perspective.
    static constexpr float HEIGHT = 500;

    /// Controls the scene's main camera.
    BattleCamera();

    // ---- limits of the view
    /// Lets the camera show this many units beyond the terrain on the right, where the ground's sprite continues.
    void ExtendViewOnRight(float extraWidth) { extraWidthOnRight = extraWidth; }
    /// Returns the camera position nearest to `focusPos` at which nothing outside the limits is visible.
    vec3 CameraFocusPos(vec3 focusPos) const;
    /// Returns the part of this movement that the camera can make without showing anything outside the limits.
    vec3 LimitMovement(vec3 movement) const;
    /// Whether a position is on the screen and at least this many pixels away from the edges. The upper edge has no
    /// margin.
    bool IsCameraFocused(vec3 position, vec2 margin) const;
    /// Whether the player may drag the camera. False while the stage locks it in place.
    bool AllowCameraMove() const;
    void AllowCameraMove(bool isAllowed) { _allowCameraMove = isAllowed; }
    /// Whether the player may zoom with two fingers.
    bool AllowCameraScroll() const { return _allowCameraScroll; }
    void AllowCameraScroll(bool isAllowed) { _allowCameraScroll = isAllowed; }
    /// Returns true if the player cannot drag the camera now. Does not stop anything.
    bool StopCamMove() const;

    // ---- automatic movement
    /// Moves the camera back inside the limits.
    void FocusCamera();
    /// Shows the summoner at the beginning of the stage, zoomed out as far as possible.
    void StartAt(vec3 summonerPosition);
    /// Moves smoothly back to the summoner. Does nothing if the camera is already there.
    void ReturnToSummoner();
    /// Called in every frame of the fight. Follows the summoner while she walks. After a touch it waits for a while; if
    /// the summoner is then out of sight, the camera returns to her once, even while she stands and fights.
    void Follow();
    /// Moves smoothly to a position and stays there for `staySeconds`. During this time neither the player nor the
    /// summoner can move the camera. Returns the tween's id.
    int CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float staySeconds);
    bool CamIsFocusingTo() const;
    /// Ends CameraFocusTo early: the player and the summoner can move the camera again.
    void CamNotFocusingTo();

    // ---- touch control
    /// Stops following the summoner until the player has not touched the screen for a while.
    void StopFollowing();
    bool cameraIsAutoFocus() const { return _cameraIsAutoFocus; }
    /// Follows the summoner at once (true), or stops following her like StopFollowing (false).
    void cameraIsAutoFocus(bool followsSummoner);
    /// Called when a finger touches the ground. Saves the camera's position as the starting point for MoveCamera.
    void SavePositionForDrag();
    /// Moves the camera as far as the finger has moved since the touch began. Both positions are in pixels.
    void MoveCamera(vec2 fingerStart, vec2 fingerNow);
    /// Fires when the player moves the view by dragging the ground. Very short drags do not count.
    inline static Event<> onLookedAround;
    void OnPinch(const Pinch& pinch);

    // ---- zoom limits; 1 is an orthographic size of 96
    static float minZoomPerc();
    static float maxZoomPerc();

private:
    /// The position relative to the parent, a CameraShake, so that moving the camera does not disturb a shake.
    vec3 CameraPosition() const;
    void CameraPosition(vec3 position);
    /// Whether something other than the player controls the camera: a map pan, CameraFocusTo or the result.
    bool IsMovedByGame() const;
    void FocusCameraOnSummoner();
    /// Whether the summoner is near the edge of the screen or outside it, and the camera can move closer to her.
    bool ShouldReturnToSummoner() const;
    void PinchUpdate(float fingerDistanceChange);
    /// Changes the zoom so that half the visible height is this many units, within the zoom limits.
    void ZoomTo(float halfHeight);
    /// Called when the screen has a new size.
    void AdaptToScreenSize();

    Ref<Camera> camera;
    float extraWidthOnRight = 0;
    vec3 cameraOriPos{0};
    bool _allowCameraMove = false, _allowCameraScroll = false;
    bool isPinched = false;
    bool _cameraIsAutoFocus = false;  // the camera follows the summoner
    bool isLookingAround = false;     // the player has moved or zoomed the view
    float cameraLoseFocusTimer = 0;   // seconds until the camera follows the summoner again
    float focusEndTime = -1;          // time at which the latest CameraFocusTo ends
    int latestMovementId = 0;         // number of the latest CameraFocusTo
    Subscription resizeSubscription;
};
