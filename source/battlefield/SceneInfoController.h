#pragma once

#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoData.h"

/// The data of the current stage: its path, enemies, allowed units and rules. Some of the data changes during a battle.
/// `ActiveSceneInfo` returns the stage without these changes.
///
/// If there is no battle, the functions return the data of an empty stage.
class SceneInfoController : public Behaviour {
public:
    using SceneInfoRecord = SceneInfoData::SceneInfo;
    using Classes = std::vector<PlayerClassType>;
    template <class Record>
    using Records = std::vector<std::shared_ptr<Record>>;

    inline static Ref<SceneInfoController> sceneInfo;
    static SceneInfoController* SceneInfo() { return sceneInfo; }

    // ---- the stage
    /// Returns the data of the stage as it is stored, without what has changed in this battle.
    static const SceneInfoRecord& ActiveSceneInfo();
    /// Whether the stage has been found and loaded.
    static bool IsLoaded();
    static std::string CurrentSceneName() { return ActiveSceneInfo().sceneName; }
    static std::string CurrentMusicName() { return ActiveSceneInfo().musicName; }
    /// Returns the id of the comic that introduces the stage, or an empty text if there is none.
    static std::string ComicID();
    static int MaxExpPoints() { return ActiveSceneInfo().maxExpPoints; }
    static std::pair<int, int> GetSummonerHealthAndMana();
    static SceneInfoRecord::TerrainSize GetTerrainSize() { return ActiveSceneInfo().terrainSize; }
    static const std::vector<SkipDelayBonus>& GetSkipDelayBonuses() { return ActiveSceneInfo().skipDelayBonuses; }
    static const SceneInfoData::EndlessMode& endlessMode();
    static bool isEndless() { return ActiveSceneInfo().isEndless(); }

    // ---- the deck
    static int SummonCardsAmt() { return ActiveSceneInfo().summonCardsAmt; }
    static int GetMaxUpgradeLevel(PlayerClassType classType);
    static const std::vector<ComponentType>& GetAllowableSkills() { return ActiveSceneInfo().allowableMainSkills; }
    /// Returns the units that the stage allows and that the player has unlocked. Units whose cards can be won during
    /// this battle are not in the list.
    static const std::vector<SceneInfoData::AllowedUnit>& AllowedUnits();
    static bool IsAllowed(PlayerClassType classType);
    static bool HasMoreThanFiveUnits() { return AllowedUnits().size() > 5; }
    static const Classes& PreSummonFollowers() { return ActiveSceneInfo().preSummonFollowers; }
    static int PreSummonCount(PlayerClassType classType);
    static bool UnitIsSealed(PlayerClassType classType);

    // ---- cards to win in the battle
    static const std::vector<SceneInfoData::CardUnlock>& CardUnlocks();
    /// Returns true if the player can win the summon card of this unit class during the battle, or has already won it
    /// there.
    static bool CanManuallyUnlocked(PlayerClassType classType);
    /// Returns false while the player still has to win the summon card of this unit class during the battle. Returns
    /// true for all classes without such a card, even if the player does not have these units.
    static bool ClassUnlocked(PlayerClassType classType);
    /// Unlocks the next locked summon card of this type, and returns the card. Returns null if there is none. The type
    /// says how the player gets the card: `Item`, for example, means that an enemy drops it.
    static SceneInfoData::CardUnlock* GetCardUnlock(SceneInfoData::CardUnlock::SpawnType spawnType);
    /// Unlocks the next locked summon card that belongs to this trigger (a named event of the stage), and returns the
    /// card. Returns null if there is none.
    static SceneInfoData::CardUnlock* GetCardUnlock(const std::string& trigger);

