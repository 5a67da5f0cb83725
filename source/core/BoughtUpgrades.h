#pragma once

enum class UpgradeItem;

/// Tells the battle which upgrades the player has bought: `Has` returns true for these. To make this work, the upgrade
/// menu sets the function pointer `isActivated`. While the pointer is null, `Has` always returns false.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
