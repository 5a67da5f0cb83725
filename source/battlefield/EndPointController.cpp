#include "battlefield/EndPointController.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(EndPointController);

namespace {
constexpr float END_POINT_FADE_SECONDS = 1;
}

void EndPointController::OnCreated() {
    endPoint = this;
    if (const Object* circle = object->Child("Circle")) circleAnim = circle->Get<AnimatedSprite>();
    if (const Object* target = object->Child("Target")) targetAnim = target->Get<AnimatedSprite>();
    if (targetAnim) oriPointZ = targetAnim->object->LocalPosition().z;
}

/// Places the mark at the end of the summoner's path. Some stages hide the mark at first: `revealTrigger` is then the
/// name of an event, and the function Reveal shows the mark when this event happens.
void EndPointController::Init(const PathPoint& point) {
    if (!endPoint) return;
    endPoint->pointData = point;
    endPoint->hidden = !point.revealTrigger.empty();
    // Allows Reveal to show the hidden mark even before the summoner starts to walk.
    endPoint->_onJor = endPoint->hidden;
    endPoint->object->Position(point.position);
    endPoint->Alpha(endPoint->hidden ? 0 : 1);

    // Starts the animation of the mark.
    endPoint->Stop(&EndPointController::TweenTarget);
    endPoint->Start(endPoint->TweenTarget());
}

/// Moves the target up and down above the circle, in time with the circle's clip.
Sequence EndPointController::TweenTarget() {
    if (!circleAnim || !targetAnim) co_return;
    const TweenOptions slowingDown{.ease = TweenType::easeOutQuint};
    const TweenOptions speedingUp{.ease = TweenType::easeInQuint};
    for (;;) {
        Helper::PlayOnce(targetAnim, "End Target");
        Helper::PlayOnce(circleAnim, "End Circle");
        const float halfClipSeconds = Helper::ClipLength(circleAnim, "End Circle") / 2;
        Tween::MoveLocalZ(targetAnim->object, oriPointZ + tweenHeight, halfClipSeconds, slowingDown);
        co_await Seconds(halfClipSeconds);
        Tween::MoveLocalZ(targetAnim->object, oriPointZ, halfClipSeconds, speedingUp);
        co_await Seconds(halfClipSeconds);
    }
}

/// Whether the summoner is walking ("on her journey").
bool EndPointController::OnJor() { return endPoint && endPoint->_onJor; }

/// Called when the summoner walks on (true) or stops (false). Shows or hides the mark.
void EndPointController::OnJor(bool summonerWalks) {
    if (!endPoint || endPoint->_onJor == summonerWalks) return;
    endPoint->_onJor = summonerWalks;
    if (!endPoint->pointData || endPoint->hidden) return;  // a hidden mark waits for its trigger
    summonerWalks ? endPoint->FadeInEndPoint() : endPoint->FadeOutEndPoint();
}

void EndPointController::Reveal(const std::string& triggerName) {
    if (!endPoint || !endPoint->hidden || endPoint->pointData->revealTrigger != triggerName) return;
    endPoint->hidden = false;
    if (endPoint->_onJor) endPoint->FadeInEndPoint();
}

void EndPointController::Fade(float alpha) {
    if (!circleAnim) return;
    Tween::Cancel(fadeTweenId);
    fadeTweenId = Tween::Value(object, circleAnim->Alpha(), alpha, END_POINT_FADE_SECONDS,
                               WhileAlive(this, &EndPointController::Alpha));
}

void EndPointController::Alpha(float alpha) {
    if (circleAnim) circleAnim->Alpha(alpha);
    if (targetAnim) targetAnim->Alpha(alpha);
}
