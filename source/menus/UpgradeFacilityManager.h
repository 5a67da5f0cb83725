#pragma once

#include <optional>
#include <string>

#include "core/Singleton.h"
#include "engine/data/SerializableDictionary.h"

/// Sells upgrades for stars. It has nothing to sell yet.
class UpgradeFacilityManager : public Singleton<UpgradeFacilityManager> {
public:
    using SaveData = SerializableDictionary<std::string, int>;

    /// Fills the purse with the stars that the slot has not spent.
    static void Init(const std::optional<SaveData>& data, bool tryLockButton);
    /// What has been bought has been counted.
    Event<Object*> OnInit;

    SaveData GetSaveData() const { return {}; }
};
