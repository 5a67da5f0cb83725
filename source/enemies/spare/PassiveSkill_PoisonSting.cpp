/*
 * Holds just the description macro, as the class has no functions.
 */
#include "enemies/spare/PassiveSkill_PoisonSting.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_PoisonSting);
