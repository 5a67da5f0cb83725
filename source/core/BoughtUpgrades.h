#pragma once

enum class UpgradeItem;

/// Tells which upgrades the player has bought. The menu that sells upgrades sets the function `isActivated`, which is
/// asked for each upgrade. Until the menu has set it, no upgrade counts as bought.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
