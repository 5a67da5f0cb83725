#pragma once

#include <string>

#include "core/Singleton.h"
#include "engine/data/SerializableDictionary.h"

/// Sells upgrades for stars. It has nothing to sell yet.
class UpgradeFacilityManager : public Singleton<UpgradeFacilityManager> {
public:
    /// What has been bought has been counted.
    Event<Object*> OnInit;

    SerializableDictionary<std::string, int> GetSaveData() const { return {}; }
};
