#pragma once

enum class UpgradeItem;

/// What the player has bought for all battles. Whoever sells it knows, and says so here; nobody has bought anything
/// until then.
namespace BoughtUpgrades {

inline bool (*isActivated)(UpgradeItem item) = nullptr;

inline bool Has(UpgradeItem item) { return isActivated && isActivated(item); }

}  // namespace BoughtUpgrades
