#pragma once

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/scene/Ref.h"
#include "engine/time/Tween.h"

class Camera;
struct Pinch;

/// Looks straight down on the battle, never past the edge of the ground. It follows the summoner, lets the fingers drag
/// and zoom it, and glides to what the player must see.
class BattleCamera {
public:
    /// Above the ground; it changes nothing on the screen.
    static constexpr float HEIGHT = 500;

    /// Takes the main camera as it is.
    BattleCamera();

    // ---- where it may look
    /// The ground's picture goes on so far to the right of where battles reach, and so may the view.
    void SeesBeyond(float width) { beyond = width; }
    /// The nearest place to the wanted one from where nothing outside is seen.
    vec3 CameraFocusPos(vec3 focusPos) const;
    /// As much of a way from where it stands as shows nothing outside.
    vec3 Within(vec3 way) const;
    /// Whether a place is on the screen, so many pixels from its edges. The lower edge has no margin.
    bool IsCameraFocused(vec3 position, vec2 margin) const;
    bool AllowCameraMove() const;
    void AllowCameraMove(bool allow) { _allowCameraMove = allow; }
    bool AllowCameraScroll() const { return _allowCameraScroll; }
    void AllowCameraScroll(bool allow) { _allowCameraScroll = allow; }
    /// A finger cannot drag it now.
    bool StopCamMove() const;

    // ---- by itself
    /// Puts it where it stands, or as near as it may.
    void FocusCamera();
    /// Looks at the summoner as the stage begins, from as far away as it may.
    void StartAt(vec3 summonerPosition);
    /// Glides back to the summoner, if the player has looked around.
    void ReturnToSummoner();
    /// A frame of the running battle: counts down to following the summoner again, or follows. She may stand and fight:
    /// if the player has lost her, it returns to her once.
    void Follow();
    /// Nobody turns it before it has been there for a while.
    int CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float stay);
    bool CamIsFocusingTo() const;
    /// Fingers and the summoner may turn it at once.
    void CamNotFocusingTo();

    // ---- by fingers
    /// The fingers have it: it turns to the summoner again when they have been still for a while.
    void LoseFocus();
    bool cameraIsAutoFocus() const { return _cameraIsAutoFocus; }
    /// Follows the summoner at once, or not for a while.
    void cameraIsAutoFocus(bool isAutoFocus);
    /// From here the map is dragged.
    void RememberPlace();
    void MoveCamera(vec2 dragStart, vec2 dragMove);
    /// The player has dragged the ground a good way.
    inline static Event<> onLookedAround;
    void OnPinch(const Pinch& pinch);

    // ---- how near it may come; 1 is a size of 96
    static float minZoomPerc();
    static float maxZoomPerc();

private:
    // Its place below the shaker, so that a shake is neither stopped nor kept.
    vec3 Place() const;
    void Place(vec3 place);
    /// Something else has it.
    bool IsTaken() const;
    void FocusCameraOnSummoner();
    /// She stands near the edge of the screen or beyond it, though the view could go there.
    bool HasLostSummoner() const;
    void PinchUpdate(float gapChange);
    void Size(float size);
    /// Another screen shows more of the ground, or less.
    void FitScreen();

    Ref<Camera> camera;
    float beyond = 0;
    vec3 cameraOriPos{0};
    bool _allowCameraMove = false, _allowCameraScroll = false;
    bool isPinched = false;
    bool _cameraIsAutoFocus = false;
    bool isLookingAround = false;  // fingers have moved or zoomed the picture
    float cameraLoseFocusTimer = 0;
    float focusingUntil = -1;
    int lastGlide = 0;
    Subscription resizing;
};
