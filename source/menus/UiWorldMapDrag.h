#pragma once

#include "core/CachedTransformObject.h"

/// Lets the player drag the world map, and scrolls the map to the card of a won level. Both are switched off at
/// present, because `allowDrag` is false at every screen size.
class UiWorldMapDrag : public CachedTransformObject {
public:
    inline static Ref<UiWorldMapDrag> uiWorldMapDrag;

    static bool CanDrag() { return uiWorldMapDrag && uiWorldMapDrag->_canDrag; }
    static void CanDrag(bool canDrag);
    /// Starts to scroll the map: to its upper part if `direction` is -1, and to its lower part if it is 1. Returns the
    /// duration in seconds, even if the map cannot scroll.
    static float SetTweenRequest(int direction);
    /// Stops the scrolling that `SetTweenRequest` has started.
    static void CancelTweenRequest();
    /// Called when the map has finished scrolling. While it scrolls, the player cannot drag it.
    void NoTweenRequest() { tweenRequest = 0; }
    vec3 MapPosClamped(vec3 position) const;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    float minDragDist = 1;  // in pixels; shorter movements of the finger do not move the map
    float speed = 1;
    bool lockScreen = true;

    bool allowDrag = true;      // whether the map can move on this screen; `OnStarted` sets it
    bool _canDrag = false;      // false while the title screen is open
    int tweenRequest = 0;       // where the map is scrolling: -1 to its upper part, 1 to its lower part, 0 if it is not
    bool mouseDownJor = false;  // whether the player is holding the map with a finger
    vec2 startMousePos{0};
    vec3 startMapPos{0};
    vec3 initPos{0};  // the position of the map before it is first dragged or scrolled
    float minOffsetX = 0, maxOffsetX = 0, minOffsetY = 0, maxOffsetY = 0;

    DESCRIBE(UiWorldMapDrag, (CachedTransformObject), minDragDist, speed, lockScreen, allowDrag, _canDrag, tweenRequest,
             NoTweenRequest)
};
