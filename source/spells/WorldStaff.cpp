#include "spells/WorldStaff.h"

DESCRIBED_BEHAVIOUR(WorldStaff);
