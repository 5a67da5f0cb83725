#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/AchievementModel.h"
#include "records/CharacterDetail.h"
#include "records/ClassAndSkill.h"
#include "records/GameMode.h"
#include "records/Tutorial.h"

/// The stats that the book of units or the book of enemies shows for a class at one of its levels.
struct BasicStats {
    std::string unlockAtLevel;  // winning this stage unlocks the entry in the book
    int health = 0;
    ValueRange attackValueRange;
    float defense = 0, magDefense = 0;
    float attackSpeed = 0;
    bool unlocked = false;
    DESCRIBE(BasicStats, (), unlockAtLevel, health, attackValueRange, defense, magDefense, attackSpeed, unlocked)
};

struct UnitCollection {
    PlayerClassType classType{};
    AttackType attackType = AttackType::Melee;
    CombatType combatType = CombatType::Physical;
    std::string name;
    std::string tier;
    std::string description;
    std::shared_ptr<CharacterDetail> detail;
    bool hidden = false;  // if true, the class is not in the book of units
    std::vector<BasicStats> upgradeStats;
    DESCRIBE(UnitCollection, (), classType, attackType, combatType, name, tier, description, detail, hidden,
             upgradeStats)
};

struct EnemyCollection {
    EnemyClassType classType{};
    AttackType attackType = AttackType::Melee;
    CombatType combatType = CombatType::Physical;
    std::string name;
    std::string description;
    std::string tips;
    std::shared_ptr<CharacterDetail> detail;
    bool hidden = false;
    BasicStats stats;
    /// More levels with this enemy. Winning any of them also unlocks the entry in the book of enemies.
    std::vector<std::string> alsoMetIn;
    DESCRIBE(EnemyCollection, (), classType, attackType, combatType, name, description, tips, detail, hidden, stats,
             alsoMetIn)
};

/// A quest. The player receives coins for completing it.
struct Quest {
    NESTED_ENUM(Type, OneStar, TwoStars, ThreeStars, BossFight, ChallengeStar)

    std::string unlockByLevel;
    bool unlocked = false, completed = false, claimed = false;
    std::string title;
    std::string id;
    Type type = Type::OneStar;
    int starsReq = 0;
    int reward = 0;  // coins
    std::string targetLevel;
    GameDifficulty levelDiff = GameDifficulty::Easy;  // minimum difficulty at which the player must win the level
    GameMode levelMode = GameMode::Story;
    DESCRIBE(Quest, (), unlockByLevel, unlocked, completed, claimed, title, id, type, starsReq, reward, targetLevel,
             levelDiff, levelMode)
};

/// The data of the whole game: units, enemies, settings, achievements and quests.
struct GameData {
    using BasicStats = ::BasicStats;
    using UnitCollection = ::UnitCollection;
    using EnemyCollection = ::EnemyCollection;
    using Quest = ::Quest;

    /// A hint on the loading screen and in the book of tips.
    struct Tip {
        std::string content;
        bool allowAll = false;
        std::vector<std::string> allowedLevels;
        DESCRIBE(Tip, (), content, allowAll, allowedLevels)
    };

    /// Unit classes of similar strength. Their cards form one row on the screen where the player chooses units before a
    /// battle.
    struct Tier {
        std::vector<PlayerClassType> units;
        DESCRIBE(Tier, (), units)
    };

    struct Collection {
        std::vector<UnitCollection> units;
        std::vector<Tier> tiers;
        std::vector<EnemyCollection> enemies;
        std::vector<Tip> tips;
        DESCRIBE(Collection, (), units, tiers, enemies, tips)
    };

    /// Starts a step of a tutorial when a certain event of the stage happens. `type` is the name of the step, such as
    /// "PointAtEther", and `trigger` the name of the event.
    struct TriggerBasedTut {
        std::string type;
        std::string trigger;
        DESCRIBE(TriggerBasedTut, (), type, trigger)
    };

