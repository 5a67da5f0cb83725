#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects a character can have at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Whether a character can have the effects of both skills at the same time. If not, the new effect replaces the
    /// current one. Effects of the same skill, or of two skills of one unit class such as Knight, cannot be combined.
    /// The exception is `UnitSkill::Stackable`: any number of effects with this skill can be combined.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
