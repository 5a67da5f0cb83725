#pragma once

#include <array>
#include <optional>
#include <string>

#include "core/Singleton.h"
#include "engine/data/SerializableDictionary.h"
#include "menus/UpgradeFacilityData.h"

class LinkedUIButton;
class UpgradeFacilityLevelButton;
enum class PlayerClassType;

/// Stores which upgrades the player has bought, and updates the buttons of the upgrade screen. The upgrades form lines:
/// a line consists of five upgrades for the same category of units or for the same skill, which the player buys one
/// after the other. The manager exists as long as the game runs, so battles can query it, too.
class UpgradeFacilityManager : public Singleton<UpgradeFacilityManager> {
public:
    using UnitCategoryUpgrade = ::UnitCategoryUpgrade;
    using UpgradeItem = ::UpgradeItem;
    using SaveData = SerializableDictionary<std::string, int>;

    /// Loads the player's upgrades from `data`. Without `data`, he has no upgrades. Also calculates how many stars he
    /// has left to spend. If `lockUnmetClasses` is true, locks the upgrades for units that he has not met yet.
    static void Init(const std::optional<SaveData>& data, bool lockUnmetClasses);
    SaveData GetSaveData() const;
    /// Fires at the end of `Init`. The argument is the scene object of this manager.
    Event<Object*> OnInit;

    /// Whether the player has bought this upgrade.
    static bool IsUpgradeActivated(UpgradeItem upgradeItem);
    /// Gives the player the next upgrade for `upgradeType`, a category of units or a skill. Does not subtract the
    /// price, because the upgrade's button does this. Returns false if he already has all these upgrades.
    bool Upgrade(UnitCategoryUpgrade upgradeType);
    /// Fires when the player has bought an upgrade. The argument tells which units or which skill it improves.
    Event<UnitCategoryUpgrade> OnUpgrade;
    /// Takes all upgrades away and gives the player his stars back. Call `Init` afterwards to update the buttons.
    void ResetUpgradeFacility();
    /// Returns the price, in stars, of the player's next upgrade for `upgradeType`, a category of units or a skill. If
    /// he has all these upgrades, returns the price of the last one.
    int GetCurrentUpgradeCost(UnitCategoryUpgrade upgradeType) const;
    /// Returns the price, in stars, of the upgrade that follows after `boughtCount` upgrades for `line`, a category of
    /// units or a skill. If no upgrade follows, returns the price of the last one.
    static int GetUpgradeCost(UnitCategoryUpgrade line, int boughtCount);
    static int GetUpgradeTypeMaxCount(UnitCategoryUpgrade) { return UpgradeFacilityData::UPGRADES_PER_LINE; }
    /// Returns the upgrade whose name is part of `buttonName`, such as WARRIOR_2 for "btnWARRIOR_2". Returns null if
    /// there is none.
    static const UpgradeFacilityData* GetUpgradeFacilityData(std::string_view buttonName);
    /// Whether the player can upgrade the skills of the Summoner, his main character. Winning "Level 4" unlocks them.
    static bool IsActiveSkillUnlocked();
    /// Whether the player has met a unit of this class.
    static bool IsClassUnlocked(PlayerClassType classType);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    // ---- for later
    static int GetUpgradeCost(UpgradeItem upgradeItem);
    /// Returns the icon for a button such as "btnWARRIOR_2", or an empty text if the name contains no upgrade.
    static std::string GetIconSpriteName(std::string_view buttonName);
    /// Returns how many upgrades the player has bought for `upgradeType`, a category of units or a skill. Returns -1 if
    /// these upgrades are locked.
    int GetCurrentUpgradeTypeIndex(UnitCategoryUpgrade upgradeType) const;
    /// Returns for how many categories of units and skills the player's stars are enough for the next upgrade. Ignores
    /// whether these upgrades are locked or already bought.
    int GetUpgradesCount() const;
    /// Returns how many unit upgrades the player has bought.
    int GetUpgradedFacilitiesCount() const;
    /// Draws all upgrade buttons again. Nothing calls this function yet.
    void OnClickButton(Object*) { OnStarsChanged(0); }

private:
    static constexpr int UNIT_LINE_COUNT = 4, LINE_COUNT = 7;

    int& BoughtCount(UnitCategoryUpgrade line) { return boughtCounts[static_cast<int>(line)]; }
    void LoadData(const std::optional<SaveData>& data);
    void ApplyButtons(bool lockUnmetClasses);
    void ResetLinkedUIButtons();
    /// Shows on the buttons which upgrades the player has bought, and subtracts their prices from his stars.
    void ActivatedButtons();
    /// For each category of units, enables the button of the next upgrade if the player has enough stars for it.
    void CheckAndEnableAvailableButtons();
    /// Locks the upgrades for units that the player has not met yet.
    void LockButtons();
    std::array<UpgradeFacilityLevelButton*, 3> SkillButtons() const;
    void OnUpgradeSkill(UpgradeFacilityLevelButton* button);
    /// Draws all buttons again, because the player may now have enough stars for more or fewer upgrades.
    void OnStarsChanged(int);

    Ref<UpgradeFacilityLevelButton> skillAButton, skillBButton, skillCButton;
    Ref<Object> upgradeFacilityPanel;

    std::array<std::array<Ref<LinkedUIButton>, UpgradeFacilityData::UPGRADES_PER_LINE>, UNIT_LINE_COUNT> unitButtons;
    /// How many upgrades the player has bought for each category of units and for each skill, in the order of
    /// `UnitCategoryUpgrade`. -1 means that these upgrades are locked.
    std::array<int, LINE_COUNT> boughtCounts;
    /// True while `Init` shows the loaded upgrades on the buttons. The manager then ignores the event `OnUpgrade` of
    /// the skill buttons, because the player has not bought anything.
    bool isRestoring = false;
    DESCRIBE(UpgradeFacilityManager, (CachedTransformObject), skillAButton, skillBButton, skillCButton,
             upgradeFacilityPanel, OnClickButton)
};
