#pragma once

#include "core/CachedTransformObject.h"

/// Quests and recruits. It has not opened yet.
class TavernPanel : public CachedTransformObject {
public:
    static void UpdateCoinsLabel() {}
    static void CloseSubPanels() {}
};
