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

/// Returns how many won levels in the saved game meet the achievement's conditions. Counts only story levels, unless a
/// condition names another mode, and only wins on Easy, unless a condition names another difficulty.
int CountMatchingLevels(const GameData::Achievement& achievement) {
    const Condition* mode = achievement.GetConditionByType(Condition::Type::Mode);
    const Condition* difficulty = achievement.GetConditionByType(Condition::Type::Diff);
    const Condition* stars = achievement.GetConditionByType(Condition::Type::Star_Scores);

    // The saved game does not tell whether other conditions were met.
    const std::size_t foundCount = (mode ? 1 : 0) + (difficulty ? 1 : 0) + (stars ? 1 : 0);
    const bool hasOtherConditions = foundCount != achievement.conditions.size();
    if (hasOtherConditions) return 0;

    return SaveDataController::TotalCompletedLevels(
        mode ? static_cast<SceneInfoData::Mode>(mode->valueInt) : SceneInfoData::Mode::Story,
        difficulty ? static_cast<SceneInfoData::Difficulty>(difficulty->valueInt) : SceneInfoData::Difficulty::Easy,
        stars ? stars->valueInt : 0);
}

/// Returns the number of stars in the saved game if they are enough for the achievement, and 0 otherwise.
int StarsIfEnough(const GameData::Achievement& achievement) {
    const Condition* requiredStars = achievement.GetConditionByType(Condition::Type::Star_Total);
    const int stars = SaveDataController::ActiveSaveSlot()->AccumulatedStars();
    return requiredStars && stars >= requiredStars->valueInt ? stars : 0;
}

/// Returns the achievement's progress as the saved game shows it: the number of won levels, or of stars.
int ProgressInSlot(const GameData::Achievement& achievement, AchievementType type) {
    static constexpr std::pair<AchievementType, int (*)(const GameData::Achievement&)> COUNTERS[] = {
        {AchievementType::Accumulative, &CountMatchingLevels}, {AchievementType::One_time, &StarsIfEnough}};
    for (const auto& [counterType, countInSlot] : COUNTERS)
        if (counterType == type) return countInSlot(achievement);
    return 0;  // `Init` does not change the counts of achievements of the other types
}

// ---- counting

/// The achievements that SaveDataController::CheckHardcodedAchievements counts.
const std::vector<std::string> COUNTED_BY_SAVE_DATA = {"ach_006", "ach_007", "ach_008"};

/// Counts an amount for an achievement. The achievement's type decides whether the amounts are added up.
void CountProgress(const GameData::Achievement& achievement, int amount) {
    AchievementManager::Instance()->AddAchievementCount(achievement.model.achievementName, static_cast<float>(amount));
}

/// Whether the level that has just been won meets the condition. `stars` are the stars that the level has now.
bool IsMet(const Condition& condition, int stars) {
    switch (condition.type) {
        case Condition::Type::Star_Scores:
            return stars >= condition.valueInt;
        case Condition::Type::Level:
            return condition.valueStr == SceneInfoController::CurrentSceneName();
        case Condition::Type::Mode:
            return condition.valueInt == static_cast<int>(MainController::Mode());
        case Condition::Type::Diff:
            return condition.valueInt == static_cast<int>(MainController::Difficulty());
        case Condition::Type::Unit_Count:  // at least `valueInt` summoned units are alive
            return static_cast<int>(PlayerController::enabledFollowers.Count()) >= condition.valueInt;
        case Condition::Type::Unit_Category:  // at least `valueIntSub` units of the category `valueInt`
            return PlayerController::EnabledFollowerCount(static_cast<UnitCategory>(condition.valueInt)) >=
                   condition.valueIntSub;
        case Condition::Type::Only_Category:  // the player has summoned units of this category, and no others
            return SummonerController::SummonedCategory() == std::vector{static_cast<UnitCategory>(condition.valueInt)};
        default:  // the other types do not depend on a won level
            return false;
    }
}
}  // namespace

/// Sorts the achievements by their conditions, so that each event finds those that it counts for.
void AchievementHandler::OnCreated() {
    handler = this;
    const GameData* data = MainController::GameData();
    if (!data) return;
    for (const Achievement& achievement : data->achievements) {
        if (achievement.conditions.size() == 1)
            WithSingleCondition(achievement.conditions.front().type).push_back(&achievement);
        if (achievement.conditions.size() > 1) achievement_multiple.push_back(&achievement);
    }
}

/// Adds or removes the listeners for all events that count for achievements.
void AchievementHandler::Listen(bool shouldListen) {
    using Me = AchievementHandler;
    Helper::Listen(GameController::onSubmitStarScores, shouldListen, this, &Me::OnSubmitStarScores);
    Helper::Listen(HealController::onGhostHealed, shouldListen, this, &Me::OnRegen);
    Helper::Listen(StarfallController::onStarfallLanded, shouldListen, this, &Me::OnStarfall);
    Helper::Listen(TrapController::onTrapExploded, shouldListen, this, &Me::OnTrap);
    Helper::Listen(UiUnitCollectionController::onUnlockedUnit, shouldListen, this, &Me::OnUnlockedUnit);
    if (SaveDataController* saves = SaveDataController::Instance()) {
        Helper::Listen(saves->onLevelComplete, shouldListen, this, &Me::OnLevelComplete);
        Helper::Listen(saves->onLevelCompleteAgain, shouldListen, this, &Me::OnLevelCompleteAgain);
    }
}

