#include "spells/BaseSpellEffect.h"

#include "engine/scene/Pool.h"

DESCRIBED_BEHAVIOUR(BaseSpellEffect);

void BaseSpellEffect::DestroySpellEffect() { Pool::Return(object); }
