#pragma once

#include "spells/RangeSpellBook.h"

/// The visible link between two characters that a chain spell hits one after the other.
class ChainSprite : public CachedTransformObject {
public:
    vec3 offset{0};        // added to the position where the link starts
    vec3 targetOffset{0};  // added to the position where the link ends
    float chainDuration = 0.5f;

    /// Stretches the link from its own position to the target. The link disappears after `chainDuration` seconds.
    void Target(const Object* target);
    void OnCreated() override;

private:
    AnimatedSprite* ChainSpriteAnimator() const;
    DESCRIBE(ChainSprite, (CachedTransformObject), offset, targetOffset, chainDuration)
};

/// A spell that hits its target, then jumps to the nearest character that it has not hit yet, and so on.
class ChainSpellBook : public RangeSpellBook {
public:
    int maxBounce = 5;  // how often the spell can jump on after it has hit the first target
    float chainRange = 40;
    Ref<ChainSprite> chainSprite;
    float bounceDelay = 0.1f;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChainSpellBook, (RangeSpellBook), maxBounce, chainRange, chainSprite, bounceDelay)

protected:
    void ShootProjectiles(CastSpellInfo& info) override;
    /// Applies the effect to the target, shows the link to it, and schedules the next jump.
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    /// Lets the spell jump from the current target to the nearest character that it has not hit yet.
    void ApplyChainSpell(const CastSpellInfo& info);
    /// Shows the link to the current target. The link starts at the previous target. For the first target, it starts at
    /// the caster.
    void ApplyChainVisual(const CastSpellInfo& info);
};
