#pragma once

#include "records/ClassAndSkill.h"

/// Decides which spells a staff, the component that casts a character's spells, can hold at the same time.
namespace SpellBooksIdManager {

/// Whether a character can have the spells of both skills at the same time. This is not possible if the skills are
/// equal, or if they belong to the same class of units, such as Knight.
bool IsStackable(UnitSkill currentSkill, UnitSkill newSkill);

}  // namespace SpellBooksIdManager
