#include "menus/UpgradeFacilityManager.h"

#include <algorithm>
#include <numeric>

#include "core/BoughtUpgrades.h"
#include "core/Helper.h"
#include "core/ZemHelper.h"
#include "engine/data/Text.h"
#include "menus/LinkedUIButton.h"
#include "menus/UpgradeFacilityLevelButton.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"

DESCRIBED_BEHAVIOUR(UpgradeFacilityManager);

namespace {
constexpr int LOCKED_LINE = -1;
constexpr int FIRST_SKILL_LINE = static_cast<int>(UnitCategoryUpgrade::SKILLA);
constexpr const char* LEVEL_THAT_UNLOCKS_SKILLS = "Level 4";
/// The names of the lines in a saved game.
constexpr std::array SAVE_KEYS = {"currentKnightCount", "currentArcherCount", "currentMagicianCount",
                                  "currentRogueCount",  "currentSkillACount", "currentSkillBCount",
                                  "currentSkillCCount"};
}  // namespace

/// Finds the buttons of the unit upgrades by their names. For example, "btnWARRIOR_2" is the second upgrade (tier 2) in
/// the line for Warriors.
void UpgradeFacilityManager::OnCreated() {
    BoughtUpgrades::isActivated = &IsUpgradeActivated;  // battles use this function, but do not know this class
    _instance = this;
    boughtCounts.fill(LOCKED_LINE);
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas()) {
        const int line = static_cast<int>(data.Line());
        if (line >= UNIT_LINE_COUNT) continue;  // the other lines are skills, with a single button each
        if (const Object* buttonObject = Scene::Find("btn" + ToText(data.upgradeItem)))
            unitButtons[line][data.Tier() - 1] = buttonObject->Get<LinkedUIButton>();
    }
}

void UpgradeFacilityManager::OnEnabled() {
    for (UpgradeFacilityLevelButton* button : SkillButtons())
        button->OnUpgrade.Add(this, &UpgradeFacilityManager::OnUpgradeSkill);
    if (auto* purse = BaseResourceManager::Instance())
        purse->StarsChangedEventHandler.Add(this, &UpgradeFacilityManager::OnStarsChanged);
}

void UpgradeFacilityManager::OnDisabled() {
    for (UpgradeFacilityLevelButton* button : SkillButtons())
        button->OnUpgrade.Remove(this, &UpgradeFacilityManager::OnUpgradeSkill);
    if (auto* purse = BaseResourceManager::Instance())
        purse->StarsChangedEventHandler.Remove(this, &UpgradeFacilityManager::OnStarsChanged);
}

std::array<UpgradeFacilityLevelButton*, 3> UpgradeFacilityManager::SkillButtons() const {
    return {skillAButton, skillBButton, skillCButton};
}

// ---- loading and saving

/// Loads the upgrades that the player has bought, and calculates how many stars he has left. With `lockUnmetClasses`,
/// locks the upgrades for units that he has not met yet.
void UpgradeFacilityManager::Init(const std::optional<SaveData>& data, bool lockUnmetClasses) {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!slot || !purse) return;
    purse->Stars(slot->AccumulatedStars());  // all stars that he has ever won; `ApplyButtons` subtracts the spent ones
    UpgradeFacilityManager* upgrades = Instance();
    if (!upgrades) return;
    upgrades->LoadData(data);
    upgrades->ApplyButtons(lockUnmetClasses);
    upgrades->OnInit(upgrades->object);  // updates the number of stars on the upgrade screen
}

/// Reads how many upgrades the player has bought in each line. A line is a series of upgrades for the same units, or
/// for the same skill of the Summoner. If the line is still locked, its number is LOCKED_LINE (-1).
void UpgradeFacilityManager::LoadData(const std::optional<SaveData>& data) {
    boughtCounts.fill(0);
    if (data)
        for (int line = 0; line < LINE_COUNT; ++line)
            if (const int* savedCount = data->Find(SAVE_KEYS[line]))
                boughtCounts[line] = std::clamp(*savedCount, LOCKED_LINE, UpgradeFacilityData::UPGRADES_PER_LINE);

    // The game never locks the line for Warriors. A saved game in which this line is locked is damaged, so the player
    // starts again without upgrades. Before he has won his first star, nothing is corrected, because he cannot buy
    // anything yet.
    const bool isDamaged = BoughtCount(UnitCategoryUpgrade::WARRIOR) == LOCKED_LINE;
    if (isDamaged && BaseResourceManager::Instance()->Stars() > 0) boughtCounts.fill(0);

    // The skills are locked until the player has won a certain level. Then a line that was locked has 0 upgrades.
    const bool areSkillsUnlocked = IsActiveSkillUnlocked();
    for (int line = FIRST_SKILL_LINE; line < LINE_COUNT; ++line)
        boughtCounts[line] = areSkillsUnlocked ? std::max(boughtCounts[line], 0) : LOCKED_LINE;
}

