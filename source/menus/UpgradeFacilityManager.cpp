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
constexpr int LOCKED = -1;
constexpr int FIRST_SKILL = static_cast<int>(UnitCategoryUpgrade::SKILLA);
constexpr const char* OPENS_SKILLS = "Level 4";
/// The names of the lines in a saved game.
constexpr std::array KEYS = {"currentKnightCount", "currentArcherCount", "currentMagicianCount", "currentRogueCount",
                             "currentSkillACount", "currentSkillBCount", "currentSkillCCount"};
}  // namespace

void UpgradeFacilityManager::OnCreated() {
    BoughtUpgrades::isActivated = &IsUpgradeActivated;
    _instance = this;
    counts.fill(LOCKED);
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas())
        if (static_cast<int>(data.Line()) < UNIT_LINES)
            if (const Object* node = Scene::Find("btn" + ToText(data.upgradeItem)))
                nodes[static_cast<int>(data.Line())][data.Tier() - 1] = node->Get<LinkedUIButton>();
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

void UpgradeFacilityManager::Init(const std::optional<SaveData>& data, bool tryLockButton) {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    BaseResourceManager* purse = BaseResourceManager::Instance();
    if (!slot || !purse) return;
    purse->Stars(slot->AccumulatedStars());
    UpgradeFacilityManager* upgrades = Instance();
    if (!upgrades) return;
    upgrades->LoadData(data);
    upgrades->ApplyButtons(tryLockButton);
    upgrades->OnInit(upgrades->object);
}

void UpgradeFacilityManager::LoadData(const std::optional<SaveData>& data) {
    counts.fill(0);
    if (data)
        for (int line = 0; line < LINES; ++line)
            if (const int* count = data->Find(KEYS[line]))
                counts[line] = std::clamp(*count, LOCKED, UpgradeFacilityData::TIERS);
    if (Count(UnitCategoryUpgrade::WARRIOR) == LOCKED && BaseResourceManager::Instance()->Stars() > 0) counts.fill(0);

    const bool hasSkills = IsActiveSkillUnlocked();
    for (int line = FIRST_SKILL; line < LINES; ++line) counts[line] = hasSkills ? std::max(counts[line], 0) : LOCKED;
}

UpgradeFacilityManager::SaveData UpgradeFacilityManager::GetSaveData() const {
    SaveData data;
    for (int line = 0; line < LINES; ++line) data.Add(KEYS[line], counts[line]);
    return data;
}

void UpgradeFacilityManager::ApplyButtons(bool tryLockButton) {
    // The buttons fire `OnUpgrade` for each level that they gain, but nothing is bought here.
    isRestoring = true;
    ResetLinkedUIButtons();
    ActivatedButtons();
    CheckAndEnableAvailableButtons();
    if (tryLockButton && !ZemHelper::IsGameUnlockAll()) LockButtons();
    isRestoring = false;
    OnStarsChanged(BaseResourceManager::Instance()->Stars());
}

void UpgradeFacilityManager::ResetLinkedUIButtons() {
    for (const auto& line : nodes)
        for (LinkedUIButton* node : line)
            if (node) node->SetState(LinkedUIButton::State::Unavailable, false, false);
}

void UpgradeFacilityManager::ActivatedButtons() {
    for (int line = 0; line < UNIT_LINES; ++line)
        for (int tier = 0; tier < counts[line]; ++tier)
            if (nodes[line][tier]) nodes[line][tier]->SetState(LinkedUIButton::State::Activated, true, true);

    BaseResourceManager* purse = BaseResourceManager::Instance();
    for (int line = FIRST_SKILL; line < LINES; ++line)
        for (int tier = 0; tier < counts[line]; ++tier)
            purse->DeductStars(GetUpgradeCost(static_cast<UnitCategoryUpgrade>(line), tier));
    for (int skill = 0; UpgradeFacilityLevelButton * button : SkillButtons())
        button->CurrentLevel(counts[FIRST_SKILL + skill++]);
}

void UpgradeFacilityManager::CheckAndEnableAvailableButtons() {
    const int stars = BaseResourceManager::Instance()->Stars();
    for (int line = 0; line < UNIT_LINES; ++line) {
        if (counts[line] == LOCKED || counts[line] == UpgradeFacilityData::TIERS) continue;
        LinkedUIButton* next = nodes[line][counts[line]];
        if (next && stars >= next->Cost()) next->SetState(LinkedUIButton::State::Available, false, false);
    }
}

