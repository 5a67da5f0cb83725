#pragma once

#include "engine/data/TypeOf.h"

// Enough for headers that keep or pass on a class of either side or a skill. Only who writes a name of theirs opens
// `PlayerClassType.h`, `EnemyClassType.h` or `UnitSkill.h`, so that a new name compiles little anew. `{}` is the first
// of them.
enum class PlayerClassType;
enum class EnemyClassType;
enum class UnitSkill;
constexpr PlayerClassType SUMMONER{};
extern template const Type& TypeOf<PlayerClassType>();
extern template const Type& TypeOf<EnemyClassType>();
extern template const Type& TypeOf<UnitSkill>();