    struct GameSettings {
        /// Unlocks `level` when the player wins `unlockBy`. The level that follows `unlockBy` needs no entry, because
        /// this win unlocks it anyway.
        struct UnlockLevel {
            std::string level;
            std::string unlockBy;
            DESCRIBE(UnlockLevel, (), level, unlockBy)
        };

        Unread<std::string> menuMusic, victoryMusic, defeatMusic;
        bool useLevelUnlock = false;  // if false, all levels are unlocked from the start
        std::string unlockLevelFrom;
        std::vector<bool> completeLevels;
        std::optional<std::vector<UnlockLevel>> unlockLevels;
        bool lockRecruits = false;
        std::vector<std::string> ratingRequestLevels;
        // Tutorial 0 runs in "Level 0", tutorial 1 in "Level 1", and so on. If its `ForTesting` flag is set, it also
        // runs in all other levels.
        bool enableTut0 = false;
        std::vector<TriggerBasedTut> triggerTuts0;
        bool enableTut0ForTesting = false;
        bool enableTut1 = false;
        std::vector<TriggerBasedTut> triggerTuts1;
        bool enableTut1ForTesting = false;
        bool enableTut2 = false;
        bool enableTut4 = false;
        std::vector<Tutorial> onceTutorials;
        std::vector<std::string> gameOverTips;
        DESCRIBE(GameSettings, (), menuMusic, victoryMusic, defeatMusic, useLevelUnlock, unlockLevelFrom,
                 completeLevels, unlockLevels, lockRecruits, ratingRequestLevels, enableTut0, triggerTuts0,
                 enableTut0ForTesting, enableTut1, triggerTuts1, enableTut1ForTesting, enableTut2, enableTut4,
                 onceTutorials, gameOverTips)

        /// Sets the defaults: levels are unlocked one after the other, and all tutorials are enabled.
        void Init();
        /// Makes "Level 12" unlock the three levels that follow it, so that the player can choose between them.
        void SetupUnlockLevels();
        bool LockRecruitsInGame() const { return useLevelUnlock || lockRecruits; }
    };

    struct Achievement {
        struct Condition {
            NESTED_ENUM(Type, Star_Total, Star_Scores, Level, Mode, Diff, SkillUse_Trap, SkillUse_Regen,
                        SkillUse_StarFall, Unit_Count, Unit_Category, Only_Category)

            Type type = Type::Star_Total;
            float value = 0;
            int valueInt = 0, valueIntSub = 0;
            std::string valueStr;
            DESCRIBE(Condition, (), type, value, valueInt, valueIntSub, valueStr)
        };

        std::vector<Condition> conditions;
        AchievementModel model;
        DESCRIBE(Achievement, (), conditions, model)

        /// Returns null if the achievement has no condition of this type.
        const Condition* GetConditionByType(Condition::Type type) const;
    };

    /// A unit that can be hired in the tavern. Each saved game has its own copy of this record.
    struct UnitRecruit {
        std::string unlockedBy;
        bool unlocked = false;
        Color textColorTint{0, 0, 0, 0};
        PlayerClassType classType{};
        int price = 0;
        bool owned = false;
        DESCRIBE(UnitRecruit, (), unlockedBy, unlocked, textColorTint, classType, price, owned)
    };

    Collection collection;
    std::optional<GameSettings> gameSettings;
    std::vector<Achievement> achievements;
    std::vector<Quest> quests;
    std::vector<UnitRecruit> unitRecruits;
    DESCRIBE(GameData, (), collection, gameSettings, achievements, quests, unitRecruits)

    static std::unique_ptr<GameData> Load();
    /// Replaces the settings with the defaults.
    void InitGameSettings();
    /// Returns the price and the conditions for hiring a unit of this class, or null if it cannot be hired.
    const UnitRecruit* GetRecruit(PlayerClassType classType) const;
};

template <>
inline constexpr const char* XML_NAME<GameData::Achievement::Condition::Type> = "AchievementConditionType";
template <>
inline constexpr const char* XML_NAME<GameData::Quest::Type> = "QuestType";

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<GameData>();
