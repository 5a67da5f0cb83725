#include "menus/AchievementHandler.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "menus/AchievementCard.h"
#include "menus/AchievementPanel.h"
#include "menus/UiUnitCollectionController.h"
#include "persistence/SaveDataController.h"
#include "services/AchievementManager.h"
#include "units/HealController.h"
#include "units/StarfallController.h"
#include "units/SummonerController.h"
#include "units/TrapController.h"

DESCRIBED_BEHAVIOUR(AchievementHandler);

namespace {
using Condition = GameData::Achievement::Condition;

/// Returns how many levels of the slot fulfil the record's conditions. Returns 0 if a condition cannot be checked with
/// the slot alone.
int WonLevels(const GameData::Achievement& record) {
    const Condition* mode = record.GetConditionByType(Condition::Type::Mode);
    const Condition* difficulty = record.GetConditionByType(Condition::Type::Diff);
    const Condition* stars = record.GetConditionByType(Condition::Type::Star_Scores);
    const std::size_t known = (mode ? 1 : 0) + (difficulty ? 1 : 0) + (stars ? 1 : 0);
    if (known != record.conditions.size()) return 0;
    return SaveDataController::TotalCompletedLevels(
        mode ? static_cast<SceneInfoData::Mode>(mode->valueInt) : SceneInfoData::Mode::Story,
        difficulty ? static_cast<SceneInfoData::Difficulty>(difficulty->valueInt) : SceneInfoData::Difficulty::Easy,
        stars ? stars->valueInt : 0);
}

/// Returns the stars of the slot if they are enough for the achievement, and 0 otherwise.
int EnoughStars(const GameData::Achievement& record) {
    const Condition* total = record.GetConditionByType(Condition::Type::Star_Total);
    const int stars = SaveDataController::ActiveSaveSlot()->AccumulatedStars();
    return total && stars >= total->valueInt ? stars : 0;
}

/// Returns what can be counted from the slot. All other types start counting in the next battle.
int AmountInSlot(const GameData::Achievement& record, AchievementType type) {
    static constexpr std::pair<AchievementType, int (*)(const GameData::Achievement&)> KNOWN[] = {
        {AchievementType::Accumulative, &WonLevels}, {AchievementType::One_time, &EnoughStars}};
    for (const auto& [known, amount] : KNOWN)
        if (known == type) return amount(record);
    return 0;
}

// ---- counting

/// SaveDataController::CheckHardcodedAchievements counts these.
const std::vector<std::string> FROM_THE_SLOT = {"ach_006", "ach_007", "ach_008"};

void Count(const GameData::Achievement& record, int amount) {
    AchievementManager::Instance()->AddAchievementCount(record.model.achievementName, static_cast<float>(amount));
}

/// Whether the condition is true for the level that has just been won.
bool Holds(const Condition& condition, int stars) {
    switch (condition.type) {
        case Condition::Type::Star_Scores:
            return stars >= condition.valueInt;
        case Condition::Type::Level:
            return condition.valueStr == SceneInfoController::CurrentSceneName();
        case Condition::Type::Mode:
            return condition.valueInt == static_cast<int>(MainController::Mode());
        case Condition::Type::Diff:
            return condition.valueInt == static_cast<int>(MainController::Difficulty());
        case Condition::Type::Unit_Count:
            return static_cast<int>(PlayerController::enabledFollowers.Count()) >= condition.valueInt;
        case Condition::Type::Unit_Category:
            return PlayerController::EnabledFollowerCount(static_cast<UnitCategory>(condition.valueInt)) >=
                   condition.valueIntSub;
        case Condition::Type::Only_Category:
            return SummonerController::SummonedCategory() == std::vector{static_cast<UnitCategory>(condition.valueInt)};
        default:
            return false;
    }
}
}  // namespace

void AchievementHandler::OnCreated() {
    handler = this;
    const GameData* data = MainController::GameData();
    if (!data) return;
    for (const Record& record : data->achievements) {
        if (record.conditions.size() == 1) Single(record.conditions.front().type).push_back(&record);
        if (record.conditions.size() > 1) achievement_multiple.push_back(&record);
    }
}

