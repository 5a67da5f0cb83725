#pragma once

#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoData.h"

/// What the level's author wrote about the stage that is played. Everybody asks here. What a battle changes is a copy
/// of its own; records that others keep are shared.
///
/// Without a battle the stage is an empty one.
class SceneInfoController : public Behaviour {
public:
    using SceneInfoRecord = SceneInfoData::SceneInfo;
    using Classes = std::vector<PlayerClassType>;
    template <class Record>
    using Records = std::vector<std::shared_ptr<Record>>;

    inline static Ref<SceneInfoController> sceneInfo;
    static SceneInfoController* SceneInfo() { return sceneInfo; }

    // ---- the stage
    /// As it is stored.
    static const SceneInfoRecord& ActiveSceneInfo();
    /// Whether there is such a stage at all.
    static bool IsLoaded();
    static std::string CurrentSceneName() { return ActiveSceneInfo().sceneName; }
    static std::string CurrentMusicName() { return ActiveSceneInfo().musicName; }
    /// Empty if the stage has none.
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
    /// Those that the player has, too.
    static const std::vector<SceneInfoData::AllowedUnit>& AllowedUnits();
    static bool IsAllowed(PlayerClassType classType);
    static bool HasMoreThanFiveUnits() { return AllowedUnits().size() > 5; }
    static const Classes& PreSummonFollowers() { return ActiveSceneInfo().preSummonFollowers; }
    static int PreSummonCount(PlayerClassType classType);
    static bool UnitIsSealed(PlayerClassType classType);

    // ---- cards that are won during the battle
    static const std::vector<SceneInfoData::CardUnlock>& CardUnlocks();
    static bool CanManuallyUnlocked(PlayerClassType classType);
    /// False while the card waits to be won.
    static bool ClassUnlocked(PlayerClassType classType);
    /// The next one that is won in this way: it is unlocked with that. None if there is no more.
    static SceneInfoData::CardUnlock* GetCardUnlock(SceneInfoData::CardUnlock::SpawnType spawnType);
    /// The same for the next one that a trigger brings.
    static SceneInfoData::CardUnlock* GetCardUnlock(const std::string& trigger);

    // ---- who stands on the field
    static const Records<EnemySpawn>& EnemySpawns();
    /// The first with that name that is not disabled.
    static std::shared_ptr<EnemySpawn> GetEnemySpawn(const std::string& name);
    static Records<EnemySpawn> GetEnemySpawns(const std::string& name, EnemySpecialRole role);
    static Records<EnemySpawn> GetEnemySpawns(EnemyClassType enemyClass);
    /// Those that are not only called as reinforcements.
    static Records<EnemySpawn> GetEnemySpawns(EnemySpawnMode spawnMode, bool checkSpawnOnStart = false);
    /// Of these, the ones that the triggers release.
    static Records<EnemySpawn> GetEnemySpawns(EnemySpawnMode spawnMode, const std::set<std::string>& triggers);
    /// Those that have not been placed.
    static const Records<NPCSpawn>& NPCSpawns();
    static void NPCSpawns(Records<NPCSpawn> spawns);
    /// Hands each out once.
    static Records<NPCSpawn> GetNPCSpawns(const std::string& trigger);
    static const std::vector<ObstacleSpawn>& ObstacleSpawns() { return ActiveSceneInfo().obstacleSpawns; }
    static const std::vector<SwitchSpawn>& SwitchSpawns() { return ActiveSceneInfo().switchSpawns; }
    static const SceneAssetSpawn* GetSceneAssetSpawn(const std::string& name);
    static void SpawnSceneAssets();

    // ---- the way
    static const Records<PathPoint>& GetPathPoints();
    static std::shared_ptr<PathPoint> GetPathPointByName(const std::string& name);
    static bool HasPathPointTrigger(const std::string& name) { return GetPathPointByName(name) != nullptr; }
    static std::shared_ptr<PathPoint> GetNearestPathPoint(vec3 position);
    static std::shared_ptr<PathPoint> StartPoint();
    static std::shared_ptr<PathPoint> EndPoint();

    // ---- what triggers change
    /// Their `starAmt` is what they still pay.
    static std::vector<SceneInfoData::StarScoreCondition>& GetStarScoreConditions();
    static const SceneInfoData::LockMap& LockMap();
    static void CheckMapLock(const std::string& trigger);
    static void SwitchMusic(const std::string& trigger);

    // ---- what must be loaded
    static const std::vector<SceneInfoData::GameAsset>& GetGameAssets();
    static void AddGameAssets(SceneInfoData::GameAsset asset);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    /// Of the stage; without a battle of an empty one.
    template <class Member>
    static Member& Its(Member SceneInfoController::*member) {
        if (sceneInfo) return (*sceneInfo).*member;
        static Member none;
        return none = Member();
    }
    /// Unlocks the next card of which that is true.
    template <class Member, class Content>
    static SceneInfoData::CardUnlock* TakeCard(Member member, const Content& content);
    /// Of the allowed ones, those that the player has.
    void FilterAllowedUnits();
    /// Groups that others turn into come only in this way.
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
