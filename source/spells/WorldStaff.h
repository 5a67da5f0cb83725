#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

/// Casts the spells that have no unit as caster: those of traps, of the stage and of some enemies. The only WorldStaff
/// exists as long as the program runs. `MainController::WorldStaff()` returns it.
class WorldStaff : public BaseStaff {
public:
    using BaseStaff::CastSpell;
    /// Casts a skill once at the target. The spell book is removed afterwards.
    void CastSpell(UnitSkill unitSkill, Object* target);

private:
    Sequence CastSpell_c(UnitSkill unitSkill, Ref<Object> target);

    DESCRIBE(WorldStaff, (BaseStaff))
};