// ---- events

void AchievementHandler::AddToCounts(Condition::Type type, int amount) {
    for (const Achievement* achievement : WithSingleCondition(type)) CountProgress(*achievement, amount);
}
/// Called once for each ghost (fallen unit) that the Summoner's healing skill, Regen, has healed.
void AchievementHandler::OnRegen(int ghostCount) { AddToCounts(Condition::Type::SkillUse_Regen, ghostCount); }
/// Called with the number of enemies that a falling star has hit.
void AchievementHandler::OnStarfall(int count) { AddToCounts(Condition::Type::SkillUse_StarFall, count); }
/// Called with the number of unit classes that the player can use.
void AchievementHandler::OnUnlockedUnit(int unlockedCount) { AddToCounts(Condition::Type::Unit_Count, unlockedCount); }

SaveSlot::AchievementProgress* AchievementHandler::AchProgress() {
    SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    return slot && slot->achProgress ? &*slot->achProgress : nullptr;
}

/// Called with the number of enemies that a trap has killed. Some achievements need several kills by a single trap, for
/// example: "Beat 5 enemies with one Trap."
void AchievementHandler::OnTrap(int killsOfThisTrap) {
    for (const Achievement* achievement : WithSingleCondition(Condition::Type::SkillUse_Trap)) {
        // Store the number for the achievement screen, unless the player already has the achievement.
        const AchievementModel* model =
            AchievementManager::Instance()->GetAchievementModel(achievement->model.achievementName);
        const bool isNotAchievedYet = model && !model->isAchieved;
        if (AchProgress() && isNotAchievedYet) AchProgress()->trapKillCount = killsOfThisTrap;

        // If the number is high enough, the player gets the achievement.
        CountProgress(*achievement, killsOfThisTrap);
    }
}

void AchievementHandler::OnSubmitStarScores() {
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    const int stars = slot ? slot->AccumulatedStars() : 0;
    for (const Achievement* achievement : WithSingleCondition(Condition::Type::Star_Total))
        if (achievement->conditions.front().valueInt <= stars) CountProgress(*achievement, stars);
}

// ---- a won level

void AchievementHandler::OnLevelComplete(int stars) { CountWonLevel(stars, /*isFirstWin=*/true); }
void AchievementHandler::OnLevelCompleteAgain(int stars) { CountWonLevel(stars, /*isFirstWin=*/false); }

/// Counts a won level for the achievements whose conditions are met. It matters whether the player has won the level
/// before in the same mode:
///
/// If he has won it before at the same difficulty (`isFirstWin` is false), this win only counts for achievements that
/// need a single win, such as "Win with three stars and nobody but Warriors."
///
/// If he has won it before at any difficulty, this win does not count for achievements such as "Win 8 levels in
/// Challenge Mode." They count each level only once.
void AchievementHandler::CountWonLevel(int stars, bool isFirstWin) {
    const bool wasWonAtThisDifficulty = !isFirstWin;
    const auto isMet = [&](const Condition& condition) { return IsMet(condition, stars); };
    const auto countIfMet = [&](const Achievements& achievements) {
        for (const Achievement* achievement : achievements) {
            const bool needsSingleWin = achievement->model.type == AchievementType::One_time;
            if (wasWonAtThisDifficulty && !needsSingleWin) continue;
            // A few achievements are counted when the map opens, and not here.
            if (Helper::Contains(COUNTED_BY_SAVE_DATA, achievement->model.achievementName)) continue;
            if (std::ranges::all_of(achievement->conditions, isMet)) CountProgress(*achievement, 1);
        }
    };

    // Achievements with a single condition: a certain level, mode or difficulty.
    countIfMet(WithSingleCondition(Condition::Type::Level));
    const SceneProgress* progress = SaveDataController::GetSceneProgress(
        SceneInfoController::CurrentSceneName(), MainController::Difficulty(), MainController::Mode());
    const bool wasWonAtAnyDifficulty = progress && progress->levelIsDone;  // the present win is not included yet
    if (progress && !wasWonAtAnyDifficulty) countIfMet(WithSingleCondition(Condition::Type::Mode));
    countIfMet(WithSingleCondition(Condition::Type::Diff));

    // Achievements with several conditions.
    countIfMet(achievement_multiple);
}

// ---- counts that follow from the saved game

/// Compares the achievements with the saved game. Some achievements count won levels or stars. If the saved game
/// contains more of them, the achievement's count is raised to that number, but not above its goal.
void AchievementHandler::Init() {
    if (!handler || !SaveDataController::ActiveSaveSlot()) return;
    AchievementManager* manager = AchievementManager::Instance();
    for (const auto& card : AchievementPanel::Cards()) {
        const AchievementModel* model = manager->GetAchievementModel(card->id);
        if (!model || model->achievementCount >= model->achievementGoalCount) continue;  // achieved already

        const GameData::Achievement* achievement = AchievementManager::GetGameDataAchievement(card->id);
        if (!achievement || achievement->conditions.empty()) continue;

        const auto countInSlot = static_cast<float>(ProgressInSlot(*achievement, model->type));
        const float currentCount = model->achievementCount;
        if (countInSlot > currentCount)
            manager->AddAchievementCount(card->id, std::min(countInSlot, model->achievementGoalCount) - currentCount);
    }
}
