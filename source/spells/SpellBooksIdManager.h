#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spell books one staff can hold at the same time.
namespace SpellBooksIdManager {

/// Skills of one class replace each other, and so does every other skill itself.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
