#pragma once

#include "engine/data/TypeOf.h"

// Forward declarations for headers that only store or pass on these enumerations. Include `PlayerClassType.h`,
// `EnemyClassType.h` or `UnitSkill.h` only where a value is used by name, so that few files are recompiled when a value
// is added. `{}` is the first value of each.
enum class PlayerClassType;
enum class EnemyClassType;
enum class UnitSkill;
constexpr PlayerClassType SUMMONER{};
extern template const Type& TypeOf<PlayerClassType>();
extern template const Type& TypeOf<EnemyClassType>();
extern template const Type& TypeOf<UnitSkill>();
