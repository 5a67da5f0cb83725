#pragma once

#include <string>

#include "core/CachedTransformObject.h"

/// The book of enemies. It has no pages yet.
class UiEnemyCollectionController : public CachedTransformObject {
public:
    static void Init() {}
    static void CheckCompletedLevel(const std::string&) {}
};
