#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Returns false for two skills of one class, and for any other skill and itself, except Stackable. Such effects
    /// replace each other.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
