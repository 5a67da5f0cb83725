#pragma once

#include "core/CachedTransformObject.h"
#include "spells/UnitSkill.h"

/// What a spell leaves on somebody. No spell is cast yet.
class BaseSpellEffect : public CachedTransformObject {
public:
    UnitSkill unitSkill = UnitSkill::None;

    /// Ends the effect.
    void DestroySpellEffect();

    DESCRIBE(BaseSpellEffect, (CachedTransformObject), unitSkill)
};
