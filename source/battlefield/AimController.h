#pragma once

#include "core/CachedTransformObject.h"

/// A mark on the ground that shows where a boss will strike. It fades out by itself after some seconds.
class AimController : public CachedTransformObject {
public:
    void Init(vec3 targetPos);
    /// Fades the mark out and destroys it. Called when the blow has landed or has been cancelled.
    void FadeOut();

private:
    Ref<Object> graphic;  // the visible part of the mark, which points at the target
    DESCRIBE(AimController, (CachedTransformObject), graphic, FadeOut)
};
