#include "persistence/Progress.h"

#include <algorithm>

#include "records/Helper.Lists.h"
#include "records/PlayerClassType.h"

namespace {
/// Returns the level's index in the list, or -1 if there is no such list or level.
int IndexOfLevel(const SaveSlot::Progresses& progresses, const std::string& sceneName) {
    const SceneProgress* level = SaveSlot::GetSceneProgress(progresses, sceneName);
    return level ? static_cast<int>(level - progresses->data()) : -1;
}

bool IsWonAtAnyDifficulty(const SceneProgress& level) { return level.isCompleted || level.levelIsDone; }
}  // namespace

namespace Progress {

// ---- levels

bool IsSpecialLevel(std::string_view levelName) {
    return std::find(std::begin(SPECIAL_LEVELS), std::end(SPECIAL_LEVELS), levelName) != std::end(SPECIAL_LEVELS);
}

std::vector<SceneData> GenerateNewSceneDatas(const std::vector<SceneInfoData::SceneInfo>& sceneInfos) {
    std::vector<SceneData> levels;
    for (const SceneInfoData::SceneInfo& stage : sceneInfos)
        levels.push_back({stage.sceneName, stage.sceneNameForDisplay, stage.description, stage.isEndless()});
    return levels;
}

/// Creates an unplayed entry for each level. Returns no list if there are no levels.
SaveSlot::Progresses GenerateNewSceneProgresses(const std::vector<SceneData>& levels) {
    if (levels.empty()) return {};
    std::vector<SceneProgress> progresses;
    for (const SceneData& level : levels) {
        SceneProgress& progress = progresses.emplace_back();
        progress.sceneName = level.name;
        progress.sceneNameForDisplay = level.nameForDisplay;
        progress.description = level.description;
        progress.isEndless = level.isEndless;
    }
    return progresses;
}

/// Replaces a saved list of levels by the game's present levels, and keeps the player's results.
void CheckSceneProgresses(SaveSlot::Progresses& savedList, const std::vector<SceneData>& levels) {
    if (levels.empty()) return;
    SaveSlot::Progresses newList = GenerateNewSceneProgresses(levels);
    if (savedList) {
        for (SceneProgress& newEntry : *newList) {
            // If the saved list has several entries for a level, the last one counts.
            const auto savedEntry =
                std::find_if(savedList->rbegin(), savedList->rend(),
                             [&](const SceneProgress& candidate) { return candidate.sceneName == newEntry.sceneName; });
            if (savedEntry == savedList->rend()) continue;

            // Copy the stars and wins, which are in the base class, and whether the level is unlocked. The texts are
            // not copied, because the game may have new ones.
            static_cast<NakedSceneProgress&>(newEntry) = *savedEntry;
            newEntry.isUnlocked = savedEntry->isUnlocked;
        }
    }
    savedList = std::move(newList);
}

/// Adds up the player's stars in all levels from `firstLevel` on. A level gives up to three stars in Story mode, and
/// one more in Challenge mode. If the player has won a level at several difficulties, only the best result counts.
int AccumulatedStars(const SaveSlot& slot, const std::string& firstLevel) {
    int total = 0;
    for (Mode mode : MODES) {
        const SaveSlot::Progresses& easyLevels = slot.ProgressesOf(Difficulty::Easy, mode);
        if (!easyLevels) continue;
        // If the list lacks `firstLevel`, all levels count.
        const std::size_t firstIndex = std::max(0, IndexOfLevel(easyLevels, firstLevel));
        for (std::size_t i = firstIndex; i < easyLevels->size(); ++i) {
            const SceneProgress& easyResult = (*easyLevels)[i];
            int bestStars = easyResult.stars;
            for (Difficulty difficulty : {Difficulty::Medium, Difficulty::Hard}) {
                const SceneProgress* result =
                    SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), easyResult.sceneName);
                const bool isBetter = result && result->stars > bestStars;
                // In Challenge mode, a better result counts as one star, whatever number is in the saved game.
                if (isBetter) bestStars = mode == Mode::Story ? result->stars : CHALLENGE_STARS;
            }
            total += bestStars;
        }
    }
    return total;
}

/// Counts the levels that give stars: all from `firstLevel` on, except the endless ones at the end of the list.
int TotalActiveLevels(const SaveSlot& slot, const std::string& firstLevel) {
    const int firstIndex = IndexOfLevel(slot.sceneProgresses, firstLevel);
    if (firstIndex < 0) return 0;
    const std::vector<SceneProgress>& levels = *slot.sceneProgresses;
    const auto endlessCount =
        std::count_if(levels.begin(), levels.end(), [](const auto& level) { return level.isEndless; });
    return static_cast<int>(levels.size()) - firstIndex - static_cast<int>(endlessCount);
}

