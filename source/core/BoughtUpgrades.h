#pragma once

enum class UpgradeItem;

/// Tells which upgrades the player has bought. The upgrade menu sets the function `isActivated`, which answers this for
/// one upgrade. Until then, no upgrade counts as bought.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
