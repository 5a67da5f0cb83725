#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Whether a character can have the effects of both skills at the same time. Returns false if the skills are equal
    /// or belong to the same class of units, such as Knight. The new effect then replaces the current one. The
    /// exception is the skill `UnitSkill::Stackable`: its effects never replace each other.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
