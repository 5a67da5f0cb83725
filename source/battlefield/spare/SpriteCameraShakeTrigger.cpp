/*
 * Listens to an animator's frame events while enabled, and shakes the camera when an event's text
 * equals the configured name.
 */
#include "battlefield/spare/SpriteCameraShakeTrigger.h"

#include "battlefield/CameraShake.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(SpriteCameraShakeTrigger);

void SpriteCameraShakeTrigger::OnEnabled() {
    // Kept in the field, so that `OnDisabled` can remove the handler from the same animator.
    if (!spriteAnimator) spriteAnimator = object->Get<AnimatedSprite>();
    if (spriteAnimator) spriteAnimator->onFrameEvent.Add(this, &SpriteCameraShakeTrigger::OnFrameEvent);
}
void SpriteCameraShakeTrigger::OnDisabled() {
    if (spriteAnimator) spriteAnimator->onFrameEvent.Remove(this, &SpriteCameraShakeTrigger::OnFrameEvent);
}

void SpriteCameraShakeTrigger::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    // The whole text must match, not just a part.
    if (*clip->EventText(frame) != cameraShakeTriggerName) return;
    if (CameraShake* camera = CameraShake::Instance()) camera->Shake();
}
