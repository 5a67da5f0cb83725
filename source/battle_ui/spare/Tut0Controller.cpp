#include "battle_ui/Tut0Controller.h"

#include "core/Helper.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"

namespace {
constexpr float MAP_PAN_SECONDS = 2, HAND_TILT_DEGREES = -25;
constexpr float RAISED_HAND_Y = -490;
}  // namespace

/// Shows a hand that drags the map to the left and leaves a trail.
Sequence Tut0Controller::PanMapTut_ClickAndDrag() {
    const vec3 start{panMapMax, PAN_MAP_Y, 0};
    Object *hand = dragFinger->object, *trail = dragTrail->object;
    PointDragFinger(start, PointDir::UP);  // shows the hand, which points up
    dragFinger->spriteName = RAISED_HAND_SPRITE;
    dragFinger->Depth(dragTrail->Depth() + 1);
    co_await Seconds(0.2f);

    dragFinger->spriteName = PRESSED_HAND_SPRITE;
    PointDragTrail(start, PointDir::LEFT);  // shows the trail, turned to the left
    dragTrail->Alpha(1);
    Helper::rescaleY(trail, 0);
    const TweenOptions smoothly{.ease = TweenType::easeInOutQuint};
    Tween::MoveLocalX(hand, panMapMin, MAP_PAN_SECONDS, smoothly);
    Tween::TurnZ(hand, HAND_TILT_DEGREES, MAP_PAN_SECONDS, smoothly);
    Tween::MoveLocalX(trail, panMapMin, MAP_PAN_SECONDS, smoothly);
    // The trail becomes longer. Its picture is upright, so the length of the trail is the height of the picture.
    Tween::ScaleY(trail, dragTrailInitScale.y, MAP_PAN_SECONDS, smoothly);
    co_await Seconds(MAP_PAN_SECONDS / 2);

    Helper::AlphaTween(dragTrail, 1, 0, MAP_PAN_SECONDS / 2);
    co_await Seconds(MAP_PAN_SECONDS / 2);
    Start(PanMapTut_FadeOut());
}

/// Raises and hides the hand, and then shows it dragging the map again.
Sequence Tut0Controller::PanMapTut_FadeOut() {
    dragFinger->spriteName = RAISED_HAND_SPRITE;
    Tween::MoveLocalY(dragFinger->object, RAISED_HAND_Y, 0.3f);
    Helper::AlphaTween(dragFinger, 1, 0, 0.4f);
    co_await Seconds(0.4f);
    Start(PanMapTut_ClickAndDrag());
}
