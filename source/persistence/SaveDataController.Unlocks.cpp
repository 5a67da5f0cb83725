#include <algorithm>

#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "records/Helper.Lists.h"
#include "services/AchievementManager.h"

namespace {
bool AreRecruitsLocked() {
    const GameData* data = MainController::GameData();
    return data && data->gameSettings && data->gameSettings->LockRecruitsInGame();
}
bool CanBeHired(PlayerClassType classType) {
    const GameData* data = MainController::GameData();
    return data && data->GetRecruit(classType);
}
}  // namespace

// ---- quests

SaveSlot::Quests SaveDataController::UnlockedQuests() {
    return Instance() ? _instance->_unlockedQuests : SaveSlot::Quests();
}

int SaveDataController::NotifiableQuestCount() {
    const SaveSlot::Quests quests = UnlockedQuests();
    return static_cast<int>(std::count_if(quests.begin(), quests.end(), [](const auto& quest) {
        return !quest->claimed && (!quest->isSeen || quest->completed) && MainController::GetQuest(quest->id);
    }));
}

const GameData::Quest* SaveDataController::GetGameDataQuest(const std::string& id) {
    return MainController::GetQuest(id);
}

SaveSlot::UnlockedQuest* SaveDataController::GetUnlockedQuest(const std::string& id) {
    return id.empty() ? nullptr : Progress::GetUnlockedQuest(UnlockedQuests(), id).get();
}

void SaveDataController::SeenQuest(const std::string& id) {
    if (SaveSlot::UnlockedQuest* quest = GetUnlockedQuest(id)) quest->isSeen = true;
}

void SaveDataController::ClaimCompletedQuest(const std::string& id) {
    SaveSlot::UnlockedQuest* quest = GetUnlockedQuest(id);
    if (!quest || !quest->completed || quest->claimed) return;
    quest->claimed = true;
    AchievementManager::Instance()->AddAchievementCount("ach_012", 1);
}

void SaveDataController::InitUnlockedQuests() {
    _unlockedQuests.clear();
    const GameData* data = MainController::GameData();
    if (!data) return;
    _unlockedQuests = Progress::InitUnlockedQuests(*_activeSaveSlot, data->quests);
    if (!_unlockedQuests.empty()) _activeSaveSlot->unlockedQuests = _unlockedQuests;
}

// ---- units and recruits

std::vector<PlayerClassType>& SaveDataController::unlockedUnits() { return Ref(Instance())->_unlockedUnits; }

GameData::UnitRecruit* SaveDataController::GetUnlockedUnitRecruit(PlayerClassType classType) {
    return Progress::GetUnitRecruit(staticUnlockedRecruits, classType).get();
}

bool SaveDataController::UnitIsUnlocked(PlayerClassType classType) {
    return !AreRecruitsLocked() || GetUnlockedUnitRecruit(classType) || !CanBeHired(classType);
}

bool SaveDataController::UnitIsSummonable(PlayerClassType classType) {
    if (!AreRecruitsLocked()) return true;
    const GameData::UnitRecruit* recruit = GetUnlockedUnitRecruit(classType);
    return recruit ? recruit->owned : !CanBeHired(classType);
}

void SaveDataController::SetStaticUnlockedRecruitOwned(PlayerClassType classType) {
    if (GameData::UnitRecruit* recruit = GetUnlockedUnitRecruit(classType)) recruit->owned = true;
}

/// Copies the recruits (the units that can be hired) from the slot to the list that the screens use. If the slot has
/// two entries for a class, the list gets only one. The unit counts as hired if either entry says so.
void SaveDataController::CheckUnlockedRecruits() {
    staticUnlockedRecruits.clear();
    for (const auto& recruit : _activeSaveSlot->unlockedRecruits.value_or(SaveSlot::Recruits())) {
        if (!GetUnlockedUnitRecruit(recruit->classType))
            staticUnlockedRecruits.push_back(recruit);
        else if (recruit->owned)
            SetStaticUnlockedRecruitOwned(recruit->classType);
    }
}

/// Updates the recruits of the active slot after it has been loaded. They are the units that can be hired.
void SaveDataController::InitUnlockedRecruits() {
    CheckUnlockedRecruits();  // copies the recruits of the slot to `staticUnlockedRecruits`
    SaveSlot::Recruits& recruits = staticUnlockedRecruits;
    const GameData* data = MainController::GameData();
    if (!data) return;
    Progress::InitUnlockedRecruits(recruits, *_activeSaveSlot, data->unitRecruits);
    // The slot shares these entries, so that hiring a unit in the tavern changes the slot, too.
    if (!recruits.empty()) _activeSaveSlot->unlockedRecruits = recruits;
}

// ---- triggers that work once in a slot

void SaveDataController::UseStaticTrigger(const std::string& trigger) {
    if (!Instance() || Helper::Contains(_instance->usedStaticTrigger, trigger)) return;
    onStaticTrigger(trigger);
}
void SaveDataController::MarkStaticTriggerUsed(const std::string& trigger) {
    if (Instance()) Helper::AddOnce(_instance->usedStaticTrigger, trigger);
}

/// Asks the player to rate the game after winning one of the last levels, unless he was asked before.
bool SaveDataController::PromptRatingUI(const std::string& levelDone) {
    if (!isGameCompleted() || ActiveSaveSlot()->hasAskedForRating || !Progress::IsSpecialLevel(levelDone)) return false;
    UiMenuController::OpenPanel(MenuPanel::Type::Rating_2, /*shouldOpen=*/true, /*fadeDimScreen=*/true,
                                /*moveDimScreen=*/true, /*forceFadeOut=*/true);
    return true;
}

/// Updates three achievements: for the stars of the level that ends the story, for the number of levels won on Hard,
/// and for the number of those with three stars.
void SaveDataController::CheckHardcodedAchievements() {
    const SaveSlot* slot = ActiveSaveSlot();
    if (!slot) return;
    // These achievements keep the highest number that they receive. `AddAchievementCount` does not add up here.
    auto* achievements = AchievementManager::Instance();
    achievements->AddAchievementCount("ach_006", static_cast<float>(Progress::LastRegularLevelScore(*slot)));

    const SaveSlot::Progresses& hardLevels = slot->sceneProgresses_hard;
    const SceneProgress* firstLevel = SaveSlot::GetSceneProgress(hardLevels, "Level 0");
    if (!firstLevel) return;
    // The story begins with "Level 0". This level and all that follow it in the list count.
    const SceneProgress* levelsEnd = hardLevels->data() + hardLevels->size();
    const auto wonCount =
        std::count_if(firstLevel, levelsEnd, [](const SceneProgress& level) { return level.isCompleted; });
    const auto threeStarCount =
        std::count_if(firstLevel, levelsEnd, [](const auto& level) { return level.isCompleted && level.stars >= 3; });
    achievements->AddAchievementCount("ach_007", static_cast<float>(wonCount));
    achievements->AddAchievementCount("ach_008", static_cast<float>(threeStarCount));
}
