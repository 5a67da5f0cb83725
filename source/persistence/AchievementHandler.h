#pragma once

#include "core/CachedTransformObject.h"

/// Turns what happens in the game into achievement counts.
class AchievementHandler : public CachedTransformObject {
public:
    inline static Ref<AchievementHandler> handler;

    /// Counts what the slot's levels and stars show, but was never counted.
    static void Init();

    void OnCreated() override;

    DESCRIBE(AchievementHandler, (CachedTransformObject))
};
