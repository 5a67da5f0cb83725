#pragma once

#include "core/CachedTransformObject.h"

/// Marks an enemy whose sting is poisonous.
class PassiveSkill_PoisonSting : public CachedTransformObject {
    DESCRIBE(PassiveSkill_PoisonSting, (CachedTransformObject))
};
