#include "battlefield/AimController.h"

#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(AimController);

namespace {
constexpr float STAYS_SECONDS = 10;
constexpr float FADE_SECONDS = 0.5f;
}  // namespace

void AimController::Init(vec3 targetPos) {
    if (graphic) graphic->Rotation(LookAlong(targetPos - object->Position()));
    CallLater(&AimController::FadeOut, STAYS_SECONDS);
}

void AimController::FadeOut() {
    if (!graphic) return;
    CancelCalls();
    if (Ref<Sprite> sprite = graphic->GetBelow<Sprite>())
        Tween::Value(this, 1.0f, 0.0f, FADE_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); });
    CallLater([this] { object->Destroy(); }, FADE_SECONDS);
}
