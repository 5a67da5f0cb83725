#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a staff can hold the books of both skills. If not, the new book replaces the current one. Returns false if
/// both skills belong to the same class of units, and for two equal skills.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
