#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spells a staff, the component that casts a character's spells, can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a staff can hold the spells of both skills at the same time. Returns false if the skills are equal or belong
/// to the same class of units, such as Knight. The new spell then replaces the current one.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
