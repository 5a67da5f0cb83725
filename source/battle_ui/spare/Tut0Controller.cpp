#include "battle_ui/Tut0Controller.h"

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/interface/UISprite.h"

namespace {
constexpr float PAN_TIME = 2, HAND_LEANS = -25;
constexpr float HAND_RISES_TO = -490;
}  // namespace

Sequence Tut0Controller::PanMapTut_ClickAndDrag() {
    const vec3 start{panMapMax, PAN_MAP_Y, 0};
    Object *hand = dragFinger->object, *trail = dragTrail->object;
    PointDragFinger(start, PointDir::UP);
    dragFinger->spriteName = RAISED;
    dragFinger->Depth(dragTrail->Depth() + 1);
    co_await Seconds(0.2f);

    dragFinger->spriteName = PRESSED;
    PointDragTrail(start, PointDir::LEFT);
    dragTrail->Alpha(1);
    Helper::rescaleY(trail, 0);
    const TweenOptions sway = Instant::Hash(TweenType::easeInOutQuint);
    Tween::MoveLocalX(hand, panMapMin, PAN_TIME, sway);
    Tween::TurnZ(hand, HAND_LEANS, PAN_TIME, sway);
    Tween::MoveLocalX(trail, panMapMin, PAN_TIME, sway);
    Tween::ScaleY(trail, dragTrailInitScale.y, PAN_TIME, sway);
    co_await Seconds(PAN_TIME / 2);

    Helper::AlphaTween(dragTrail, 1, 0, PAN_TIME / 2);
    co_await Seconds(PAN_TIME / 2);
    Start(PanMapTut_FadeOut());
}

Sequence Tut0Controller::PanMapTut_FadeOut() {
    dragFinger->spriteName = RAISED;
    Tween::MoveLocalY(dragFinger->object, HAND_RISES_TO, 0.3f);
    Helper::AlphaTween(dragFinger, 1, 0, 0.4f);
    co_await Seconds(0.4f);
    Start(PanMapTut_ClickAndDrag());
}
