#pragma once

#include <string>

#include "spells/BaseSpell.h"

class ParticleSystem;

/// A spell on the ground that affects the characters in its area at regular intervals.
class AreaSpell : public BaseSpell {
public:
    int pulseCount = 5;  // how many times the spell takes effect; -1 repeats until DestroySpell is called
    float pulseInterval = 1;
    /// The spell takes effect several times, every `pulseInterval` seconds. After the last of these intervals, the
    /// spell stays on the ground for this many seconds.
    float delayDestroySeconds = 0;
    float delayInSeconds = 4;  // seconds before the spell takes effect for the first time
    bool targetNeeded = true;  // if false, the spell affects no characters, and only creates an effect on the ground

    // ---- graphics and sounds for the beginning, the activation and the end
    Ref<AnimatedSprite> spellSprite;
    std::string initAnimationName, activateAnimationName, endAnimationName;
    /// The drawing order that spellSprite gets when the clip initAnimationName starts. -1 leaves the order unchanged.
    int initAnimationSpriteLayer = 1;
    /// The drawing order that spellSprite gets when the clip activateAnimationName starts. -1 leaves the order
    /// unchanged.
    int activateAnimationSpriteLayer = 10000;
    bool fadeOutSprite = true;  // whether spellSprite fades out at the end; ignored if there is an endAnimationName
    Ref<ParticleSystem> initParticleSystem, activateParticleSystem;
    std::string initSound, activateSound, endSound;

    bool cameraShakeWhenActivated = false;
    float shakeIntensity = 3, shakeDuration = 0.3f;

    /// Fires each time the spell takes effect, just before the characters in the area are affected. Never fires if
    /// `targetNeeded` is false.
    Event<AreaSpell*> OnSpellActivated;
    /// Fires `pulseInterval` seconds after the spell has taken effect for the last time, before the spell disappears.
    Event<AreaSpell*> AreaSpellEndEventHandler;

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
    /// Applies the effect to all characters in the area that belong to one side of the battle. `side` is either
    /// `Sides::PlayerLayer()` or `Sides::EnemyLayer()`.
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

/// A trap that takes effect when a character comes near. The trap disappears after `expireTime` seconds at the latest.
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
