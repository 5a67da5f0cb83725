#pragma once

#include "engine/data/Describe.h"

/// What the player can upgrade: four categories of units, and three skills of the Summoner. Also called
/// `UpgradeFacilityManager::UnitCategoryUpgrade`.
ENUM(UnitCategoryUpgrade, WARRIOR, RANGED, MAGIC, STEALTH, SKILLA, SKILLB, SKILLC)

/// The upgrades that the player can buy. Each category of units and each of the Summoner's skills has five, which are
/// bought one after the other. Also called `UpgradeFacilityManager::UpgradeItem`.
ENUM(UpgradeItem, WARRIOR_1, WARRIOR_2, WARRIOR_3, WARRIOR_4, WARRIOR_5, RANGED_1, RANGED_2, RANGED_3, RANGED_4,
     RANGED_5, MAGIC_1, MAGIC_2, MAGIC_3, MAGIC_4, MAGIC_5, STEALTH_1, STEALTH_2, STEALTH_3, STEALTH_4, STEALTH_5,
     SKILLA_1, SKILLA_2, SKILLA_3, SKILLA_4, SKILLA_5, SKILLB_1, SKILLB_2, SKILLB_3, SKILLB_4, SKILLB_5, SKILLC_1,
     SKILLC_2, SKILLC_3, SKILLC_4, SKILLC_5)
