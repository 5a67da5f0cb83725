#include "battlefield/TapHereIndicator.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(TapHereIndicator);

namespace {
constexpr const char* TAP_HERE_CLIP = "Tap Here Indicator";
constexpr float SECONDS_BEFORE_TAP_HINT = 3;
constexpr float TAP_HINT_SECONDS = 2.95f;
}  // namespace

void TapHereIndicator::Init(EnemyController* enemy) {
    Helper::AddOnce(enemy->OnNudgeHpChanged, this, &TapHereIndicator::OnNudgeHpChanged);
    Stop(&TapHereIndicator::ShowRepeatedly);
    Start(ShowRepeatedly());
}

void TapHereIndicator::OnStarted() {
    if (!IsRunning(&TapHereIndicator::ShowRepeatedly)) Start(ShowAlways());
}

/// Shows the finger while its clip plays once, then hides the finger, again and again. Before the first time, there is
/// one wait. Before each repetition, there is an additional pause.
Sequence TapHereIndicator::ShowRepeatedly() {
    for (;;) {
        co_await Seconds(SECONDS_BEFORE_TAP_HINT);
        ShowSprite(true);
        animator->Play(TAP_HERE_CLIP);
        co_await Seconds(TAP_HINT_SECONDS);
        ResetTapHere();                          // hides the finger
        co_await Seconds(durationToRevertBack);  // the additional pause
    }
}

Sequence TapHereIndicator::ShowAlways() {
    ShowSprite(true);
    for (;;) {
        animator->Play(TAP_HERE_CLIP);
        co_await Seconds(TAP_HINT_SECONDS);
    }
}

void TapHereIndicator::ResetTapHere() {
    animator->ShowFrame(TAP_HERE_CLIP, 0);
    ShowSprite(false);
}

void TapHereIndicator::ShowSprite(bool isVisible) {
    const float alpha = isVisible ? 1 : 0;
    animator->Alpha(alpha);
    if (tapSprite) tapSprite->Alpha(alpha);
}

void TapHereIndicator::OnNudgeHpChanged(EnemyController* enemy) {
    if (enemy->NudgeHp() == 0) return object->Destroy();
    ResetTapHere();
    Init(enemy);
}
