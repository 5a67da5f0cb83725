#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a staff can hold the spell books of both skills at the same time. Returns false if the skills are equal or
/// belong to the same class of units, such as Knight. In this case the new book replaces the current one.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