void UpgradeFacilityManager::OnStarsChanged(int) {
    if (isRestoring) return;
    for (const auto& line : nodes)
        for (LinkedUIButton* node : line)
            if (node) node->Refresh();
    for (UpgradeFacilityLevelButton* skill : SkillButtons()) skill->Refresh();
}

void UpgradeFacilityManager::LockButtons() {
    const auto lock = [this](UnitCategoryUpgrade line, PlayerClassType opensWith) {
        if (IsClassUnlocked(opensWith)) return;
        for (LinkedUIButton* node : nodes[static_cast<int>(line)])
            if (node) node->SetState(LinkedUIButton::State::Locked, false, false);
    };
    lock(UnitCategoryUpgrade::STEALTH, PlayerClassType::Rogue);
    lock(UnitCategoryUpgrade::MAGIC, PlayerClassType::Magician);
}

bool UpgradeFacilityManager::IsActiveSkillUnlocked() {
    if (ZemHelper::IsGameUnlockAll()) return true;
    const SceneProgress* forest =
        SaveDataController::GetSceneProgress(OPENS_SKILLS, SceneInfoData::Difficulty::Easy, SceneInfoData::Mode::Story);
    return forest && forest->levelIsDone;
}

bool UpgradeFacilityManager::IsClassUnlocked(PlayerClassType classType) {
    return Helper::Contains(SaveDataController::unlockedUnits(), classType);
}

// ---- buying

bool UpgradeFacilityManager::Upgrade(UnitCategoryUpgrade upgradeType) {
    int& count = Count(upgradeType);
    if (count >= UpgradeFacilityData::TIERS) return false;
    ++count;
    OnUpgrade(upgradeType);
    return true;
}

void UpgradeFacilityManager::OnUpgradeSkill(UpgradeFacilityLevelButton* button) {
    if (!isRestoring) Upgrade(button->upgradeType);
}

int UpgradeFacilityManager::GetCurrentUpgradeCost(UnitCategoryUpgrade upgradeType) const {
    return GetUpgradeCost(upgradeType, counts[static_cast<int>(upgradeType)]);
}
int UpgradeFacilityManager::GetUpgradeCost(UnitCategoryUpgrade uType, int index) {
    return UpgradeFacilityData::Next(uType, index).cost;
}

const UpgradeFacilityData* UpgradeFacilityManager::GetUpgradeFacilityData(std::string_view skillName) {
    const std::string name = Text::Upper(skillName);
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas())
        if (name.find(ToText(data.upgradeItem)) != name.npos) return &data;
    return nullptr;
}

void UpgradeFacilityManager::ResetUpgradeFacility() {
    int refund = 0;
    for (const UpgradeFacilityData& data : UpgradeFacilityData::Datas())
        if (data.Tier() <= Count(data.Line())) refund += data.cost;
    counts.fill(0);
    if (!IsActiveSkillUnlocked()) std::fill(counts.begin() + FIRST_SKILL, counts.end(), LOCKED);
    BaseResourceManager::Instance()->AddStars(refund);
}

// ---- for battles

bool UpgradeFacilityManager::IsUpgradeActivated(UpgradeItem upgradeItem) {
    UpgradeFacilityManager* upgrades = Instance();
    const UpgradeFacilityData& data = UpgradeFacilityData::Datas()[static_cast<int>(upgradeItem)];
    return upgrades && upgrades->Count(data.Line()) >= data.Tier();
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
    return counts[static_cast<int>(upgradeType)];
}

int UpgradeFacilityManager::GetUpgradesCount() const {
    int payable = 0;
    for (int line = 0; line < LINES; ++line)
        if (GetCurrentUpgradeCost(static_cast<UnitCategoryUpgrade>(line)) <= BaseResourceManager::Instance()->Stars())
            ++payable;
    return payable;
}

int UpgradeFacilityManager::GetUpgradedFacilitiesCount() const {
    return std::accumulate(counts.begin(), counts.begin() + UNIT_LINES, 0,
                           [](int sum, int count) { return sum + std::max(count, 0); });
}
