#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Returns false for two skills of one class, and for any other skill and itself. Such books replace each other.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
