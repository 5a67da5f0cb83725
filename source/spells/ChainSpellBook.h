#pragma once

#include "spells/RangeSpellBook.h"

/// The visible link between two targets of a chain. It reaches from its own position to the second one.
class ChainSprite : public CachedTransformObject {
public:
    vec3 offset{0}, targetOffset{0};  // added to the positions of the two ends
    float chainDuration = 0.5f;

    /// Stretches the link to the target. It disappears after `chainDuration`.
    void Target(const Object* target);
    void OnCreated() override;

private:
    AnimatedSprite* ChainSpriteAnimator() const;
    DESCRIBE(ChainSprite, (CachedTransformObject), offset, targetOffset, chainDuration)
};

/// A spell that jumps from its target to the nearest character that has not been hit yet, several times.
class ChainSpellBook : public RangeSpellBook {
public:
    int maxBounce = 5;  // number of jumps; one more character than this is hit
    float chainRange = 40;
    Ref<ChainSprite> chainSprite;
    float bounceDelay = 0.1f;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChainSpellBook, (RangeSpellBook), maxBounce, chainRange, chainSprite, bounceDelay)

protected:
    void ShootProjectiles(CastSpellInfo& info) override;
    /// Applies the effect, shows the link and schedules the next jump.
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    /// Lets the spell jump to the nearest target that it has not hit yet.
    void ApplyChainSpell(const CastSpellInfo& info);
    /// Shows the link from the previous target, or from the caster, to the current one.
    void ApplyChainVisual(const CastSpellInfo& info);
};
