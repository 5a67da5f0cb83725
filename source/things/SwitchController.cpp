#include "things/SwitchController.h"

#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/PathPointController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(SwitchController);

void SwitchController::OnCreated() {
    switches.Add(this);
    Show(false);
    Enabled(false);
}

void SwitchController::OnEnabled() { Show(true); }

void SwitchController::OnDisabled() {
    StopAll();
    Tween::CancelAll(object);
    Show(false);
}

void SwitchController::Show(bool isVisible) {
    for (const Ref<AnimatedSprite>& sprite : {animator, effect}) Helper::SetActive(sprite, isVisible);
    animator->Alpha(isVisible ? 1 : 0);
    effect->Alpha(0);
}

void SwitchController::FadeSprite(float from, float to, float duration) {
    Tween::Value(this, from, to, duration, [this](float alpha) { animator->Alpha(alpha); });
}

// ---- placement by the stage

void SwitchController::Spawn(const SwitchSpawn& record) {
    if (SwitchController* freeSwitch = Helper::FirstFree(switches, &SwitchController::type, record.type))
        freeSwitch->AssignSwitch(record);
}

/// Places the switch as the record says. It cannot be used until the trigger in the record fires.
void SwitchController::AssignSwitch(const SwitchSpawn& record) {
    Enabled(true);
    curSwitchSpawn = record;
    object->Position(record.position);
    _currentState = State::None;  // so that the change to Inactive, below, plays the clip
    _tapCount = record.tapCount;
    CurrentState(State::Inactive);
    if (record.fadeInActivate) animator->Alpha(0);  // the switch appears when it becomes active
}

void SwitchController::CurrentState(State state) {
    if (_currentState == state) return;
    _currentState = state;
    if (state == State::Active) animator->Play(activeAnim);
    if (state == State::Inactive) animator->Play(inactiveAnim);
}

void SwitchController::Activate(const std::string& triggerName) {
    for (SwitchController* candidate : switches.All())
        if (candidate->Enabled() && candidate->_currentState == State::Inactive &&
            candidate->curSwitchSpawn.activateTrigger == triggerName)
            candidate->Start(candidate->Activate());
}

/// Fades the switch in if its record says so. Then it can be used.
Sequence SwitchController::Activate() {
    CurrentState(State::Activating);
    const float fadeDuration = curSwitchSpawn.fadeInActivate ? curSwitchSpawn.fadeInTime : 0;
    if (curSwitchSpawn.fadeInActivate) FadeSprite(0, 1, fadeDuration);
    co_await Seconds(fadeDuration);
    CurrentState(State::Active);
}

// ---- use

/// Returns the first active switch that accepts a tap, or a step, at this position, or null.
SwitchController* SwitchController::CheckInteraction(vec3 position, SwitchSpawn::TapType tapType) {
    const auto isTouchedDirectly = [&](const SwitchController* candidate) {
        return tapType == SwitchSpawn::TapType::FingerTap &&
               FingerHit(candidate->object, {candidate->animator}, position).IsDirect();
    };
    for (SwitchController* candidate : switches.All()) {
        if (!candidate->Enabled() || candidate->_currentState != State::Active) continue;
        const SwitchSpawn::TapType acceptedTapType = candidate->curSwitchSpawn.tapType;
        const bool acceptsTapType = acceptedTapType == SwitchSpawn::TapType::Both || acceptedTapType == tapType;
        // CanInteract tests the ellipse around the switch, isTouchedDirectly its picture.
        if (acceptsTapType && (candidate->CanInteract(position) || isTouchedDirectly(candidate))) return candidate;
    }
    return nullptr;
}

bool SwitchController::CanInteract(vec3 point) const {
    return AddMaths::IsWithin2dEllipse(point, object->Position(), detectBoxWidth, detectBoxHeight, /*isOnGround=*/true);
}

SwitchController* SwitchController::FindAtTouch(vec3 touchPoint) {
    return FindTouched<SwitchController>(switches.All(), [touchPoint](const SwitchController* candidate) {
        return candidate->Enabled() ? FingerHit(candidate->object, {candidate->animator}, touchPoint) : FingerHit();
    });
}

/// Sets how many taps or steps are still needed. At 0 the switch fires.
void SwitchController::TapCount(int remainingTaps) {
    if (remainingTaps == _tapCount) return;
    _tapCount = std::max(remainingTaps, 0);
    if (_tapCount > 0) return MainController::PlayAudio_SoundEffect(tapAudio);
    if (isTriggered) return;  // the switch is already firing
    MainController::PlayAudio_SoundEffect(tapDoneAudio);
    Start(Triggered());
}

/// Shows how the switch fires, and fires its trigger. Afterwards the switch disappears if its record says so.
Sequence SwitchController::Triggered() {
    Hold triggering(this, &SwitchController::isTriggered);  // true until this sequence ends
    CurrentState(State::Triggering);
    co_await Seconds(curSwitchSpawn.triggeredDelay);

    CurrentState(State::Triggered);
    MainController::PlayAudio_SoundEffect("SFX_Switch_Activate");
    animator->Play(inactiveAnim);  // a switch fires only once, so it looks inactive from now on
    effect->Alpha(1);
    co_await effect->PlayToEnd(triggerAnim);
    PathPointController::InitiateTriggerEvent(curSwitchSpawn.asTrigger());

    if (!curSwitchSpawn.disableOnTapEnd) {
        effect->Alpha(0);
        co_return;
    }
    if (curSwitchSpawn.fadeOutTime > 0) {
        FadeSprite(1, 0, curSwitchSpawn.fadeOutTime);
        co_await Seconds(curSwitchSpawn.fadeOutTime);
    }
    Enabled(false);
}
