#pragma once

#include <string>

#include "spells/BaseSpell.h"

class ParticleSystem;

/// Lies on the ground and acts once in a while on everybody within reach.
class AreaSpell : public BaseSpell {
public:
    int pulseCount = 5;  // -1: until somebody ends it
    float pulseInterval = 1;
    float delayDestroySeconds = 0;  // after the last pulse
    float delayInSeconds = 4;       // before it begins to act
    bool targetNeeded = true;       // without: one effect on the spot at each pulse

    // ---- its picture: it appears, acts and ends. A sprite layer of -1 changes nothing
    Ref<AnimatedSprite> spellSprite;
    std::string initAnimationName, activateAnimationName, endAnimationName;
    int initAnimationSpriteLayer = 1, activateAnimationSpriteLayer = 10000;
    bool fadeOutSprite = true;  // if it has no clip for its end
    Ref<ParticleSystem> initParticleSystem, activateParticleSystem;
    std::string initSound, activateSound, endSound;

    bool cameraShakeWhenActivated = false;
    float shakeIntensity = 3, shakeDuration = 0.3f;

    Event<AreaSpell*> OnSpellActivated;          // at each pulse, before the effects
    Event<AreaSpell*> AreaSpellEndEventHandler;  // after the last pulse

    Sequence Activate(CastSpellInfo info) override { co_await BaseActivate(info); }
    void DestroySpell() override;

    void OnCreated() override { isEnding = false; }
    void OnEnabled() override;

    DESCRIBE(AreaSpell, (BaseSpell), pulseCount, pulseInterval, delayDestroySeconds, delayInSeconds, targetNeeded,
             spellSprite, initAnimationName, activateAnimationName, endAnimationName, initAnimationSpriteLayer,
             activateAnimationSpriteLayer, fadeOutSprite, initParticleSystem, activateParticleSystem, initSound,
             activateSound, endSound, cameraShakeWhenActivated, shakeIntensity, shakeDuration)

protected:
    Sequence BaseActivate(CastSpellInfo info);

private:
    void PlayClip(std::string& clip, int spriteLayer);
    void Pulse(const CastSpellInfo& info);
    /// Everybody of a side within reach.
    void DoCastSpellEffectTo(std::uint32_t side, const Ref<BaseSpellEffect>& effectPrefab, const CastSpellInfo& info);
    void DoCastSpellEffectWithoutTarget(const CastSpellInfo& info);
    Sequence PlayEnd();

    bool isEnding = false;
};

/// Beats with its own clip, and its effects beat along.
class AuraAreaSpell : public AreaSpell {
    void OnEnabled() override;
    void OnSpellActivatedHandler(AreaSpell* spell);
    DESCRIBE(AuraAreaSpell, (AreaSpell))
};

/// Waits for somebody to come near, and acts then. It expires.
class TrapSpell : public AreaSpell {
public:
    float timeToInit = 1.5f;
    float expireTime = 10;
    float scanInterval = 1;
    float triggerRadius = 20;

    static Registry<TrapSpell>& ActiveTrapSpells();

    Sequence Activate(CastSpellInfo info) override;
    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(TrapSpell, (AreaSpell), timeToInit, expireTime, scanInterval, triggerRadius)
};
