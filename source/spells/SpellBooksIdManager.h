#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a staff can hold the books of both skills at the same time. If not, the new book replaces the current one.
/// False if the skills are equal, and if both belong to the same class of units, such as Knight.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
