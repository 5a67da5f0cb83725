/*
 * Answers questions about one saved game from its own lists, and brings in the game data from
 * `MainController` where rewards, hiring rules or the first level matter. Totals are calculated
 * anew at each call and never stored, so they follow changes to the lists at once. A list without
 * a value counts as empty. `Coins` builds on `AccumulatedCoins`, and `UnlockedUnitCount` asks
 * `UnitIsAvailable`, which in turn relies on `GetRecruit`.
 */
#include "persistence/SaveSlot.h"

#include <algorithm>

#include "core/MainController.h"
#include "persistence/Progress.h"
#include "records/Helper.Lists.h"

template const Type& TypeOf<SaveSlot>();

namespace {
/// Returns the name of the game's first level, or an empty text if there are no settings.
std::string FirstLevelName() {
    const GameData* data = MainController::GameData();
    return data && data->gameSettings ? data->gameSettings->unlockLevelFrom : "";
}
}  // namespace

const SaveSlot::Progresses& SaveSlot::ProgressesOf(SceneInfoData::Difficulty difficulty,
                                                   SceneInfoData::Mode mode) const {
    // The enum values are the indexes, so the rows must keep the order of `Mode` and the columns
    // that of `Difficulty`. For example, row 1 and column 2 give `sceneProgresses_hard_ch`.
    static constexpr Progresses SaveSlot::*LISTS[][SceneInfoData::DifficultyCount] = {
        {&SaveSlot::sceneProgresses, &SaveSlot::sceneProgresses_medium, &SaveSlot::sceneProgresses_hard},
        {&SaveSlot::sceneProgresses_ch, &SaveSlot::sceneProgresses_medium_ch, &SaveSlot::sceneProgresses_hard_ch}};
    return this->*LISTS[static_cast<int>(mode)][static_cast<int>(difficulty)];
}

SaveSlot::Progresses& SaveSlot::ProgressesOf(SceneInfoData::Difficulty difficulty, SceneInfoData::Mode mode) {
    // Removing const is allowed here because this overload is only called on a slot that can be
    // changed.
    return const_cast<Progresses&>(std::as_const(*this).ProgressesOf(difficulty, mode));
}

const SceneProgress* SaveSlot::GetSceneProgress(const Progresses& progresses, const std::string& sceneName) {
    return progresses ? Helper::FindByMember(*progresses, &SceneProgress::sceneName, sceneName) : nullptr;
}
SceneProgress* SaveSlot::GetSceneProgress(Progresses& progresses, const std::string& sceneName) {
    return const_cast<SceneProgress*>(GetSceneProgress(std::as_const(progresses), sceneName));
}

int SaveSlot::GetProgressStars(const Progresses& sceneProgresses, int maxAmount) {
    int stars = 0;
    // Stars of a level that is not won are ignored. With a `maxAmount` of 1, a won level with 3
    // stars adds 1.
    if (sceneProgresses)
        for (const SceneProgress& progress : *sceneProgresses)
            if (progress.isCompleted) stars += std::clamp(progress.stars, 0, maxAmount);
    return stars;
}

int& SaveSlot::BestEndlessScore(SceneInfoData::Difficulty difficulty) {
    static constexpr int SaveSlot::*SCORES[] = {&SaveSlot::scores, &SaveSlot::scores_normal, &SaveSlot::scores_hard};
    return this->*SCORES[static_cast<int>(difficulty)];
}

int SaveSlot::AccumulatedStars() const { return Progress::AccumulatedStars(*this, FirstLevelName()); }
/// Active levels are those that give stars: all levels of the story except the endless ones.
int SaveSlot::TotalActiveLevels() const { return Progress::TotalActiveLevels(*this, FirstLevelName()); }

/// Adds up the rewards of all claimed quests, including coins that the player has spent.
int SaveSlot::AccumulatedCoins() const {
    int coins = 0;
    // `value_or` copies only the list of pointers; the quests themselves are shared.
    for (const auto& quest : unlockedQuests.value_or(Quests()))
        if (quest->completed && quest->claimed)
            if (const GameData::Quest* gameQuest = MainController::GetQuest(quest->id)) coins += gameQuest->reward;
    return coins;
}

/// Returns the coins that are left after paying for all hired units.
int SaveSlot::Coins() const {
    const GameData* data = MainController::GameData();
    int coins = AccumulatedCoins();
    for (const auto& recruit : unlockedRecruits.value_or(Recruits())) {
        const GameData::UnitRecruit* gameRecruit = data ? data->GetRecruit(recruit->classType) : nullptr;
        const bool costsCoins = gameRecruit && !Progress::IsOwnedFromStart(*gameRecruit);
        // The price comes from the saved record, while the game data only decides whether the unit
        // costs anything. With 500 coins received and one hired unit at 200, 300 are left.
        if (recruit->owned && costsCoins) coins -= recruit->price;
    }
    // If the prices add up to more than the rewards, the result is 0 and not a debt.
    return std::clamp(coins, 0, Progress::MAX_COINS);
}

int SaveSlot::UnlockedUnitCount() const {
    if (!unlockedUnits) return 0;
    return static_cast<int>(std::count_if(unlockedUnits->begin(), unlockedUnits->end(),
                                          [&](PlayerClassType unit) { return UnitIsAvailable(unit); }));
}

GameData::UnitRecruit* SaveSlot::GetRecruit(PlayerClassType classType) const {
    return unlockedRecruits ? Progress::GetUnitRecruit(*unlockedRecruits, classType).get() : nullptr;
}

bool SaveSlot::UnitIsAvailable(PlayerClassType unit) const {
    // A saved record decides alone. Without one, a unit that the game data offers for hire is
    // still locked, and any other unit needs no hiring. Without game data, such a unit counts as
    // available.
    if (const GameData::UnitRecruit* recruit = GetRecruit(unit)) return recruit->owned;
    const GameData* data = MainController::GameData();
    return !data || !data->GetRecruit(unit);
}
