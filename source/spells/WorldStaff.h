#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

/// Casts the abilities that have no unit behind them: those of traps, of the stage and of some enemies. The root holds
/// it for the whole run: `MainController::WorldStaff()`.
class WorldStaff : public BaseStaff {
public:
    using BaseStaff::CastSpell;
    /// Once, at somebody; the book goes when its work is done.
    void CastSpell(UnitSkill unitSkill, Object* target);

private:
    Sequence CastSpell_c(UnitSkill unitSkill, Ref<Object> target);

    DESCRIBE(WorldStaff, (BaseStaff))
};
