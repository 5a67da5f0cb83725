#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/CharacterDetail.h"
#include "records/ClassAndSkill.h"
#include "records/ComponentType.h"
#include "records/EnemySpawn.h"
#include "records/GameMode.h"
#include "records/LevelUp.h"
#include "records/MapPan.h"
#include "records/MessageList.h"
#include "records/PathPoint.h"
#include "records/StageSpawns.h"
#include "records/Tutorial.h"
#include "records/UpgradeItem.h"

struct GameData;

/// The colour of a stage's bushes.
ENUM(BushesColor, Green, Purple, Amber, Grey)

/// The player's reward for starting the attack of an enemy group early, before its delay is over.
struct SkipDelayBonus {
    NESTED_ENUM(BonusType, Mana, CoolDown, EXP)

    BonusType bonusType = BonusType::Mana;
    /// The reward, in mana or experience points, for starting the group's attack at once. If half of the group's delay
    /// has passed already, the player receives half of the reward.
    int bonusValue = 0;
    DESCRIBE(SkipDelayBonus, (), bonusType, bonusValue)
};

/// The records that describe a stage, which is one battle. The main record is SceneInfo. Each combination of
/// a game mode and a difficulty has a folder with its stages, such as "Levels/Story/Easy".
struct SceneInfoData {
    using Mode = GameMode;
    using Difficulty = GameDifficulty;
    using Tutorial = ::Tutorial;
    static constexpr int ModeCount = 2, DifficultyCount = 3;

    struct UnitUpgradeSetting {
        std::string name, description, remarks;
        UnitCategoryUpgrade category = UnitCategoryUpgrade::WARRIOR;
        UpgradeItem item = UpgradeItem::WARRIOR_1;
        std::vector<LevelUp::UpgradeSetting> upgrades;
        DESCRIBE(UnitUpgradeSetting, (), name, description, remarks, category, item, upgrades)
    };

    /// An object of the stage. Before the battle begins, the object is copied from the template `TemplatePath()`.
    struct GameAsset {
        std::string name, path;
        vec3 position{0}, rotation{0}, scale{0};
        DESCRIBE(GameAsset, (), name, path, position, rotation, scale)

        GameAsset() = default;
        GameAsset(std::string path, std::string name) : name(std::move(name)), path(std::move(path)) {}
        std::string TemplatePath() const { return "Prefabs/" + path + name; }
    };
    struct MusicSwitch {
        std::string music, trigger;
        bool isTriggered = false;
        DESCRIBE(MusicSwitch, (), music, trigger, isTriggered)
    };
    /// Keeps the camera's view inside a rectangle until the trigger `unlockTrigger`, a named event of the stage, fires.
    /// If the rectangle is empty, the player cannot drag the camera until then.
    struct LockMap {
        bool isLock = false;
        std::string unlockTrigger;
        Rect lockLimitRect;
        DESCRIBE(LockMap, (), isLock, unlockTrigger, lockLimitRect)
    };
    /// The rules of a stage in the game mode Challenge, which a panel shows to the player. `withoutCategory` is only
    /// shown there, and forbids no units: the list `SceneInfo::allowedUnits` decides which units are allowed.
    struct ChallengePanel {
        Unread<bool> unitCanRevive;
        UnitCategory withoutCategory = UnitCategory::Warrior;
        int maxUpgradeLevel = 0;
        DESCRIBE(ChallengePanel, (), unitCanRevive, withoutCategory, maxUpgradeLevel)
    };
    struct AllowedUnit {
        PlayerClassType classType{};
        bool summonable = false;
        int maxLevel = 0;
        DESCRIBE(AllowedUnit, (), classType, summonable, maxLevel)
    };
    struct PreSummonUnit {
        PlayerClassType classType{};
        int initLevel = 0;
        DESCRIBE(PreSummonUnit, (), classType, initLevel)
    };
    struct StarScoreCondition {
        NESTED_ENUM(Type, Trigger, EnemyDefeated, SummonerHealth, EXP)

        Type type = Type::Trigger;
        std::string triggerName;
        int value = 0;
        int starAmt = 0;
        DESCRIBE(StarScoreCondition, (), type, triggerName, value, starAmt)
    };
    /// A card that the player can win during the battle. With this card, the player can summon units of one class.
    struct CardUnlock {
        /// How the player gets the card. Direct: when the trigger `triggerName`, a named event of the stage, fires.
        /// Item: by picking up an item that an enemy drops. AnimItem: by picking up an item that a scripted event
        /// drops.
        NESTED_ENUM(SpawnType, Direct, Item, AnimItem)

        bool unlocked = false;
        PlayerClassType classType{};
        SpawnType spawnType = SpawnType::Direct;
        std::string triggerName;
        DESCRIBE(CardUnlock, (), unlocked, classType, spawnType, triggerName)
    };
    struct DynamicTrigger {
        NESTED_ENUM(Type, UnitDeath)

        std::string name;
        Type type = Type::UnitDeath;
        float value = 0;
        DESCRIBE(DynamicTrigger, (), name, type, value)
    };
    /// The settings of an endless stage. The time between two waves of enemies is `intervalMax` seconds at first, and
    /// becomes shorter in steps until `intervalMin`. Then a new cycle begins with `intervalMax`.
    struct EndlessMode {
        struct Wave {
            Unread<bool> editorExpanded;
            std::vector<std::string> spawns;  // enemy groups that can appear from this wave on
            DESCRIBE(Wave, (), editorExpanded, spawns)
        };

