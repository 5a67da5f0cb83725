#pragma once

#include "core/Singleton.h"
#include "records/ClassAndSkill.h"

/// Decides which spell effects can be on somebody at the same time.
class SpellsIdManager : public Singleton<SpellsIdManager> {
public:
    /// Skills of one class replace each other, and so does every other skill itself, unless it is made to be stacked.
    bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const;

    DESCRIBE(SpellsIdManager, (CachedTransformObject))
};
