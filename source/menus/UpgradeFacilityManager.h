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

/// Stores how many upgrades of each line the player has bought, and updates the buttons of the upgrade screen. It
/// exists as long as the game runs, so that battles can query it, too.
class UpgradeFacilityManager : public Singleton<UpgradeFacilityManager> {
public:
    using UnitCategoryUpgrade = ::UnitCategoryUpgrade;
    using UpgradeItem = ::UpgradeItem;
    using SaveData = SerializableDictionary<std::string, int>;

    /// Loads the upgrades of the active slot, and sets the player's stars to those that have not been spent.
    /// `lockUnmetClasses` locks the lines of units that the player has not met yet.
    static void Init(const std::optional<SaveData>& data, bool lockUnmetClasses);
    SaveData GetSaveData() const;
    /// Fires at the end of `Init`.
    Event<Object*> OnInit;

    /// Whether the player has bought this upgrade.
    static bool IsUpgradeActivated(UpgradeItem upgradeItem);
    /// Adds one upgrade to the line. Returns false if the line is complete.
    bool Upgrade(UnitCategoryUpgrade upgradeType);
    Event<UnitCategoryUpgrade> OnUpgrade;  // fires when an upgrade has been added
    /// Removes all upgrades and returns their stars. The buttons show this after the next `Init`.
    void ResetUpgradeFacility();
    /// Returns the price of the next upgrade of this line.
    int GetCurrentUpgradeCost(UnitCategoryUpgrade upgradeType) const;
    /// Returns the price of the next upgrade when `boughtCount` upgrades of a line have been bought, or of the last one
    /// if the line is complete.
    static int GetUpgradeCost(UnitCategoryUpgrade line, int boughtCount);
    static int GetUpgradeTypeMaxCount(UnitCategoryUpgrade) { return UpgradeFacilityData::UPGRADES_PER_LINE; }
    /// Returns the upgrade whose name is part of the text, as in "btnWARRIOR_2", or null.
    static const UpgradeFacilityData* GetUpgradeFacilityData(std::string_view skillName);
    /// Whether the Summoner's skills can be upgraded. They are unlocked by winning "Level 4".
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
    /// Returns how many upgrades of a line have been bought, or -1 if the line is locked.
    int GetCurrentUpgradeTypeIndex(UnitCategoryUpgrade upgradeType) const;
    /// Counts the lines whose next upgrade the player can afford.
    int GetUpgradesCount() const;
    /// Counts the unit upgrades that have been bought.
    int GetUpgradedFacilitiesCount() const;
    /// Draws all buttons again. Layouts can make a button call this.
    void OnClickButton(Object*) { OnStarsChanged(0); }

private:
    static constexpr int UNIT_LINE_COUNT = 4, LINE_COUNT = 7;

    int& BoughtCount(UnitCategoryUpgrade line) { return boughtCounts[static_cast<int>(line)]; }
    void LoadData(const std::optional<SaveData>& data);
    void ApplyButtons(bool lockUnmetClasses);
    void ResetLinkedUIButtons();
    /// Activates the buttons of the bought upgrades, and subtracts their prices from the player's stars.
    void ActivatedButtons();
    /// Unlocks the next upgrade of each line if the player can afford it.
    void CheckAndEnableAvailableButtons();
    /// Locks the lines of units that the player has not met yet.
    void LockButtons();
    std::array<UpgradeFacilityLevelButton*, 3> SkillButtons() const;
    void OnUpgradeSkill(UpgradeFacilityLevelButton* button);
    /// Draws all buttons again, because the player may now be able to afford more or fewer upgrades.
    void OnStarsChanged(int);

    Ref<UpgradeFacilityLevelButton> skillAButton, skillBButton, skillCButton;
    Ref<Object> upgradeFacilityPanel;

    std::array<std::array<Ref<LinkedUIButton>, UpgradeFacilityData::UPGRADES_PER_LINE>, UNIT_LINE_COUNT> unitButtons;
    /// The number of bought upgrades in each line, or -1 if the line is locked.
    std::array<int, LINE_COUNT> boughtCounts;
    bool isRestoring = false;  // whether `Init` is updating the buttons, whose events then buy nothing
    DESCRIBE(UpgradeFacilityManager, (CachedTransformObject), skillAButton, skillBButton, skillCButton,
             upgradeFacilityPanel, OnClickButton)
};
