#include "battlefield/CameraShake.h"

#include "battlefield/BattleCamera.h"
#include "battlefield/GameController.h"

DESCRIBED_BEHAVIOUR(CameraShake);

namespace {
/// One swing: to one side, to the other side, and back.
const std::shared_ptr<const Curve> SWING =
    std::make_shared<Curve>(Curve{{{0, 0, 0, 0}, {0.25f, 1, 0, 0}, {0.75f, -1, 0, 0}, {1, 0, 0, 0}}});
}  // namespace

float CameraShake::GetPositiveOrNegativeValue(float value) { return Chance::IntBelow(0, 2) == 1 ? -value : value; }

vec3 CameraShake::GetToShakeVector3(float intensity) {
    const float x = GetPositiveOrNegativeValue(intensity), z = GetPositiveOrNegativeValue(intensity);
    return {x, 0, z};
}

void CameraShake::Shake(float customIntensity, float customShakeDuration) {
    Tween::Cancel(tweenId);
    const float way = customIntensity == USUAL ? intensity : customIntensity;
    TweenOptions swing;
    swing.ease = TweenType::animationCurve;
    swing.curve = SWING;
    swing.then = [this] { ResetPos(); };
    const float seconds = customShakeDuration == USUAL ? shakeDuration : customShakeDuration;
    const auto step = [this](vec3 aside) { object->Position(GameController::TheCamera().Within(aside)); };
    tweenId = Tween::Value(object, object->Position(), GetToShakeVector3(way), seconds, step, swing);
}

Sequence CameraShake::ShakeTheCamera(float customIntensity, float duration, float swing) {
    if (swing <= 0) swing = shakeDuration;
    for (float elapsed = 0; elapsed <= duration; elapsed += swing) {
        Shake(customIntensity, swing);
        co_await Seconds(swing);
    }
}

void CameraShake::ResetPos() {
    object->Position(vec3(0));
    tweenId = Tween::NONE;
}
