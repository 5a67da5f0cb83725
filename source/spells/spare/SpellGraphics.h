#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class PassiveSkill_Invisibility;
struct Clip;

/// Particles that start after a delay and disappear some time later.
class BaseParticleSystem : public CachedTransformObject {
public:
    float lifeSpan = 5;  // seconds between the start of the particles and their end
    float delay = 0;     // seconds before the particles start

    void OnEnabled() override { Start(PlayParticleSystem()); }
    void OnDisabled() override;

    DESCRIBE(BaseParticleSystem, (CachedTransformObject), lifeSpan, delay)

private:
    Sequence PlayParticleSystem();
};

/// Draws particles in front of all characters.
class AlwaysOnTopParticle : public CachedTransformObject {
public:
    /// If true, the particles on an enemy that can become invisible are hidden until this enemy is revealed.
    bool followSpriteAlpha = false;

    void OnEnabled() override;
    void OnDisabled() override;
    DESCRIBE(AlwaysOnTopParticle, (CachedTransformObject), followSpriteAlpha)

private:
    Sequence RegisterInviEvent();
    void OnReveal(PassiveSkill_Invisibility* skill);
    Ref<PassiveSkill_Invisibility> invisibility;
};

/// Fades the spell effects on a character in or out when the character's clip reaches a certain event. If an effect has
/// several sprites, only the first one fades.
class SpriteSpellEffectListener : public CachedTransformObject {
public:
    Ref<AnimatedSprite> spriteAnimator;
    std::string triggerName;  // name of the event in the character's clip at which the effects fade
    float alphaFrom = 0, alphaTo = 0;
    float tweenTime = 0.3f;

    void OnStarted() override;
    DESCRIBE(SpriteSpellEffectListener, (CachedTransformObject), spriteAnimator, triggerName, alphaFrom, alphaTo,
             tweenTime)

private:
    void AnimationEventTriggered(AnimatedSprite* animator, const Clip* clip, int frame);
};
