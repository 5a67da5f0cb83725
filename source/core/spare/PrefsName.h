#pragma once

#include <string>

#include "core/SelfCreatedSingleton.h"

/// Under which names the active save slot keeps its settings.
class PrefsName : public SelfCreatedSingleton<PrefsName> {
public:
    /// Throws until a slot has been chosen.
    static int GameSlot();
    static void GameSlot(int slot);
    static std::string GetUpgradeFacilitySaveName();

private:
    int _gameSlot = -1;
    DESCRIBE(PrefsName, (CachedTransformObject), _gameSlot)
};
