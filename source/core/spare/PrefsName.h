#pragma once

#include <string>

#include "core/SelfCreatedSingleton.h"

/// The names under which the active save slot stores its settings.
class PrefsName : public SelfCreatedSingleton<PrefsName> {
public:
    /// Returns the index of the active save slot. Throws if no slot has been chosen yet.
    static int GameSlot();
    static void GameSlot(int slot);
    static std::string GetUpgradeFacilitySaveName();

private:
    int _gameSlot = -1;
    DESCRIBE(PrefsName, (CachedTransformObject), _gameSlot)
};