void AchievementHandler::Listen(bool listens) {
    using Me = AchievementHandler;
    Helper::Listen(GameController::onSubmitStarScores, listens, this, &Me::OnSubmitStarScores);
    Helper::Listen(HealController::onGhostHealed, listens, this, &Me::OnRegen);
    Helper::Listen(StarfallController::onStarfallLanded, listens, this, &Me::OnStarfall);
    Helper::Listen(TrapController::onTrapExploded, listens, this, &Me::OnTrap);
    Helper::Listen(UiUnitCollectionController::onUnlockedUnit, listens, this, &Me::OnUnlockedUnit);
    if (SaveDataController* saves = SaveDataController::Instance()) {
        Helper::Listen(saves->onLevelComplete, listens, this, &Me::OnLevelComplete);
        Helper::Listen(saves->onLevelCompleteAgain, listens, this, &Me::OnLevelCompleteAgain);
    }
}

// ---- events

void AchievementHandler::CountAll(Condition::Type type, int amount) {
    for (const Record* record : Single(type)) Count(*record, amount);
}
void AchievementHandler::OnRegen(int count) { CountAll(Condition::Type::SkillUse_Regen, count); }
void AchievementHandler::OnStarfall(int count) { CountAll(Condition::Type::SkillUse_StarFall, count); }
void AchievementHandler::OnUnlockedUnit(int count) { CountAll(Condition::Type::Unit_Count, count); }

SaveSlot::AchievementProgress* AchievementHandler::AchProgress() {
    SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    return slot && slot->achProgress ? &*slot->achProgress : nullptr;
}

void AchievementHandler::OnTrap(int count) {
    for (const Record* record : Single(Condition::Type::SkillUse_Trap)) {
        const AchievementModel* model =
            AchievementManager::Instance()->GetAchievementModel(record->model.achievementName);
        if (AchProgress() && model && !model->isAchieved) AchProgress()->trapKillCount = count;
        Count(*record, count);
    }
}

void AchievementHandler::OnSubmitStarScores() {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    const int stars = slot ? slot->AccumulatedStars() : 0;
    for (const Record* record : Single(Condition::Type::Star_Total))
        if (record->conditions.front().valueInt <= stars) Count(*record, stars);
}

// ---- a won level

void AchievementHandler::OnLevelComplete(int stars) { CountWin(stars, true); }
void AchievementHandler::OnLevelCompleteAgain(int stars) { CountWin(stars, false); }

void AchievementHandler::CountWin(int stars, bool isFirst) {
    const auto countAll = [&](const Records& records) {
        for (const Record* record : records) {
            const bool counts = isFirst || record->model.type == AchievementType::One_time;
            const bool isCountedElsewhere = Helper::Contains(FROM_THE_SLOT, record->model.achievementName);
            if (counts && !isCountedElsewhere &&
                std::ranges::all_of(record->conditions, [&](const Condition& each) { return Holds(each, stars); }))
                Count(*record, 1);
        }
    };
    countAll(Single(Condition::Type::Level));
    const SceneProgress* level = SaveDataController::GetSceneProgress(
        SceneInfoController::CurrentSceneName(), MainController::Difficulty(), MainController::Mode());
    // Counts once per mode, no matter how many difficulties are won.
    if (level && !level->levelIsDone) countAll(Single(Condition::Type::Mode));
    countAll(Single(Condition::Type::Diff));
    countAll(achievement_multiple);
}

// ---- counts that follow from the slot

void AchievementHandler::Init() {
    if (!handler || !SaveDataController::ActiveSaveSlot()) return;
    AchievementManager* manager = AchievementManager::Instance();
    for (const auto& card : AchievementPanel::Cards()) {
        const AchievementModel* model = manager->GetAchievementModel(card->id);
        if (!model || model->achievementCount >= model->achievementGoalCount) continue;
        const GameData::Achievement* record = AchievementManager::GetGameDataAchievement(card->id);
        if (!record || record->conditions.empty()) continue;

        const auto amount = static_cast<float>(AmountInSlot(*record, model->type));
        const float count = model->achievementCount;
        if (amount > count)
            manager->AddAchievementCount(card->id, std::min(amount, model->achievementGoalCount) - count);
    }
}