/// Returns the player's best stars in the level that ends the story, plus one star if he has won its challenge.
int LastRegularLevelScore(const SaveSlot& slot) {
    int stars = 0, challengeStars = 0;
    for (Difficulty difficulty : DIFFICULTIES) {
        const auto findWonLevel = [&](Mode mode) {
            const auto* level = SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), LAST_REGULAR_LEVEL);
            return level && level->isCompleted ? level : nullptr;
        };
        if (const SceneProgress* level = findWonLevel(Mode::Story)) stars = std::max(stars, level->stars);
        if (findWonLevel(Mode::Challenge)) challengeStars = 1;
    }
    return stars + challengeStars;
}

/// Unlocks what winning the level opens: its challenge, the next level, and the levels that `unlockLevels` lists for
/// this win. Only the slot's lists for Easy store which levels are unlocked.
void CheckLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings, const std::string& levelName) {
    if (SceneProgress* challenge = SaveSlot::GetSceneProgress(slot.sceneProgresses_ch, levelName))
        challenge->isUnlocked = true;
    const int wonIndex = IndexOfLevel(slot.sceneProgresses, levelName);
    if (wonIndex >= 0 && wonIndex + 1 < static_cast<int>(slot.sceneProgresses->size()))
        (*slot.sceneProgresses)[wonIndex + 1].isUnlocked = true;
    if (!settings.unlockLevels) return;
    for (const auto& [level, unlockBy] : *settings.unlockLevels) {
        if (unlockBy != levelName) continue;
        if (SceneProgress* unlockedLevel = SaveSlot::GetSceneProgress(slot.sceneProgresses, level))
            unlockedLevel->isUnlocked = true;
    }
}

/// Unlocks the first level, and everything that the levels won so far open.
void InitLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings) {
    const int firstIndex = IndexOfLevel(slot.sceneProgresses, settings.unlockLevelFrom);
    if (!settings.useLevelUnlock || firstIndex < 0) return;  // without `useLevelUnlock`, all levels can be played
    std::vector<SceneProgress>& storyLevels = *slot.sceneProgresses;
    storyLevels[firstIndex].isUnlocked = true;

    bool areEarlierLevelsWon = true;  // only counts levels from `firstIndex` on
    for (int i = 0; i < static_cast<int>(storyLevels.size()); ++i) {
        // The settings can mark levels as won. A mark has no effect after a level that the player still has to win.
        const bool isMarkedAsWon = i < static_cast<int>(settings.completeLevels.size()) && settings.completeLevels[i];
        if (isMarkedAsWon && areEarlierLevelsWon) storyLevels[i].isUnlocked = storyLevels[i].isCompleted = true;

        if (i < firstIndex) continue;  // levels before the first one open nothing here, and need not be won
        if (IsWonAtAnyDifficulty(storyLevels[i]))
            CheckLevelUnlock(slot, settings, storyLevels[i].sceneName);
        else
            areEarlierLevelsWon = false;
    }
}

// ---- quests

std::shared_ptr<SaveSlot::UnlockedQuest> GetUnlockedQuest(const SaveSlot::Quests& unlockedQuests,
                                                          const std::string& id) {
    const auto* quest = Helper::FindByMember(unlockedQuests, &SaveSlot::UnlockedQuest::id, id);
    return quest ? *quest : nullptr;
}

/// Adds the quests that winning this level unlocks, and those that need no win. New quests come first in the list.
void CheckUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                         const std::string& levelName) {
    SaveSlot::Quests newQuests;
    for (const GameData::Quest& gameQuest : gameQuests) {
        const bool isUnlocked = gameQuest.unlocked || gameQuest.unlockByLevel == levelName;
        if (!isUnlocked || GetUnlockedQuest(unlockedQuests, gameQuest.id)) continue;
        newQuests.push_back(std::make_shared<SaveSlot::UnlockedQuest>());
        newQuests.back()->id = gameQuest.id;
    }
    unlockedQuests.insert(unlockedQuests.begin(), newQuests.begin(), newQuests.end());
}

/// Called when the player has won a level. Marks the quests as completed whose goal was to win this level, if the
/// difficulty and the stars are high enough.
void CheckCompletedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                          const std::string& levelName, Difficulty difficulty, Mode mode, int stars) {
    for (const GameData::Quest& gameQuest : gameQuests) {
        if (gameQuest.targetLevel != levelName || gameQuest.levelMode != mode) continue;
        if (difficulty < gameQuest.levelDiff || stars < gameQuest.starsReq) continue;
        if (const auto unlockedQuest = GetUnlockedQuest(unlockedQuests, gameQuest.id)) unlockedQuest->completed = true;
    }
}

