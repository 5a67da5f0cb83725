#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

/// Casts the spells that no character casts, for example those of traps. There is only one WorldStaff, which exists as
/// long as the program runs. `MainController::WorldStaff()` returns it.
class WorldStaff : public BaseStaff {
public:
    using BaseStaff::CastSpell;
    /// Casts the spell of this skill once at the target. Does nothing if the skill has no spell.
    void CastSpell(UnitSkill unitSkill, Object* target);

private:
    Sequence CastSpell_c(UnitSkill unitSkill, Ref<Object> target);

    DESCRIBE(WorldStaff, (BaseStaff))
};
