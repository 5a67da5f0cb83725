#pragma once

#include <string>

#include "engine/Engine.h"

class AnimatedSprite;
struct Clip;

/// Shakes the camera at certain frames of a figure's clips.
class SpriteCameraShakeTrigger : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* sprite, const Clip* clip, int frame);

    Ref<AnimatedSprite> spriteAnimator;  // if null, the animator of the same object is used
    std::string cameraShakeTriggerName;  // name of the frame event that shakes the camera
    DESCRIBE(SpriteCameraShakeTrigger, (), spriteAnimator, cameraShakeTriggerName)
};
