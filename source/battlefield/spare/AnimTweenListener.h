#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;
struct Clip;

/// Shows a ripple on the screen when an animated finger taps.
class AnimTweenListener : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnFrameEvent(AnimatedSprite* finger, const Clip* clip, int frame);
    void UpdateSpriteScale(float scaleFactor);

    Ref<AnimatedSprite> animator;
    Ref<Sprite> sprite;
    DESCRIBE(AnimTweenListener, (), animator, sprite, UpdateSpriteScale)
};
