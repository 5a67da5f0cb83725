#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class PassiveSkill_Invisibility;
struct Clip;

/// Particles that start after `delay` and disappear after `lifeSpan`.
class BaseParticleSystem : public CachedTransformObject {
public:
    float lifeSpan = 5;
    float delay = 0;

    void OnEnabled() override { Start(PlayParticleSystem()); }
    void OnDisabled() override;

    DESCRIBE(BaseParticleSystem, (CachedTransformObject), lifeSpan, delay)

private:
    Sequence PlayParticleSystem();
};

/// Draws particles in front of all characters. With followSpriteAlpha, they are hidden while their owner is invisible.
class AlwaysOnTopParticle : public CachedTransformObject {
public:
    bool followSpriteAlpha = false;

    void OnEnabled() override;
    void OnDisabled() override;
    DESCRIBE(AlwaysOnTopParticle, (CachedTransformObject), followSpriteAlpha)

private:
    Sequence RegisterInviEvent();
    void OnReveal(PassiveSkill_Invisibility* skill);
    Ref<PassiveSkill_Invisibility> invisibility;
};

/// Fades the spell effects on a character at a frame event of its clip.
class SpriteSpellEffectListener : public CachedTransformObject {
public:
    Ref<AnimatedSprite> spriteAnimator;
    std::string triggerName;  // text of the frame event
    float alphaFrom = 0, alphaTo = 0;
    float tweenTime = 0.3f;

    void OnStarted() override;
    DESCRIBE(SpriteSpellEffectListener, (CachedTransformObject), spriteAnimator, triggerName, alphaFrom, alphaTo,
             tweenTime)

private:
    void AnimationEventTriggered(AnimatedSprite* animator, const Clip* clip, int frame);
};
