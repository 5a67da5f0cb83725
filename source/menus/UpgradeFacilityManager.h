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

/// Knows how many upgrades of each line the player has bought, and keeps the buttons of the upgrade screen in step. The
/// screen is there for the whole run, hidden or not, so battles ask here, too.
class UpgradeFacilityManager : public Singleton<UpgradeFacilityManager> {
public:
    using UnitCategoryUpgrade = ::UnitCategoryUpgrade;
    using UpgradeItem = ::UpgradeItem;
    using SaveData = SerializableDictionary<std::string, int>;

    /// Takes over what the active slot has bought, and fills the purse with the stars that it has not spent. Lines of
    /// units that the player has not met yet are locked only where they are for sale.
    static void Init(const std::optional<SaveData>& data, bool tryLockButton);
    SaveData GetSaveData() const;
    /// What has been bought has been counted.
    Event<Object*> OnInit;

    /// Has the player bought it?
    static bool IsUpgradeActivated(UpgradeItem upgradeItem);
    /// Counts one more. False if the line has no more.
    bool Upgrade(UnitCategoryUpgrade upgradeType);
    Event<UnitCategoryUpgrade> OnUpgrade;  // one more has been bought
    /// Gives all stars back. The buttons show it after the next `Init`.
    void ResetUpgradeFacility();
    int GetCurrentUpgradeCost(UnitCategoryUpgrade upgradeType) const;
    /// Of what comes after so many of a line, or of the last one.
    static int GetUpgradeCost(UnitCategoryUpgrade uType, int index);
    static int GetUpgradeTypeMaxCount(UnitCategoryUpgrade) { return UpgradeFacilityData::TIERS; }
    /// The one whose name is part of the text, as in "btnWARRIOR_2"; or none.
    static const UpgradeFacilityData* GetUpgradeFacilityData(std::string_view skillName);
    /// The Summoner's skills can be improved once the forest has been won.
    static bool IsActiveSkillUnlocked();
    /// The player has met somebody of the class.
    static bool IsClassUnlocked(PlayerClassType classType);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    // ---- for later
    static int GetUpgradeCost(UpgradeItem upgradeItem);
    /// Empty if no upgrade's name is part of the text.
    static std::string GetIconSpriteName(std::string_view buttonName);
    /// How many of a line have been bought; -1 while nothing of it can be had.
    int GetCurrentUpgradeTypeIndex(UnitCategoryUpgrade upgradeType) const;
    /// How many lines have a price that the purse can pay.
    int GetUpgradesCount() const;
    /// How many of the units' upgrades have been bought.
    int GetUpgradedFacilitiesCount() const;
    /// Draws all of them anew, when a layout wants that.
    void OnClickButton(Object*) { OnStarsChanged(0); }

private:
    static constexpr int UNIT_LINES = 4, LINES = 7;

    int& Count(UnitCategoryUpgrade line) { return counts[static_cast<int>(line)]; }
    void LoadData(const std::optional<SaveData>& data);
    void ApplyButtons(bool tryLockButton);
    void ResetLinkedUIButtons();
    /// Those that have been bought, and are paid for now.
    void ActivatedButtons();
    void CheckAndEnableAvailableButtons();
    void LockButtons();
    std::array<UpgradeFacilityLevelButton*, 3> SkillButtons() const;
    void OnUpgradeSkill(UpgradeFacilityLevelButton* button);
    /// Whatever has been paid or given back, all prices may be within reach now, or out of it.
    void OnStarsChanged(int);

    Ref<UpgradeFacilityLevelButton> skillAButton, skillBButton, skillCButton;
    Ref<Object> upgradeFacilityPanel;

    std::array<std::array<Ref<LinkedUIButton>, UpgradeFacilityData::TIERS>, UNIT_LINES> nodes;
    /// Of each line; -1 while nothing of it can be had.
    std::array<int, LINES> counts;
    bool isRestoring = false;
    DESCRIBE(UpgradeFacilityManager, (CachedTransformObject), skillAButton, skillBButton, skillCButton,
             upgradeFacilityPanel, OnClickButton)
};
