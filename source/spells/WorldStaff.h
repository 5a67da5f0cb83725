#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

/// Casts spells that need no unit as caster: those of traps, of the stage and of some enemies. There is only one
/// WorldStaff, which exists as long as the program runs. `MainController::WorldStaff()` returns it.
class WorldStaff : public BaseStaff {
public:
    using BaseStaff::CastSpell;
    /// Casts a skill once at the target.
    void CastSpell(UnitSkill unitSkill, Object* target);

private:
    Sequence CastSpell_c(UnitSkill unitSkill, Ref<Object> target);

    DESCRIBE(WorldStaff, (BaseStaff))
};
