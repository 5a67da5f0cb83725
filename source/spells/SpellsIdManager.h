#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Whether a character can have the effects of both skills at the same time. If not, the new effect replaces the
    /// current one. Returns false if the skills are equal or belong to the same class of units, such as Knight. Only
    /// effects with the skill `UnitSkill::Stackable` can be combined in any number.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
