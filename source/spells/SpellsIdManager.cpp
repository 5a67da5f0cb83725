#include "spells/SpellsIdManager.h"

#include "records/UnitSkill.h"
#include "spells/SpellBooksIdManager.h"

DESCRIBED_BEHAVIOUR(SpellsIdManager);

namespace {
constexpr int SKILLS_OF_A_CLASS = 5;

/// Returns the same positive number for all skills of a class. Every other skill has a number of its own.
int GroupOf(UnitSkill skill) {
    const int number = static_cast<int>(skill);
    const bool isOfAClass = skill >= UnitSkill::Chivalry && skill <= UnitSkill::ConchLullaby;
    return isOfAClass ? (number - 1) / SKILLS_OF_A_CLASS + 1 : -number;
}
}  // namespace

bool SpellsIdManager::IsStackable(UnitSkill currentSkill, UnitSkill newSkill) const {
    if (currentSkill == UnitSkill::Stackable && newSkill == UnitSkill::Stackable) return true;
    return GroupOf(currentSkill) != GroupOf(newSkill);
}

bool SpellBooksIdManager::IsStackable(UnitSkill currentSkill, UnitSkill newSkill) {
    return GroupOf(currentSkill) != GroupOf(newSkill);
}
