#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Whether a character can have the effects of both skills. If not, the new effect replaces the current one.
    /// Returns false if both skills belong to the same class of units, and for two equal skills. Only
    /// `UnitSkill::Stackable` can be combined with itself.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
