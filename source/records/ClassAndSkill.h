#pragma once

#include "engine/data/TypeOf.h"

// Enough for headers that keep or pass on a class of the other side or a skill. Only who writes a name of theirs opens
// `EnemyClassType.h` or `UnitSkill.h`, so that a new name compiles little anew. `{}` is the first of them.
enum class EnemyClassType;
enum class UnitSkill;
extern template const Type& TypeOf<EnemyClassType>();
extern template const Type& TypeOf<UnitSkill>();