/// Returns the quests that the player of a saved game has unlocked. The game may have got new quests since it was
/// saved, so this function checks again what the won levels unlock.
SaveSlot::Quests InitUnlockedQuests(const SaveSlot& slot, const std::vector<GameData::Quest>& gameQuests) {
    SaveSlot::Quests unlockedQuests = slot.unlockedQuests.value_or(SaveSlot::Quests());
    // Each quest has an id. An id can only be missing if the file of the saved game is damaged.
    std::erase_if(unlockedQuests, [](const auto& quest) { return quest->id.empty(); });

    // Add the quests that the won levels unlock, unless the list already contains them.
    if (slot.sceneProgresses)
        for (const SceneProgress& level : *slot.sceneProgresses)
            if (IsWonAtAnyDifficulty(level)) CheckUnlockedQuests(unlockedQuests, gameQuests, level.sceneName);

    CompleteQuestsFromProgress(unlockedQuests, gameQuests, slot);  // the player may have reached their goals already
    SortUnlockedQuests(unlockedQuests, gameQuests);
    return unlockedQuests;
}

/// Marks unlocked quests as completed if earlier wins have reached their goals, or if the game data says so.
void CompleteQuestsFromProgress(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                                const SaveSlot& slot) {
    for (const GameData::Quest& gameQuest : gameQuests) {
        const auto unlockedQuest = GetUnlockedQuest(unlockedQuests, gameQuest.id);
        if (!unlockedQuest) continue;
        const bool isGoalReached = std::ranges::any_of(DIFFICULTIES, [&](Difficulty difficulty) {
            if (difficulty < gameQuest.levelDiff) return false;  // too easy
            const SceneProgress* targetLevel =
                SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, gameQuest.levelMode), gameQuest.targetLevel);
            return targetLevel && targetLevel->isCompleted && targetLevel->stars >= gameQuest.starsReq;
        });
        if (gameQuest.completed || isGoalReached) unlockedQuest->completed = true;
    }
}

/// Puts the quests first that the player should notice. Within each group, the latest quest of the game comes first.
/// Drops quests that the game no longer has.
void SortUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests) {
    SaveSlot::Quests sorted;
    for (auto gameQuest = gameQuests.rbegin(); gameQuest != gameQuests.rend(); ++gameQuest)
        if (auto unlockedQuest = GetUnlockedQuest(unlockedQuests, gameQuest->id))
            sorted.push_back(std::move(unlockedQuest));
    enum SortingGroup { WithRewardToClaim, New, Open, Claimed };
    const auto sortingGroup = [](const std::shared_ptr<SaveSlot::UnlockedQuest>& quest) {
        if (quest->completed) return quest->claimed ? Claimed : WithRewardToClaim;
        return quest->isSeen ? Open : New;
    };
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](const auto& a, const auto& b) { return sortingGroup(a) < sortingGroup(b); });
    unlockedQuests = std::move(sorted);
}

// ---- recruits

bool IsOwnedFromStart(const GameData::UnitRecruit& recruit) { return recruit.price <= 0; }

std::shared_ptr<GameData::UnitRecruit> GetUnitRecruit(const SaveSlot::Recruits& unlockedRecruits,
                                                      PlayerClassType classType) {
    const auto* recruit = Helper::FindByMember(unlockedRecruits, &GameData::UnitRecruit::classType, classType);
    return recruit ? *recruit : nullptr;
}

/// Adds the recruits that winning this level unlocks, and those that are always unlocked.
void CheckUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const std::vector<GameData::UnitRecruit>& gameRecruits,
                           const std::string& levelName) {
    for (const GameData::UnitRecruit& gameRecruit : gameRecruits)
        if ((gameRecruit.unlocked || gameRecruit.unlockedBy == levelName) &&
            !GetUnitRecruit(unlockedRecruits, gameRecruit.classType))
            unlockedRecruits.push_back(std::make_shared<GameData::UnitRecruit>(gameRecruit));
}

/// Updates the recruits (the units that can be hired) of a loaded slot, because the game may have changed since the
/// slot was saved.
void InitUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const SaveSlot& slot,
                          const std::vector<GameData::UnitRecruit>& gameRecruits) {
    for (Difficulty difficulty : DIFFICULTIES)
        for (Mode mode : MODES)
            if (const SaveSlot::Progresses& levels = slot.ProgressesOf(difficulty, mode))
                for (const SceneProgress& level : *levels)
                    if (level.isCompleted) CheckUnlockedRecruits(unlockedRecruits, gameRecruits, level.sceneName);

    for (const GameData::UnitRecruit& gameRecruit : gameRecruits) {
        auto unlockedRecruit = GetUnitRecruit(unlockedRecruits, gameRecruit.classType);
        if (!unlockedRecruit && IsOwnedFromStart(gameRecruit))
            unlockedRecruit = unlockedRecruits.emplace_back(std::make_shared<GameData::UnitRecruit>(gameRecruit));
        if (!unlockedRecruit) continue;
        unlockedRecruit->textColorTint = gameRecruit.textColorTint;
        // The player's coins are calculated from the prices that he has paid, so these prices must not change.
        const bool hasPaid = unlockedRecruit->owned && unlockedRecruit->price > 0;
        if (!hasPaid) unlockedRecruit->price = gameRecruit.price;
        if (IsOwnedFromStart(gameRecruit)) unlockedRecruit->owned = true;
    }
}

}  // namespace Progress
