#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/PlayerClassType.h"

/// The book of units. It has no pages yet, but knows whom the player has met.
class UiUnitCollectionController : public CachedTransformObject {
public:
    inline static Ref<UiUnitCollectionController> unitCollection;

    static void Init() {}
    static void CheckCompletedLevel(const std::string& levelName);

    /// Each class with a level that has been revealed.
    std::vector<PlayerClassType> unlockedUnitClass;

    void OnCreated() override { unitCollection = this; }
};
