#pragma once

#include "spells/RangeSpellBook.h"

/// The picture of a link: from where it stands to whom it is given.
class ChainSprite : public CachedTransformObject {
public:
    vec3 offset{0}, targetOffset{0};  // of its two ends
    float chainDuration = 0.5f;

    /// Stretches it to somebody. It goes by itself.
    void Target(const Object* target);
    void OnCreated() override;

private:
    AnimatedSprite* ChainSpriteAnimator() const;
    DESCRIBE(ChainSprite, (CachedTransformObject), offset, targetOffset, chainDuration)
};

/// Jumps from its target to the nearest who has not been hit yet, and on.
class ChainSpellBook : public RangeSpellBook {
public:
    int maxBounce = 5;  // so it hits one more
    float chainRange = 40;
    Ref<ChainSprite> chainSprite;
    float bounceDelay = 0.1f;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChainSpellBook, (RangeSpellBook), maxBounce, chainRange, chainSprite, bounceDelay)

protected:
    void ShootProjectiles(CastSpellInfo& info) override;
    /// One hit, its link, and the next hit in a moment.
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    void ApplyChainSpell(const CastSpellInfo& info);
    void ApplyChainVisual(const CastSpellInfo& info);
};
