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

void SwitchController::Show(bool shows) {
    for (const Ref<AnimatedSprite>& sprite : {animator, effect}) Helper::SetActive(sprite, shows);
    animator->Alpha(shows ? 1 : 0);
    effect->Alpha(0);
}

void SwitchController::FadePicture(float from, float to, float seconds) {
    Tween::Value(this, from, to, seconds, [this](float alpha) { animator->Alpha(alpha); });
}

// ---- placement by the stage

void SwitchController::Spawn(const SwitchSpawn& record) {
    if (SwitchController* free = Helper::FirstFree(switches, &SwitchController::type, record.type))
        free->AssignSwitch(record);
}

void SwitchController::AssignSwitch(const SwitchSpawn& record) {
    Enabled(true);
    curSwitchSpawn = record;
    object->Position(record.position);
    _currentState = State::None;
    _tapCount = record.tapCount;
    CurrentState(State::Inactive);
    if (record.fadeInActivate) animator->Alpha(0);
}

void SwitchController::CurrentState(State state) {
    if (_currentState == state) return;
    _currentState = state;
    if (state == State::Active) animator->Play(activeAnim);
    if (state == State::Inactive) animator->Play(inactiveAnim);
}

void SwitchController::Activate(const std::string& triggerName) {
    for (SwitchController* it : switches.All())
        if (it->Enabled() && it->_currentState == State::Inactive && it->curSwitchSpawn.activateTrigger == triggerName)
            it->Start(it->Activate());
}

Sequence SwitchController::Activate() {
    CurrentState(State::Activating);
    const float fades = curSwitchSpawn.fadeInActivate ? curSwitchSpawn.fadeInTime : 0;
    if (curSwitchSpawn.fadeInActivate) FadePicture(0, 1, fades);
    co_await Seconds(fades);
    CurrentState(State::Active);
}

// ---- use

SwitchController* SwitchController::CheckInteraction(vec3 hitPoint, SwitchSpawn::TapType tapType) {
    const auto isTouched = [&](const SwitchController* it) {
        return tapType == SwitchSpawn::TapType::FingerTap && FingerHit(it->object, {it->animator}, hitPoint).IsDirect();
    };
    for (SwitchController* it : switches.All()) {
        const SwitchSpawn::TapType takes = it->curSwitchSpawn.tapType;
        if (it->Enabled() && it->_currentState == State::Active &&
            (takes == SwitchSpawn::TapType::Both || takes == tapType) && (it->CanInteract(hitPoint) || isTouched(it)))
            return it;
    }
    return nullptr;
}

bool SwitchController::CanInteract(vec3 point) const {
    return AddMaths::IsWithin2dEllipse(point, object->Position(), detectBoxWidth, detectBoxHeight, true);
}

SwitchController* SwitchController::Under(vec3 finger) {
    return FindTouched<SwitchController>(switches.All(), [finger](const SwitchController* it) {
        return it->Enabled() ? FingerHit(it->object, {it->animator}, finger) : FingerHit();
    });
}

void SwitchController::TapCount(int count) {
    if (count == _tapCount) return;
    _tapCount = std::max(count, 0);
    if (_tapCount > 0) return MainController::PlayAudio_SoundEffect(tapAudio);
    if (isTriggered) return;
    MainController::PlayAudio_SoundEffect(tapDoneAudio);
    Start(Triggered());
}

Sequence SwitchController::Triggered() {
    Hold triggering(this, &SwitchController::isTriggered);
    CurrentState(State::Triggering);
    co_await Seconds(curSwitchSpawn.triggeredDelay);

    CurrentState(State::Triggered);
    MainController::PlayAudio_SoundEffect("SFX_Switch_Activate");
    animator->Play(inactiveAnim);
    effect->Alpha(1);
    co_await effect->PlayToEnd(triggerAnim);
    PathPointController::InitiateTriggerEvent(curSwitchSpawn.asTrigger());

    if (!curSwitchSpawn.disableOnTapEnd) {
        effect->Alpha(0);
        co_return;
    }
    if (curSwitchSpawn.fadeOutTime > 0) {
        FadePicture(1, 0, curSwitchSpawn.fadeOutTime);
        co_await Seconds(curSwitchSpawn.fadeOutTime);
    }
    Enabled(false);
}
