#pragma once

#include <string>

#include "engine/Engine.h"

class AnimatedSprite;
struct Clip;

/// Shakes the camera at the frames of a figure's clips that ask for it.
class SpriteCameraShakeTrigger : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* sprite, const Clip* clip, int frame);

    Ref<AnimatedSprite> spriteAnimator;  // none: that of its object
    std::string cameraShakeTriggerName;  // the frame's event
    DESCRIBE(SpriteCameraShakeTrigger, (), spriteAnimator, cameraShakeTriggerName)
};
