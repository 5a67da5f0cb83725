#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"

/// A spell object in the world, created by a spell book. It applies effects to the characters that it reaches, and
/// removes itself when it is done.
class BaseSpell : public CachedTransformObject {
public:
    UnitSkill unitSkill{};
    /// The sprite of the spell's aura, or null. Sprites that the spell shows on enemies play the same clip as the aura,
    /// at the same time.
    Ref<AnimatedSprite> auraAnimator;

    virtual Sequence Activate(CastSpellInfo info) = 0;
    virtual void DestroySpell();

    DESCRIBE(BaseSpell, (CachedTransformObject), unitSkill, auraAnimator, DestroySpell)

protected:
    /// Adds a copy of the effect to the target and starts it.
    static void ApplyEffect(Object* target, const Ref<BaseSpellEffect>& effectPrefab, CastSpellInfo info);
};