    // ---- enemies and objects
    static const Records<EnemySpawn>& EnemySpawns();
    /// Returns the data of the first enemy group with this name that is not disabled, or null.
    static std::shared_ptr<EnemySpawn> GetEnemySpawn(const std::string& name);
    static Records<EnemySpawn> GetEnemySpawns(const std::string& name, EnemySpecialRole role);
    static Records<EnemySpawn> GetEnemySpawns(EnemyClassType enemyClass);
    /// Returns the data of the enemy groups with this `spawnMode`, which says how a group appears and behaves. Leaves
    /// out groups that only appear when other enemies call for help. With `onlySpawnedOnStart`, returns only groups
    /// that appear when the battle begins.
    static Records<EnemySpawn> GetEnemySpawns(EnemySpawnMode spawnMode, bool onlySpawnedOnStart = false);
    /// Returns the data of the enemy groups with this `spawnMode` (such as `Ambush`) that may appear when the events
    /// named in `triggers` have happened.
    static Records<EnemySpawn> GetEnemySpawns(EnemySpawnMode spawnMode, const std::set<std::string>& triggers);
    /// Returns the records of the NPCs that have not been spawned yet.
    static const Records<NPCSpawn>& NPCSpawns();
    static void NPCSpawns(Records<NPCSpawn> spawns);
    /// Returns the data of the NPCs that appear when this trigger (a named event of the stage) fires. Each NPC is
    /// returned only once in a battle.
    static Records<NPCSpawn> GetNPCSpawns(const std::string& trigger);
    static const std::vector<ObstacleSpawn>& ObstacleSpawns() { return ActiveSceneInfo().obstacleSpawns; }
    static const std::vector<SwitchSpawn>& SwitchSpawns() { return ActiveSceneInfo().switchSpawns; }
    static const SceneAssetSpawn* GetSceneAssetSpawn(const std::string& name);
    static void SpawnSceneAssets();

    // ---- path
    static const Records<PathPoint>& GetPathPoints();
    static std::shared_ptr<PathPoint> GetPathPointByName(const std::string& name);
    static bool HasPathPointTrigger(const std::string& name) { return GetPathPointByName(name) != nullptr; }
    static std::shared_ptr<PathPoint> GetNearestPathPoint(vec3 position);
    static std::shared_ptr<PathPoint> StartPoint();
    static std::shared_ptr<PathPoint> EndPoint();

    // ---- changes by triggers
    /// Returns the conditions under which the player gets stars. When a condition has been met, its number of stars
    /// (`starAmt`) becomes 0.
    static std::vector<SceneInfoData::StarScoreCondition>& GetStarScoreConditions();
    static const SceneInfoData::LockMap& LockMap();
    /// Called when a trigger (a named event of the stage) fires. If the stage restricts the camera until this trigger,
    /// the restriction ends.
    static void CheckMapLock(const std::string& trigger);
    /// Called when a trigger (a named event of the stage) fires. Plays the music that belongs to this trigger, if there
    /// is any.
    static void SwitchMusic(const std::string& trigger);

    // ---- assets to load
    static const std::vector<SceneInfoData::GameAsset>& GetGameAssets();
    static void AddGameAssets(SceneInfoData::GameAsset asset);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// Returns a member of the SceneInfoController of the current stage, or an empty value if there is no battle.
    template <class Member>
    static Member& OfCurrentStage(Member SceneInfoController::*member) {
        if (sceneInfo) return (*sceneInfo).*member;
        static Member emptyValue;
        return emptyValue = Member();
    }
    /// Unlocks the first locked summon card whose `member` has the value `wantedValue`, and returns the card. Returns
    /// null if there is none. `member` is a pointer to a member, such as `&CardUnlock::triggerName`.
    template <class Member, class Value>
    static SceneInfoData::CardUnlock* UnlockNextCard(Member member, const Value& wantedValue);
    /// Fills the list that AllowedUnits returns.
    void FilterAllowedUnits();
    /// Removes the enemies from groups whose data only says how another group behaves later in the battle. Otherwise,
    /// these enemies would appear in addition.
    void FilterEnemySpawns();

    bool isLoaded = false;
    SceneInfoRecord _activeSceneInfo;
    Records<PathPoint> pathPoints;
    std::shared_ptr<PathPoint> _startPoint, _endPoint;
    Records<EnemySpawn> enemySpawns;
    Records<NPCSpawn> npcSpawns, usedNPCSpawns;
    std::vector<SceneInfoData::AllowedUnit> allowedUnits;
    std::vector<SceneInfoData::CardUnlock> cardUnlocks;
    std::vector<SceneInfoData::StarScoreCondition> starScoreConditions;
    std::vector<SceneInfoData::GameAsset> gameAssets;
    SceneInfoData::LockMap _lockMap;

    DESCRIBE(SceneInfoController, (), isLoaded, _activeSceneInfo, cardUnlocks, starScoreConditions)
};
