#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"

/// A spell object in the world, created by a spell book. It applies effects to the characters that it reaches, and
/// removes itself when it is done.
class BaseSpell : public CachedTransformObject {
public:
    UnitSkill unitSkill{};
    Ref<AnimatedSprite> auraAnimator;  // aura sprite, or null; the spell's pictures on enemies move in time with it

    virtual Sequence Activate(CastSpellInfo info) = 0;
    virtual void DestroySpell();

    DESCRIBE(BaseSpell, (CachedTransformObject), unitSkill, auraAnimator, DestroySpell)

protected:
    /// Adds a copy of the effect to the target and starts it.
    static void ApplyEffect(Object* target, const Ref<BaseSpellEffect>& effectPrefab, CastSpellInfo info);
};