UpgradeFacilityManager::SaveData UpgradeFacilityManager::GetSaveData() const {
    SaveData data;
    for (int line = 0; line < LINE_COUNT; ++line) data.Add(SAVE_KEYS[line], boughtCounts[line]);
    return data;
}

/// Shows the loaded upgrades on the buttons, and subtracts their prices from the player's stars.
void UpgradeFacilityManager::ApplyButtons(bool lockUnmetClasses) {
    isRestoring = true;  // a skill's button fires `OnUpgrade` when its level rises, but nothing is bought here
    ResetLinkedUIButtons();
    ActivatedButtons();                // shows the bought upgrades and subtracts their prices
    CheckAndEnableAvailableButtons();  // enables the next upgrades that the player can afford
    if (lockUnmetClasses && !ZemHelper::IsGameUnlockAll()) LockButtons();
    isRestoring = false;
    OnStarsChanged(BaseResourceManager::Instance()->Stars());  // draws all buttons again
}

void UpgradeFacilityManager::ResetLinkedUIButtons() {
    for (const auto& line : unitButtons)
        for (LinkedUIButton* button : line)
            if (button)
                button->SetState(LinkedUIButton::State::Unavailable, /*isRestored=*/false, /*payForRestored=*/false);
}

/// Shows on the buttons which upgrades the player has bought, and subtracts their prices from his stars.
void UpgradeFacilityManager::ActivatedButtons() {
    // Each unit upgrade has a button of its own. With `payForRestored`, the button subtracts the price.
    for (int line = 0; line < UNIT_LINE_COUNT; ++line)
        for (int upgradeIndex = 0; upgradeIndex < boughtCounts[line]; ++upgradeIndex)
            if (unitButtons[line][upgradeIndex])
                unitButtons[line][upgradeIndex]->SetState(LinkedUIButton::State::Activated, /*isRestored=*/true,
                                                          /*payForRestored=*/true);

    // Subtract the price of each level that the player has bought for a skill.
    BaseResourceManager* purse = BaseResourceManager::Instance();
    for (int line = FIRST_SKILL_LINE; line < LINE_COUNT; ++line)
        for (int levelIndex = 0; levelIndex < boughtCounts[line]; ++levelIndex)
            purse->DeductStars(GetUpgradeCost(static_cast<UnitCategoryUpgrade>(line), levelIndex));
    // Each skill has a single button, which shows the level of the skill.
    for (int skill = 0; UpgradeFacilityLevelButton * button : SkillButtons())
        button->CurrentLevel(boughtCounts[FIRST_SKILL_LINE + skill++]);
}

/// Enables the button of the next upgrade in each line for units, if the player has enough stars for it.
void UpgradeFacilityManager::CheckAndEnableAvailableButtons() {
    const int stars = BaseResourceManager::Instance()->Stars();
    for (int line = 0; line < UNIT_LINE_COUNT; ++line) {
        const bool isComplete = boughtCounts[line] == UpgradeFacilityData::UPGRADES_PER_LINE;
        if (boughtCounts[line] == LOCKED_LINE || isComplete) continue;
        LinkedUIButton* nextButton = unitButtons[line][boughtCounts[line]];
        if (nextButton && stars >= nextButton->Cost())
            nextButton->SetState(LinkedUIButton::State::Available, /*isRestored=*/false, /*payForRestored=*/false);
    }
}

/// Draws all buttons again, because the player may now have enough stars for more or fewer upgrades.
void UpgradeFacilityManager::OnStarsChanged(int) {
    if (isRestoring) return;
    for (const auto& line : unitButtons)
        for (LinkedUIButton* button : line)
            if (button) button->Refresh();
    for (UpgradeFacilityLevelButton* skill : SkillButtons()) skill->Refresh();
}

/// Locks the upgrades in the lines of Rogues and Magicians until the player has met such a unit. The other lines for
/// units are never locked.
void UpgradeFacilityManager::LockButtons() {
    const auto lockLine = [this](UnitCategoryUpgrade line, PlayerClassType requiredClass) {
        if (IsClassUnlocked(requiredClass)) return;
        for (LinkedUIButton* button : unitButtons[static_cast<int>(line)])
            if (button) button->SetState(LinkedUIButton::State::Locked, /*isRestored=*/false, /*payForRestored=*/false);
    };
    lockLine(UnitCategoryUpgrade::STEALTH, PlayerClassType::Rogue);
    lockLine(UnitCategoryUpgrade::MAGIC, PlayerClassType::Magician);
}

