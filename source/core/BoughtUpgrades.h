#pragma once

enum class UpgradeItem;

/// Tells which upgrades the player has bought. The class that sells upgrades knows this, and sets `isActivated` to a
/// function that answers. Until then, no upgrade counts as bought.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
