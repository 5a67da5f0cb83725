#include "battlefield/CameraShake.h"

#include "battlefield/BattleCamera.h"
#include "battlefield/GameController.h"

DESCRIBED_BEHAVIOUR(CameraShake);

namespace {
/// One swing: to one side, to the other side, and back.
const std::shared_ptr<const Curve> SHAKE_CURVE =
    std::make_shared<Curve>(Curve{{{0, 0, 0, 0}, {0.25f, 1, 0, 0}, {0.75f, -1, 0, 0}, {1, 0, 0, 0}}});
}  // namespace

float CameraShake::GetPositiveOrNegativeValue(float value) { return Chance::IntBelow(0, 2) == 1 ? -value : value; }

vec3 CameraShake::GetToShakeVector3(float intensity) {
    const float x = GetPositiveOrNegativeValue(intensity), z = GetPositiveOrNegativeValue(intensity);
    return {x, 0, z};
}

/// Swings the view once in a random diagonal direction, then as far in the opposite direction, and back.
void CameraShake::Shake(float customIntensity, float customShakeDuration) {
    Tween::Cancel(tweenId);  // the previous swing
    const float distance = customIntensity == USE_DEFAULT ? intensity : customIntensity;
    const float seconds = customShakeDuration == USE_DEFAULT ? shakeDuration : customShakeDuration;
    TweenOptions options;
    options.ease = TweenType::animationCurve;
    options.curve = SHAKE_CURVE;
    options.then = [this] { ResetPos(); };

    const vec3 startOffset = object->Position();
    const vec3 sideOffset = GetToShakeVector3(distance);
    // The camera is a child of this object. LimitMovement keeps the view on the ground.
    const auto moveView = [this](vec3 offset) { object->Position(GameController::TheCamera().LimitMovement(offset)); };
    tweenId = Tween::Value(object, startOffset, sideOffset, seconds, moveView, options);
}

Sequence CameraShake::ShakeTheCamera(float customIntensity, float totalSeconds, float secondsPerSwing) {
    if (secondsPerSwing <= 0) secondsPerSwing = shakeDuration;
    for (float elapsed = 0; elapsed <= totalSeconds; elapsed += secondsPerSwing) {
        Shake(customIntensity, secondsPerSwing);
        co_await Seconds(secondsPerSwing);
    }
}

void CameraShake::ResetPos() {
    object->Position(vec3(0));
    tweenId = Tween::NONE;
}
