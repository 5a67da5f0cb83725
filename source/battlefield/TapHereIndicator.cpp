#include "battlefield/TapHereIndicator.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(TapHereIndicator);

namespace {
constexpr const char* CLIP = "Tap Here Indicator";
constexpr float WAITS_SECONDS = 3;
constexpr float SHOWS_SECONDS = 2.95f;
}  // namespace

void TapHereIndicator::Init(EnemyController* enemy) {
    Helper::AddOnce(enemy->OnNudgeHpChanged, this, &TapHereIndicator::OnNudgeHpChanged);
    Stop(&TapHereIndicator::CoInit);
    Start(CoInit());
}

void TapHereIndicator::OnStarted() {
    if (!IsRunning(&TapHereIndicator::CoInit)) Start(ShowAlways());
}

Sequence TapHereIndicator::CoInit() {
    for (;;) {
        co_await Seconds(WAITS_SECONDS);
        ShowSprite(true);
        animator->Play(CLIP);
        co_await Seconds(SHOWS_SECONDS);
        ResetTapHere();
        co_await Seconds(durationToRevertBack);
    }
}

Sequence TapHereIndicator::ShowAlways() {
    ShowSprite(true);
    for (;;) {
        animator->Play(CLIP);
        co_await Seconds(SHOWS_SECONDS);
    }
}

void TapHereIndicator::ResetTapHere() {
    animator->ShowFrame(CLIP, 0);
    ShowSprite(false);
}

void TapHereIndicator::ShowSprite(bool isShow) {
    const float alpha = isShow ? 1 : 0;
    animator->Alpha(alpha);
    if (tapSprite) tapSprite->Alpha(alpha);
}

void TapHereIndicator::OnNudgeHpChanged(EnemyController* enemy) {
    if (enemy->NudgeHp() == 0) return object->Destroy();
    ResetTapHere();
    Init(enemy);
}