        bool isEndless = false;
        float intervalMin = 0, intervalMax = 0, intervalDecay = 0;
        int intervalDecayCond = 0;
        std::vector<Wave> waves;
        DESCRIBE(EndlessMode, (), isEndless, intervalMin, intervalMax, intervalDecay, intervalDecayCond, waves)
    };

    /// A stage: its path, enemies, allowed units and rules.
    struct SceneInfo {
        struct TerrainSize {
            float width = 0, height = 0;  // size of the ground in pixels; 4 pixels are one world unit
            DESCRIBE(TerrainSize, (), width, height)
        };

        Unread<bool> disable;
        std::string sceneName;  // for example "Level 1"; the player sees `sceneNameForDisplay`
        std::string sceneNameForDisplay;
        Unread<std::string> mapName;
        std::string description;
        std::string musicName;
        std::vector<MusicSwitch> musicSwitch;
        int summonerInitialHealth = 0;
        int summonerInitialMana = 0;
        bool hasComic = false;
        std::string comicId;
        LockMap lockMap;
        ChallengePanel challengePanel;
        BushesColor mainBushesColor = BushesColor::Green;
        Unread<std::vector<std::string>> terrainAssetAddOn;
        std::vector<PathPoint> pathPoints;
        std::vector<EnemySpawn> enemySpawns;
        std::vector<SceneAssetSpawn> sceneAssetSpawns;
        std::vector<NPCSpawn> npcSpawns;
        std::vector<ObstacleSpawn> obstacleSpawns;
        std::vector<SwitchSpawn> switchSpawns;
        std::vector<MapPan> mapPans;
        int summonerMaxLevelUpgrade = 0;
        std::vector<AllowedUnit> allowedUnits;
        int summonCardsAmt = 0;  // number of cards in the deck when the battle begins; 0 means five
        std::vector<PlayerClassType> sealedUnits;
        /// The classes of the units that already stand beside the Summoner when the battle begins.
        std::vector<PlayerClassType> preSummonFollowers;
        Unread<std::vector<PreSummonUnit>> preSummonUnits;
        Unread<std::vector<MessageList>> messageLists;
        std::vector<ComponentType> allowableMainSkills;
        /// The possible rewards for starting the attack of an enemy group early. `EnemySpawn::skipDelayBonusTier` is
        /// the index of the group's reward in this list.
        std::vector<SkipDelayBonus> skipDelayBonuses;
        std::vector<StarScoreCondition> starScoreConditions;
        std::vector<CardUnlock> cardUnlocks;
        int maxExpPoints = 0;
        std::vector<Tutorial> tutorials;
        Unread<std::vector<DynamicTrigger>> dynamicTriggers;
        TerrainSize terrainSize;
        std::vector<GameAsset> gameAssets;
        std::optional<EndlessMode> endlessMode;
        DESCRIBE(SceneInfo, (), disable, sceneName, sceneNameForDisplay, mapName, description, musicName, musicSwitch,
                 summonerInitialHealth, summonerInitialMana, hasComic, comicId, lockMap, challengePanel,
                 mainBushesColor, terrainAssetAddOn, pathPoints, enemySpawns, sceneAssetSpawns, npcSpawns,
                 obstacleSpawns, switchSpawns, mapPans, summonerMaxLevelUpgrade, allowedUnits, summonCardsAmt,
                 sealedUnits, preSummonFollowers, preSummonUnits, messageLists, allowableMainSkills, skipDelayBonuses,
                 starScoreConditions, cardUnlocks, maxExpPoints, tutorials, dynamicTriggers, terrainSize, gameAssets,
                 endlessMode)

        /// Returns whether `allowedUnits` contains the class. Despite its name, does not check whether the class is
        /// marked as `summonable`.
        bool UnitIsAllowedToSummon(PlayerClassType classType) const { return GetAllowedUnit(classType) != nullptr; }
        /// Returns the index of the class in `allowedUnits`, or -1 if the class is not allowed.
        int AllowedUnitIndex(PlayerClassType classType) const;
        /// Returns the entry for the class in `allowedUnits`, or null if the class is not allowed.
        const AllowedUnit* GetAllowedUnit(PlayerClassType classType) const;
        /// Returns the classes that the player can summon in this stage. If `gameData` is not null, the result does not
        /// contain classes from the tavern, even if the player has hired them.
        std::vector<PlayerClassType> GetSummonables(const GameData* gameData) const;
        /// Returns how many cards a deck can have in this stage, including those that are won during the battle.
        int MaxSummonableAmt() const;
        bool HasAsset(std::string_view name) const;
        bool isEndless() const { return endlessMode && endlessMode->isEndless; }
    };

    std::vector<UnitUpgradeSetting> unitUpgrades;
    std::vector<SceneInfo> sceneInfos;
    DESCRIBE(SceneInfoData, (), unitUpgrades, sceneInfos)

    /// Loads a file of the folder "Data". Returns null if there is no such file.
    static std::unique_ptr<SceneInfoData> Load(std::string_view fileName = "SceneInfoData");
};
