#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;
struct Clip;

/// The ripple around an animated finger that taps. Events in the finger's clip mark when it touches the screen and when
/// it lets go.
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
