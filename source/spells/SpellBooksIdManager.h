#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a staff can hold the books of both skills at the same time. False if the skills are equal, and if both
/// belong to the same class of units, such as Knight. Then the current book is removed when the new one is added.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
