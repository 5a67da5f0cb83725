#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"

/// A spell that a book has put into the world, where it puts effects on whomever it reaches. It goes by itself.
class BaseSpell : public CachedTransformObject {
public:
    UnitSkill unitSkill{};
    Ref<AnimatedSprite> auraAnimator;  // whose clip its effects on enemies follow

    virtual Sequence Activate(CastSpellInfo info) = 0;
    virtual void DestroySpell();

    DESCRIBE(BaseSpell, (CachedTransformObject), unitSkill, auraAnimator, DestroySpell)

protected:
    /// Has somebody who came too near feel it.
    static void Affect(Object* target, const Ref<BaseSpellEffect>& effectPrefab, CastSpellInfo info);
};