bool UpgradeFacilityManager::IsActiveSkillUnlocked() {
    if (ZemHelper::IsGameUnlockAll()) return true;
    const SceneProgress* progress = SaveDataController::GetSceneProgress(
        LEVEL_THAT_UNLOCKS_SKILLS, SceneInfoData::Difficulty::Easy, SceneInfoData::Mode::Story);
    return progress && progress->levelIsDone;
}

bool UpgradeFacilityManager::IsClassUnlocked(PlayerClassType classType) {
    return Helper::Contains(SaveDataController::unlockedUnits(), classType);
}

// ---- buying

/// Counts the next upgrade of the line as bought. Returns false if the player has all its upgrades.
bool UpgradeFacilityManager::Upgrade(UnitCategoryUpgrade upgradeType) {
    int& count = BoughtCount(upgradeType);
    if (count >= UpgradeFacilityData::UPGRADES_PER_LINE) return false;
    ++count;
    OnUpgrade(upgradeType);
    return true;
}

void UpgradeFacilityManager::OnUpgradeSkill(UpgradeFacilityLevelButton* button) {
    if (!isRestoring) Upgrade(button->upgradeType);
}

int UpgradeFacilityManager::GetCurrentUpgradeCost(UnitCategoryUpgrade upgradeType) const {
    return GetUpgradeCost(upgradeType, boughtCounts[static_cast<int>(upgradeType)]);
}
int UpgradeFacilityManager::GetUpgradeCost(UnitCategoryUpgrade line, int boughtCount) {
    return UpgradeFacilityData::NextUpgrade(line, boughtCount).cost;
}

const UpgradeFacilityData* UpgradeFacilityManager::GetUpgradeFacilityData(std::string_view buttonName) {
    const std::string name = Text::Upper(buttonName);
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas())
        if (name.find(ToText(data.upgradeItem)) != name.npos) return &data;
    return nullptr;
}

/// Takes all upgrades away and gives the player his stars back. The buttons show this when `Init` is called again.
void UpgradeFacilityManager::ResetUpgradeFacility() {
    int refund = 0;
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas())
        if (data.Tier() <= BoughtCount(data.Line())) refund += data.cost;
    boughtCounts.fill(0);
    // `fill` has unlocked all lines. Lock the Summoner's skills again if the player has not earned them yet.
    if (!IsActiveSkillUnlocked()) std::fill(boughtCounts.begin() + FIRST_SKILL_LINE, boughtCounts.end(), LOCKED_LINE);
    BaseResourceManager::Instance()->AddStars(refund);
}

// ---- for battles

bool UpgradeFacilityManager::IsUpgradeActivated(UpgradeItem upgradeItem) {
    UpgradeFacilityManager* upgrades = Instance();
    const UpgradeFacilityData& data = UpgradeFacilityData::Datas()[static_cast<int>(upgradeItem)];
    return upgrades && upgrades->BoughtCount(data.Line()) >= data.Tier();
}

// ---- for later

int UpgradeFacilityManager::GetUpgradeCost(UpgradeItem upgradeItem) {
    return UpgradeFacilityData::Datas()[static_cast<int>(upgradeItem)].cost;
}

std::string UpgradeFacilityManager::GetIconSpriteName(std::string_view buttonName) {
    const UpgradeFacilityData* data = GetUpgradeFacilityData(buttonName);
    return data ? data->iconSpriteName : "";
}

int UpgradeFacilityManager::GetCurrentUpgradeTypeIndex(UnitCategoryUpgrade upgradeType) const {
    return boughtCounts[static_cast<int>(upgradeType)];
}

/// Returns in how many lines the player has enough stars for the next upgrade. Locked lines count, too. In a complete
/// line, the price of the last upgrade counts.
int UpgradeFacilityManager::GetUpgradesCount() const {
    int affordableCount = 0;
    for (int line = 0; line < LINE_COUNT; ++line)
        if (GetCurrentUpgradeCost(static_cast<UnitCategoryUpgrade>(line)) <= BaseResourceManager::Instance()->Stars())
            ++affordableCount;
    return affordableCount;
}

/// Returns how many unit upgrades the player has bought.
int UpgradeFacilityManager::GetUpgradedFacilitiesCount() const {
    return std::accumulate(boughtCounts.begin(), boughtCounts.begin() + UNIT_LINE_COUNT, 0,
                           [](int sum, int count) { return sum + std::max(count, 0); });
}
