#pragma once

enum class UpgradeItem;

/// Tells the battle which upgrades the player has bought: `Has` returns true for these. The upgrade menu sets
/// `isActivated`, which `Has` calls. While `isActivated` is null, no upgrade counts as bought.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
