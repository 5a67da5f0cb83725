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

/// What counts of a level that has been played.
struct NakedSceneProgress {
    std::string sceneName;     // "Level 3"
    int stars = 0;             // up to 3; a won challenge has 1
    bool isCompleted = false;  // won in this mode and difficulty
    bool levelIsDone = false;  // won in any difficulty of this mode
    DESCRIBE(NakedSceneProgress, (), sceneName, stars, isCompleted, levelIsDone)
};

/// How far the player has come with a level, in one mode and difficulty. Its texts come from the list of levels.
struct SceneProgress : NakedSceneProgress {
    bool isUnlocked = false;  // true to its name in the Easy lists alone
    std::string sceneNameForDisplay;
    std::string description;
    bool isEndless = false;
    DESCRIBE(SceneProgress, (NakedSceneProgress), isUnlocked, sceneNameForDisplay, description, isEndless)
};

/// A saved game: everything that a player has reached. Its members are the elements of the file "GameSlot1.xml", in
/// this order; players bring files of older versions, so none of them may be renamed or moved. A missing list is not
/// the same as an empty one.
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
    // Whoever changes one of these, changes it here and in the lists that the game works with.
    using Quests = std::vector<std::shared_ptr<UnlockedQuest>>;
    using Recruits = std::vector<std::shared_ptr<GameData::UnitRecruit>>;

    std::optional<std::string> name;  // "GameSlot1"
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
    int scores = 0, scores_normal = 0, scores_hard = 0;  // the best of the endless stage
    bool hasAskedForRating = false;
    float CurrentGameStartTime = 0;  // seconds, on the clock of the run that wrote it
    float AccumulatedGameTime = 0;
    DESCRIBE(SaveSlot, (), name, sceneProgresses, sceneProgresses_medium, sceneProgresses_hard, sceneProgresses_ch,
             sceneProgresses_medium_ch, sceneProgresses_hard_ch, upgradeFacilityInfo, achievements, unlockedQuests,
             unlockedRecruits, unlockedUnits, lastDifficulty, userHasRated, usedStaticTriggers, achProgress, scores,
             scores_normal, scores_hard, hasAskedForRating, CurrentGameStartTime, AccumulatedGameTime)

    /// The list of a mode and difficulty.
    Progresses& ProgressesOf(SceneInfoData::Difficulty difficulty, SceneInfoData::Mode mode);
    const Progresses& ProgressesOf(SceneInfoData::Difficulty difficulty, SceneInfoData::Mode mode) const;
    /// None if the list is missing or has no such level.
    static SceneProgress* GetSceneProgress(Progresses& progresses, const std::string& sceneName);
    static const SceneProgress* GetSceneProgress(const Progresses& progresses, const std::string& sceneName);
    /// Of the won levels, each counted up to an amount.
    static int GetProgressStars(const Progresses& sceneProgresses, int maxAmount);
    /// The endless stage's best score.
    int& ScoresOf(SceneInfoData::Difficulty difficulty);

    // ---- totals, counted by the rules of the game data
    /// The best of the three difficulties for each level, and one star for each won challenge.
    int AccumulatedStars() const;
    /// All that claimed quests have paid, spent or not.
    int AccumulatedCoins() const;
    /// What is left of it, when all who were hired for coins have been paid.
    int Coins() const;
    /// How many levels of the story give stars.
    int TotalActiveLevels() const;
    int UnlockedUnitCount() const;

    /// None if the class is not open yet, or cannot be hired.
    GameData::UnitRecruit* GetRecruit(PlayerClassType classType) const;
    /// Hired, or free for all.
    bool UnitIsAvailable(PlayerClassType unit) const;
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<SaveSlot>();
