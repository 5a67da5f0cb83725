#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/SerializableDictionary.h"
#include "records/AchievementModel.h"
#include "records/ClassAndSkill.h"
#include "records/GameData.h"
#include "records/SceneInfoData.h"

/// The player's results in a level, in one mode and at one difficulty. `SceneProgress` adds the level's title and
/// description.
struct NakedSceneProgress {
    std::string sceneName;     // for example "Level 3"
    int stars = 0;             // in Story mode up to 3, in Challenge mode up to 1
    bool isCompleted = false;  // won in this mode at this difficulty
    bool levelIsDone = false;  // won in this mode at any difficulty
    DESCRIBE(NakedSceneProgress, (), sceneName, stars, isCompleted, levelIsDone)
};

/// The player's progress in a level, in one mode and difficulty.
struct SceneProgress : NakedSceneProgress {
    /// Whether the level is unlocked. The value in the list for Easy counts for all difficulties.
    bool isUnlocked = false;
    std::string sceneNameForDisplay;
    std::string description;
    bool isEndless = false;
    DESCRIBE(SceneProgress, (NakedSceneProgress), isUnlocked, sceneNameForDisplay, description, isEndless)
};

/// A saved game: everything that a player has reached. Its members are the elements of the file "GameSlot1.xml". Never
/// rename them, since players have files of older versions. An optional member without a value is missing in the file.
struct SaveSlot {
    struct UnlockedQuest {
        std::string id;
        bool isSeen = false, completed = false, claimed = false;
        DESCRIBE(UnlockedQuest, (), id, isSeen, completed, claimed)
    };
    struct AchievementProgress {
        int regenHealCount = 0, trapKillCount = 0;
        DESCRIBE(AchievementProgress, (), regenHealCount, trapKillCount)
    };
    using Progresses = std::optional<std::vector<SceneProgress>>;
    // The working lists of SaveDataController share these entries, so a change to an entry is visible in both.
    using Quests = std::vector<std::shared_ptr<UnlockedQuest>>;
    using Recruits = std::vector<std::shared_ptr<GameData::UnitRecruit>>;

    std::optional<std::string> name;  // the name of the slot, for example "GameSlot1"
    Progresses sceneProgresses, sceneProgresses_medium, sceneProgresses_hard;
    Progresses sceneProgresses_ch, sceneProgresses_medium_ch, sceneProgresses_hard_ch;
    std::optional<SerializableDictionary<std::string, int>> upgradeFacilityInfo;
    std::optional<SerializableDictionary<std::string, AchievementModel>> achievements;
    std::optional<Quests> unlockedQuests;
    std::optional<Recruits> unlockedRecruits;
    std::optional<std::vector<PlayerClassType>> unlockedUnits;
    SceneInfoData::Difficulty lastDifficulty = SceneInfoData::Difficulty::Easy;
    bool userHasRated = false;
    std::optional<std::vector<std::string>> usedStaticTriggers;
    std::optional<AchievementProgress> achProgress;
    /// The best scores on Easy, Medium and Hard in the endless stage, where enemies come until the player loses.
    int scores = 0, scores_normal = 0, scores_hard = 0;
    bool hasAskedForRating = false;
    float CurrentGameStartTime = 0;  // when the game was last loaded or saved, in seconds of `Time::Now()`
    float AccumulatedGameTime = 0;   // seconds for which the slot has been played
    DESCRIBE(SaveSlot, (), name, sceneProgresses, sceneProgresses_medium, sceneProgresses_hard, sceneProgresses_ch,
             sceneProgresses_medium_ch, sceneProgresses_hard_ch, upgradeFacilityInfo, achievements, unlockedQuests,
             unlockedRecruits, unlockedUnits, lastDifficulty, userHasRated, usedStaticTriggers, achProgress, scores,
             scores_normal, scores_hard, hasAskedForRating, CurrentGameStartTime, AccumulatedGameTime)

    /// Returns the player's progress in all levels, in this mode and at this difficulty.
    Progresses& ProgressesOf(SceneInfoData::Difficulty difficulty, SceneInfoData::Mode mode);
    const Progresses& ProgressesOf(SceneInfoData::Difficulty difficulty, SceneInfoData::Mode mode) const;
    /// Returns the player's progress in this level. Returns null if the list is missing or does not contain the level.
    static SceneProgress* GetSceneProgress(Progresses& progresses, const std::string& sceneName);
    static const SceneProgress* GetSceneProgress(const Progresses& progresses, const std::string& sceneName);
    /// Adds up the stars of the won levels. Each level counts with at most `maxAmount` stars.
    static int GetProgressStars(const Progresses& sceneProgresses, int maxAmount);
    /// Returns the best score at this difficulty in the endless stage, where enemies come until the player loses.
    int& BestEndlessScore(SceneInfoData::Difficulty difficulty);

    // ---- totals, calculated with the game data
    /// Adds up the player's stars in all levels. If he has won a level at several difficulties, only the best result
    /// counts. A win in Challenge mode adds one star.
    int AccumulatedStars() const;
    /// Returns how many coins the player has ever received for quests, including coins that he has spent.
    int AccumulatedCoins() const;
    /// Returns the coins that are left after paying for all hired units.
    int Coins() const;
    /// Counts the levels that can give stars. Endless levels, in which enemies come until the player loses, give none.
    int TotalActiveLevels() const;
    int UnlockedUnitCount() const;

    /// Returns the entry for a unit that can be hired. Returns null if the unit is not unlocked yet or needs no hiring.
    GameData::UnitRecruit* GetRecruit(PlayerClassType classType) const;
    /// Whether the player can use the unit, because he has hired it or because it needs no hiring.
    bool UnitIsAvailable(PlayerClassType unit) const;
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<SaveSlot>();
