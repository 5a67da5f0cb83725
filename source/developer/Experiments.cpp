#include "developer/Experiments.h"

#include <algorithm>
#include <cmath>

#include "core/Helper.h"
#include "core/UiAnimateController.h"
#include "engine/draw/Drawable.h"
#include "engine/input/Collider.h"
#include "engine/input/Input.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(TestAlter);
DESCRIBED_BEHAVIOUR(TestScript2);
DESCRIBED_BEHAVIOUR(TestUIAnim);
DESCRIBED_BEHAVIOUR(TestCode);
DESCRIBED_BEHAVIOUR(TransformChecker);

namespace {
constexpr vec3 DESIGN_AREA_MIDDLE{512, -384, 0};
constexpr int ARC_STEPS = 30;
constexpr float HEIGHT_ABOVE_HIGHER_END = 2;
}  // namespace

void TestAlter::ReposAllObjects() {
    object->LocalPosition(DESIGN_AREA_MIDDLE + vec3(0, 0, object->LocalPosition().z));
    for (Object* child : object->Children()) child->LocalPosition(child->LocalPosition() - DESIGN_AREA_MIDDLE);
}

void TestAlter::ReposUI() {
    object->Get<UISprite>()->pivot = UISide::Center;
    object->Get<BoxCollider>()->center = vec3(0);
}

// ---- the arc

void TestScript2::OnCreated() { initPos = object->Position(); }

void TestScript2::OnFrame() {
    if (Input::Typed().find(' ') == std::string::npos) return;
    body->Visible(true);
    MoveTargetToPoint2(initPos, moveToTransform->Position(), widthPerc, height, time);
}

void TestScript2::MoveTargetToPoint2(vec3 start, vec3 end, float widthPerc, float height, float time) {
    PrepareArc(start, end, widthPerc, height);
    duration = time;
    arcIndex = -1;
    SetTweenArcFirstHalf();
}

/// Moves the object along an arc, and turns its `body` in the direction of the movement. Starts the movements to all
/// points of the arc at once, each with a longer delay than the one before.
void TestScript2::MoveTargetToPoint(vec3 start, vec3 end, float widthPerc, float height, float time) {
    PrepareArc(start, end, widthPerc, height);
    const float stepSeconds = time / (ARC_STEPS + 1);
    body->object->EulerAngles(BodyAnglesAt(0));
    for (int i = 0; i <= ARC_STEPS; ++i) {
        const bool isRising = i <= maxIndex;  // `maxIndex` is the highest point of the arc
        const TweenOptions options{.ease = isRising ? TweenType::easeOutQuad : TweenType::easeInQuad,
                                   .delay = stepSeconds * static_cast<float>(i)};
        Tween::Move(object, bezierDefault[i], stepSeconds, options);
        const bool hasNextPoint = i < ARC_STEPS;
        if (hasNextPoint) Tween::Turn(body->object, BodyAnglesAt(i), stepSeconds, options);  // towards the next point
    }
    CallLater([this] { Disable(); }, time);  // hides the body
}

/// Moves the object to the start, and calculates the points of an arc to the end. The arc is a Bezier curve: two
/// control points, which are `height` above the middle between start and end, pull the curve upwards. A greater
/// `widthPerc` moves the control points apart, so that the top of the arc is flatter.
void TestScript2::PrepareArc(vec3 start, vec3 end, float widthPerc, float height) {
    Tween::CancelAll(object);
    object->Position(start);

    // The object first rises and then falls if the control points are higher than both ends. So control points near the
    // height of the higher end are placed just above this end. Example: if the ends are at the heights 0 and 10,
    // control points at any height from 5 to 15 are placed at 12.
    const vec3 middle = (start + end) / 2.0f;
    const float higherEnd = std::max(start.z, end.z);          // 10 in the example
    const float nearDistance = std::abs(end.z - start.z) / 2;  // 5 in the example
    float controlHeight = middle.z + height;
    const bool isNearHigherEnd = start.z != end.z && std::abs(higherEnd - controlHeight) <= nearDistance;
    if (isNearHigherEnd) controlHeight = higherEnd + HEIGHT_ABOVE_HIGHER_END;

    const vec3 controlMiddle{middle.x, middle.y, controlHeight}, controlOffset{(end.x - start.x) * widthPerc, 0, 0};
    bezierDefault = GetBezierPath(start, controlMiddle - controlOffset, controlMiddle + controlOffset, end);
    const auto highestPoint = std::ranges::max_element(bezierDefault, {}, &vec3::z);
    maxIndex = static_cast<int>(highestPoint - bezierDefault.begin());
}

