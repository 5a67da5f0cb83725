#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class PassiveSkill_Invisibility;
struct Clip;

/// Particles that come after a while and are gone after another.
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

/// Draws particles in front of everybody, and hides them as long as their owner is invisible.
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

/// Fades the effects on somebody at a moment of his clip.
class SpriteSpellEffectListener : public CachedTransformObject {
public:
    Ref<AnimatedSprite> spriteAnimator;
    std::string triggerName;  // what the frame tells
    float alphaFrom = 0, alphaTo = 0;
    float tweenTime = 0.3f;

    void OnStarted() override;
    DESCRIBE(SpriteSpellEffectListener, (CachedTransformObject), spriteAnimator, triggerName, alphaFrom, alphaTo,
             tweenTime)

private:
    void AnimationEventTriggered(AnimatedSprite* animator, const Clip* clip, int frame);
};
