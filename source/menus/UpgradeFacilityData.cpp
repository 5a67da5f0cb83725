#include "menus/UpgradeFacilityData.h"

#include <algorithm>

namespace {
constexpr UpgradeFacilityData DATAS[] = {
    {UpgradeItem::WARRIOR_1, "Hearty Health", "layer40_warrior_1", 1,
     "Increases the [6D2C58]maximum health[-] of Warrior units."},
    {UpgradeItem::WARRIOR_2, "Solid Shield", "layer40_warrior_2", 2,
     "Increases the [6D2C58]defense[-] of Warrior units."},
    {UpgradeItem::WARRIOR_3, "Rapid Regen", "layer40_warrior_3", 3, "Warrior units [6D2C58]recover more health[-]."},
    {UpgradeItem::WARRIOR_4, "Resistant", "layer40_warrior_4", 3,
     "[6D2C58]Negative effects last shorter[-] on Warrior units."},
    {UpgradeItem::WARRIOR_5, "Quick Revive", "layer40_warrior_5", 3,
     "Warrior units [6D2C58]revive sooner[-] than other unit types."},
    {UpgradeItem::RANGED_1, "Rapid Fire", "layer40_range_1", 1,
     "Increases the [6D2C58]attack speed[-] of Ranged units."},
    {UpgradeItem::RANGED_2, "Light Footed", "layer40_range_2", 2,
     "Increases the [6D2C58]movement speed[-] of Ranged units."},
    {UpgradeItem::RANGED_3, "Distant Shots", "layer40_range_3", 3,
     "Increases the [6D2C58]attack range[-] of Ranged units."},
    {UpgradeItem::RANGED_4, "Hawk Eye", "layer40_range_4", 3, "Increases the [6D2C58]accuracy[-] of Ranged units."},
    {UpgradeItem::RANGED_5, "Twin Trigger", "layer40_range_5", 3,
     "Ranged units have a chance to [6D2C58]shoot twice[-] per attack."},
    {UpgradeItem::MAGIC_1, "Mighty Magic", "layer40_magic_1", 1, "Increases the [6D2C58]damage[-] of Magic units."},
    {UpgradeItem::MAGIC_2, "Far Cast", "layer40_magic_2", 2, "Increases the [6D2C58]casting range[-] of Magic units."},
    {UpgradeItem::MAGIC_3, "Enchantment", "layer40_magic_3", 3,
     "Increases the [6D2C58]splash damage[-] of Magic units."},
    {UpgradeItem::MAGIC_4, "Swift Spells", "layer40_magic_4", 3, "Skill [6D2C58]cooldowns[-] are reduced."},
    {UpgradeItem::MAGIC_5, "Sorcery Sale", "layer40_magic_5", 3, "Magic units [6D2C58]cost less[-] to level up."},
    {UpgradeItem::STEALTH_1, "Dodge Up", "layer40_stealth_1", 1,
     "Increases the [6D2C58]dodge rate[-] of Stealth units."},
    {UpgradeItem::STEALTH_2, "Critical Charge", "layer40_stealth_2", 2,
     "Increases the chances of dealing [6D2C58]critical attacks[-]."},
    {UpgradeItem::STEALTH_3, "Agile Assault", "layer40_stealth_3", 3,
     "Increases the [6D2C58]attack speed[-] of Stealth units."},
    {UpgradeItem::STEALTH_4, "Wreck n' Tear", "layer40_stealth_4", 3, "Increases [6D2C58]critical damage[-]."},
    {UpgradeItem::STEALTH_5, "Piercing Blades", "layer40_stealth_5", 3,
     "Critical attacks by Stealth units [6D2C58]ignore defense[-]."},
    {UpgradeItem::SKILLA_1, "Regen", "spell_1", 1,
     "Increases Regen's healing power from [6D2C58]20 to 24 per second[-]."},
    {UpgradeItem::SKILLA_2, "Regen II", "spell_1", 1,
     "Increases Regen's healing power from [6D2C58]24 to 28 per second[-]."},
    {UpgradeItem::SKILLA_3, "Regen III", "spell_1", 1,
     "Increases Regen's healing power from [6D2C58]28 to 32 per second[-]."},
    {UpgradeItem::SKILLA_4, "Regen IV", "spell_1", 1,
     "Increases Regen's healing power from [6D2C58]32 to 36 per second[-]."},
    {UpgradeItem::SKILLA_5, "Regen V", "spell_1", 1,
     "Increases Regen's healing power from [6D2C58]36 to 40 per second[-]."},
    {UpgradeItem::SKILLB_1, "Starfall", "spell_2", 1, "Increases Starfall's damage from [6D2C58]25 to 30[-]."},
    {UpgradeItem::SKILLB_2, "Starfall II", "spell_2", 1, "Increases Starfall's damage from [6D2C58]30 to 35[-]."},
    {UpgradeItem::SKILLB_3, "Starfall III", "spell_2", 1, "Increases Starfall's damage from [6D2C58]35 to 40[-]."},
    {UpgradeItem::SKILLB_4, "Starfall IV", "spell_2", 1, "Increases Starfall's damage from [6D2C58]40 to 45[-]."},
    {UpgradeItem::SKILLB_5, "Starfall V", "spell_2", 1, "Increases Starfall's damage from [6D2C58]45 to 50[-]."},
    {UpgradeItem::SKILLC_1, "Trap", "spell_3", 1, "Reduces Trap's cooldown time from [6D2C58]80 to 77 seconds[-]."},
    {UpgradeItem::SKILLC_2, "Trap II", "spell_3", 1, "Reduces Trap's cooldown time from [6D2C58]77 to 74 seconds[-]."},
    {UpgradeItem::SKILLC_3, "Trap III", "spell_3", 1, "Reduces Trap's cooldown time from [6D2C58]74 to 71 seconds[-]."},
    {UpgradeItem::SKILLC_4, "Trap IV", "spell_3", 1, "Reduces Trap's cooldown time from [6D2C58]71 to 68 seconds[-]."},
    {UpgradeItem::SKILLC_5, "Trap V", "spell_3", 1, "Reduces Trap's cooldown time from [6D2C58]68 to 65 seconds[-]."},
};
}  // namespace

std::span<const UpgradeFacilityData> UpgradeFacilityData::Datas() { return DATAS; }

const UpgradeFacilityData* UpgradeFacilityData::Find(std::string_view name) {
    const auto found = std::ranges::find_if(
        DATAS, [name](const UpgradeFacilityData& data) { return name.find(ToText(data.upgradeItem)) != name.npos; });
    return found == std::end(DATAS) ? nullptr : found;
}

const UpgradeFacilityData& UpgradeFacilityData::Next(UnitCategoryUpgrade line, int bought) {
    return DATAS[static_cast<int>(line) * TIERS + std::clamp(bought, 0, TIERS - 1)];
}
