#include "battlefield/SpriteSoundTrigger.h"

#include "core/MainController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(SpriteSoundTrigger);

void SpriteSoundTrigger::OnEnabled() {
    if (!spriteAnimator) spriteAnimator = object->Get<AnimatedSprite>();
    if (spriteAnimator) spriteAnimator->onFrameEvent.Add(this, &SpriteSoundTrigger::OnFrameEvent);
}
void SpriteSoundTrigger::OnDisabled() {
    if (spriteAnimator) spriteAnimator->onFrameEvent.Remove(this, &SpriteSoundTrigger::OnFrameEvent);
}

void SpriteSoundTrigger::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    const std::string& event = *clip->EventText(frame);
    for (const SoundTrigger& sound : soundTriggers)
        if (sound.triggerName == event && (sound.animName.empty() || sound.animName == clip->name))
            MainController::PlayAudio_SoundEffect(sound.soundClip);
}