vec3 TestScript2::BodyAnglesAt(int pointIndex) const {
    const vec3 angles = ToEulerAngles(LookAlong(bezierDefault[pointIndex + 1] - bezierDefault[pointIndex], {1, 0, 0}));
    return {90, angles.y + (pointIndex < maxIndex ? 180.0f : 0.0f), angles.z};
}

/// Returns points of the Bezier curve from `a` to `d`. The points `b` and `c` pull the curve towards them.
std::vector<vec3> TestScript2::GetBezierPath(vec3 a, vec3 b, vec3 c, vec3 d) {
    std::vector<vec3> path;
    for (int i = 0; i <= ARC_STEPS; ++i) {
        const float t = static_cast<float>(i) / ARC_STEPS, s = 1 - t;
        path.push_back(s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d);
    }
    return path;
}

void TestScript2::SetTweenArcFirstHalf() {
    Tween::Value(this, 0, static_cast<float>(maxIndex), duration / 2,
                 [this](float arcPosition) { TweenArc(arcPosition); }, {.ease = TweenType::easeOutQuad});
}
void TestScript2::SetTweenArcSecondHalf() {
    Tween::CancelAll(object);
    Tween::Value(this, static_cast<float>(maxIndex), ARC_STEPS, duration / 2,
                 [this](float arcPosition) { TweenArc(arcPosition); }, {.ease = TweenType::easeInQuad});
}

/// Called in every frame while the object moves along the arc. `arcPosition` grows from 0, the first point of the arc,
/// to the number of the last point. Whenever it reaches a new point, sends the object there.
void TestScript2::TweenArc(float arcPosition) {
    const int point = static_cast<int>(arcPosition);
    const bool isAlreadySentThere = point == arcIndex;
    if (isAlreadySentThere) return;

    // Half of the duration is for the points before the top of the arc (`maxIndex`), half for the top itself and the
    // later points.
    const int pointCount = static_cast<int>(bezierDefault.size());
    const int pointsInThisHalf = point < maxIndex ? maxIndex : pointCount - maxIndex;
    const float secondsPerPoint = duration / 2 / static_cast<float>(pointsInThisHalf);

    Tween::Move(object, bezierDefault[point], secondsPerPoint);
    const bool isLastPoint = point == ARC_STEPS;
    if (!isLastPoint) Tween::Turn(body->object, BodyAnglesAt(point), secondsPerPoint);
    arcIndex = point;
    if (point == maxIndex) SetTweenArcSecondHalf();  // `arcPosition` now grows from the top to the last point
    if (isLastPoint) Disable();                      // hides the body
}

void TestScript2::Disable() { body->Visible(false); }

// ---- the others

void TestUIAnim::OnPress(bool isPressed) {
    if (!isPressed) return;
    Log::Info("Test clicked!!!");
    animObj->Stop();
    animObj->Play(/*shouldLoop=*/false);
}

void TestCode::OnFrame() { Helper::rescaleX(goTransform, goTransform->LocalScale().x + 1); }

void TransformChecker::OnFrame() {
    if (object->TransformVersion() != initialTransformVersion) Log::Info("{}", ToText(object->LocalPosition()));
}
