#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Whether a character can have the effects of both skills at the same time. This is not possible if the skills are
    /// equal, or if they belong to the same class of units, such as Knight. Only `UnitSkill::Stackable` can be combined
    /// with itself.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
