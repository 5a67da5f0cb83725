#include "spells/WorldStaff.h"

#include "engine/data/ClassTable.h"

DESCRIBED_BEHAVIOUR(WorldStaff);
