/*
 * Init turns the cone and schedules FadeOut, which a caller may also start sooner.
 */
#include "battlefield/AimController.h"

#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(AimController);

namespace {
constexpr float AIM_MARK_SECONDS = 10;
constexpr float AIM_MARK_FADE_SECONDS = 0.5f;
}  // namespace

void AimController::Init(vec3 targetPos) {
    if (graphic) graphic->Rotation(LookAlong(targetPos - object->Position()));
    CallLater(&AimController::FadeOut, AIM_MARK_SECONDS);
}

void AimController::FadeOut() {
    if (!graphic) return;
    // Must come before the CallLater below, or it could cancel the destruction as well.
    CancelCalls();  // the automatic call of this function after AIM_MARK_SECONDS
    if (Ref<Sprite> sprite = graphic->GetBelow<Sprite>())
        Tween::Value(this, 1.0f, 0.0f, AIM_MARK_FADE_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); });
    // Waits as long as the fade lasts, so the cone doesn't vanish abruptly.
    CallLater([this] { object->Destroy(); }, AIM_MARK_FADE_SECONDS);
}
