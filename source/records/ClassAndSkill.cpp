/*
 * Instantiates the type descriptions of three enumerations here, where their full definitions are
 * included.
 */
#include "records/ClassAndSkill.h"

#include "records/EnemyClassType.h"
#include "records/PlayerClassType.h"
#include "records/UnitSkill.h"

template const Type& TypeOf<PlayerClassType>();
template const Type& TypeOf<EnemyClassType>();
template const Type& TypeOf<UnitSkill>();
