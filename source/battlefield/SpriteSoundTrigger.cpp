#include "battlefield/SpriteSoundTrigger.h"

#include "battlefield/UnitInterfaces.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(SpriteSoundTrigger);

void SpriteSoundTrigger::OnEnabled() {
    if (!spriteAnimator) spriteAnimator = object->Get<AnimatedSprite>();
    if (spriteAnimator) spriteAnimator->onFrameEvent.Add(this, &SpriteSoundTrigger::OnFrameEvent);
    if (auto* owner = object->GetAbove<IUnitWithWeapon>())
        owner->OnDeadEventHandler.Add(this, &SpriteSoundTrigger::OnDead);
}
void SpriteSoundTrigger::OnDisabled() {
    if (spriteAnimator) spriteAnimator->onFrameEvent.Remove(this, &SpriteSoundTrigger::OnFrameEvent);
    if (auto* owner = object->GetAbove<IUnitWithWeapon>())
        owner->OnDeadEventHandler.Remove(this, &SpriteSoundTrigger::OnDead);
}

/// Plays the sounds that belong to this event of the clip. An earlier sound plays to its end.
void SpriteSoundTrigger::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    const std::string& eventName = *clip->EventText(frame);
    for (const SoundTrigger& trigger : soundTriggers) {
        if (trigger.triggerName != eventName || !(trigger.animName.empty() || trigger.animName == clip->name)) continue;
        if (playingSound) playingSound->KeepPlaying();
        playingSound.emplace(trigger.soundClip);  // this plays the sound
    }
}
