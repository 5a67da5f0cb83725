#include "spells/SpellsIdManager.h"

#include "records/UnitSkill.h"
#include "spells/SpellBooksIdManager.h"

DESCRIBED_BEHAVIOUR(SpellsIdManager);

namespace {
constexpr int SKILLS_PER_CLASS = 5;

/// Returns the number of the skill's group. Skills of one group exclude each other. The skills of a class of units form
/// a group; their group numbers are positive. Every other skill is a group of its own.
int ExclusiveGroupOf(UnitSkill skill) {
    const int skillNumber = static_cast<int>(skill);
    const bool belongsToClass = skill >= UnitSkill::Chivalry && skill <= UnitSkill::ConchLullaby;
    return belongsToClass ? (skillNumber - 1) / SKILLS_PER_CLASS + 1 : -skillNumber;
}
}  // namespace

bool SpellsIdManager::IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const {
    if (currentSkill == UnitSkill::Stackable && newSkill == UnitSkill::Stackable) return true;
    return ExclusiveGroupOf(currentSkill) != ExclusiveGroupOf(newSkill);
}

bool SpellBooksIdManager::IsStackable(UnitSkill currentSkill, UnitSkill newSkill) {
    return ExclusiveGroupOf(currentSkill) != ExclusiveGroupOf(newSkill);
}
