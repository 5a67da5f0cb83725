#pragma once

#include "core/CachedTransformObject.h"

/// A cone on the ground that shows where a boss will strike. It fades out by itself after ten seconds.
class AimController : public CachedTransformObject {
public:
    /// Turns the cone towards the target.
    void Init(vec3 targetPos);
    /// Fades the cone out and then destroys it. Called when the boss is about to strike, or can no longer strike.
    void FadeOut();

private:
    Ref<Object> graphic;  // the picture of the cone; it is turned towards the target
    DESCRIBE(AimController, (CachedTransformObject), graphic, FadeOut)
};
