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

/// Called when the clip reaches a frame with an event. Plays the sounds that belong to this event.
void SpriteSoundTrigger::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    const std::string& eventName = *clip->EventText(frame);
    for (const SoundTrigger& trigger : soundTriggers) {
        const bool isForThisClip = trigger.animName.empty() || trigger.animName == clip->name;
        if (trigger.triggerName != eventName || !isForThisClip) continue;
        if (playingSound) playingSound->KeepPlaying();  // otherwise the next line would stop it
        playingSound.emplace(trigger.soundClip);        // plays the sound
    }
}
