#pragma once

#include <string>

#include "spells/BaseSpell.h"

class ParticleSystem;

/// A spell on the ground that affects all characters in its area at regular intervals.
class AreaSpell : public BaseSpell {
public:
    int pulseCount = 5;  // how many times the spell takes effect; -1 repeats until DestroySpell is called
    float pulseInterval = 1;
    float delayDestroySeconds = 0;  // added to the pulseInterval after the last pulse, before the spell ends
    float delayInSeconds = 4;       // time before the first pulse
    bool targetNeeded = true;       // true: affects characters; false: only creates an effect on the ground

    // ---- graphics and sounds for the beginning, the activation and the end
    Ref<AnimatedSprite> spellSprite;
    std::string initAnimationName, activateAnimationName, endAnimationName;
    int initAnimationSpriteLayer = 1;          // spellSprite's drawing order before the spell is active; -1 keeps it
    int activateAnimationSpriteLayer = 10000;  // spellSprite's drawing order once the spell is active; -1 keeps it
    bool fadeOutSprite = true;  // whether spellSprite fades out at the end; ignored if there is an endAnimationName
    Ref<ParticleSystem> initParticleSystem, activateParticleSystem;
    std::string initSound, activateSound, endSound;

    bool cameraShakeWhenActivated = false;
    float shakeIntensity = 3, shakeDuration = 0.3f;

    Event<AreaSpell*> OnSpellActivated;          // fires at each pulse, before the effects are applied
    Event<AreaSpell*> AreaSpellEndEventHandler;  // fires after the last pulse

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
    /// Applies the effect to all characters in the area that belong to this side.
    void ApplyEffectToSide(std::uint32_t side, const Ref<BaseSpellEffect>& effectPrefab, const CastSpellInfo& info);
    void DoCastSpellEffectWithoutTarget(const CastSpellInfo& info);
    Sequence PlayEndAndRemove();

    bool isEnding = false;
};

/// An area spell with an animated aura. The animation of the aura starts again each time the spell takes effect.
class AuraAreaSpell : public AreaSpell {
    void OnEnabled() override;
    void OnSpellActivatedHandler(AreaSpell* spell);
    DESCRIBE(AuraAreaSpell, (AreaSpell))
};

/// A trap that takes effect when a character comes near. The trap disappears after `expireTime` seconds.
class TrapSpell : public AreaSpell {
public:
    float timeToInit = 1.5f;  // seconds before the trap can take effect
    float expireTime = 10;
    float scanInterval = 1;
    float triggerRadius = 20;

    static Registry<TrapSpell>& ActiveTrapSpells();

    Sequence Activate(CastSpellInfo info) override;
    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(TrapSpell, (AreaSpell), timeToInit, expireTime, scanInterval, triggerRadius)
};
