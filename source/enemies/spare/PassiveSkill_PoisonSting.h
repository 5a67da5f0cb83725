#pragma once

#include "core/CachedTransformObject.h"

/// Marks an enemy whose sting is poisonous. This has no effect yet.
class PassiveSkill_PoisonSting : public CachedTransformObject {
    DESCRIBE(PassiveSkill_PoisonSting, (CachedTransformObject))
};
