#pragma once

#include "core/CachedTransformObject.h"

/// Shows on the ground where a boss will strike. It goes by itself.
class AimController : public CachedTransformObject {
public:
    void Init(vec3 targetPos);
    /// The blow has come, or never will.
    void FadeOut();

private:
    Ref<Object> graphic;  // looks to the target
    DESCRIBE(AimController, (CachedTransformObject), graphic, FadeOut)
};
