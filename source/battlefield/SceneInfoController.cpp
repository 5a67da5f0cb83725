/*
 * Loads the chosen stage and answers questions about it for the rest of the battle. OnCreated
 * reads the stage into `_activeSceneInfo`, copies the lists that may change, and filters the units
 * and enemy groups. The static functions then reach these members through OfCurrentStage, which
 * gives an empty value when no controller exists. Triggers change only the copies: they unlock
 * cards, release NPCs and end the camera lock. Questions about fixed rules go to ActiveSceneInfo.
 */
#include "battlefield/SceneInfoController.h"

#include <algorithm>

#include "battlefield/AnalyticsObserver.h"
#include "battlefield/SceneAssetController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/Shared.h"
#include "records/XmlManager.h"
#include "things/BushesController.h"

DESCRIBED_BEHAVIOUR(SceneInfoController);

namespace {
constexpr float MUSIC_SWITCH_FADE_SECONDS = 0.5f;  // in which the old music fades out

/// Returns the records that meet the condition, in their order.
template <class List, class Condition>
List RecordsWhere(const List& list, Condition condition) {
    List matches;
    // In a list of shared pointers, only the pointers are copied. The caller gets the stage's own
    // records, and changes to them are seen everywhere.
    std::ranges::copy_if(list, std::back_inserter(matches), condition);
    return matches;
}

/// Returns the path of the file that describes the chosen stage.
std::string StagePath() {
    // The parts are joined as Levels/mode/difficulty/stage.
    return "Levels/" + ToText(MainController::Mode()) + "/" + ToText(MainController::Difficulty()) + "/" +
           MainController::NextStageName();
}

}  // namespace

// ---- loading

/// Loads the data of the stage, and copies the lists that the battle changes.
void SceneInfoController::OnCreated() {
    // Must come first. The filters below use static functions such as GetEnemySpawn and
    // ClassUnlocked, which find the data through this pointer and would otherwise see an empty
    // stage.
    sceneInfo = this;
    const std::string path = StagePath();
    // If the file is missing, `isLoaded` stays false and the steps below run on the empty default
    // stage.
    if (const auto storedStage = XmlManager::LoadInstanceAsXml<SceneInfoHandler>(path)) {
        _activeSceneInfo = std::move(storedStage->sceneInfo);
        isLoaded = true;
    } else {
        Log::Warning("There is no stage \"{}\"", path);
    }

    // Other classes keep pointers to single path points and spawns, so their copies are shared.
    pathPoints = MakeSharedCopies(_activeSceneInfo.pathPoints);
    // If several points have the type `Start` or `End`, the last one counts. Without such a point,
    // the pointer stays null.
    for (const auto& point : pathPoints) {
        if (point->pathPointType == PathPoint::PathPointType::Start) _startPoint = point;
        if (point->pathPointType == PathPoint::PathPointType::End) _endPoint = point;
    }
    // Must be filled before FilterEnemySpawns, which empties groups in these copies. The stored
    // stage keeps its enemies.
    enemySpawns = MakeSharedCopies(_activeSceneInfo.enemySpawns);
    npcSpawns = MakeSharedCopies(_activeSceneInfo.npcSpawns);
    // Must be copied before FilterAllowedUnits, because ClassUnlocked looks at this list. With an
    // empty list, units whose cards are still to be won would count as unlocked.
    cardUnlocks = _activeSceneInfo.cardUnlocks;
    starScoreConditions = _activeSceneInfo.starScoreConditions;
    gameAssets = _activeSceneInfo.gameAssets;
    _lockMap = _activeSceneInfo.lockMap;       // the area that the camera may not leave until a trigger fires
    FilterAllowedUnits();                      // removes units that the player cannot choose
    FilterEnemySpawns();                       // so that no enemy is spawned twice
    AnalyticsObserver::SendPlayButtonEvent();  // reports that the player has started this stage
}

void SceneInfoController::FilterAllowedUnits() {
    // A unit stays only if the stage lets it be summoned, the saved game has it unlocked and no
    // locked card of this stage holds it back. This runs once, so a card won later does not add
    // its unit to the list.
    allowedUnits = RecordsWhere(_activeSceneInfo.allowedUnits, [](const SceneInfoData::AllowedUnit& unit) {
        return unit.summonable && SaveDataController::UnitIsUnlocked(unit.classType) && ClassUnlocked(unit.classType);
    });
}

/// Some enemy groups later turn into another group of the stage, their next group, and keep their enemies. So the next
/// group needs no enemies of its own: removes them, because they would appear in addition.
void SceneInfoController::FilterEnemySpawns() {
    for (const auto& group : enemySpawns) {
        const bool isWanderingActor =
            group->spawnMode == EnemySpawnMode::Wander && group->specialRole == EnemySpecialRole::Actor;
        // Only these two kinds of groups are read as naming a next group. For the others,
        // `assignedTriggerName2` is not looked up here.
        const bool canNameNextGroup = isWanderingActor || group->spawnMode == EnemySpawnMode::Buffer;
        if (!canNameNextGroup) continue;

        const std::string& nextGroupName = group->assignedTriggerName2;
        const auto nextGroup = GetEnemySpawn(nextGroupName);
        if (!nextGroup) continue;
        // If a `Buffer` group A names group B, B loses both of its enemy lists and A keeps its
        // own. The record of B stays in the list, so GetEnemySpawn still finds it and the rest of
        // its data.
        nextGroup->multipleSpawns.clear();
        nextGroup->manualEnemySets.clear();
    }
}

void SceneInfoController::OnDestroyed() {
    // If another controller has already taken over the pointer, it must keep it.
    if (sceneInfo == this) sceneInfo = nullptr;
}

// ---- the stage

const SceneInfoData::SceneInfo& SceneInfoController::ActiveSceneInfo() {
    return OfCurrentStage(&SceneInfoController::_activeSceneInfo);
}

bool SceneInfoController::IsLoaded() { return OfCurrentStage(&SceneInfoController::isLoaded); }

std::string SceneInfoController::ComicID() {
    const SceneInfoRecord& stage = ActiveSceneInfo();
    // An id that is stored while `hasComic` is false is ignored.
    return stage.hasComic ? stage.comicId : "";
}

std::pair<int, int> SceneInfoController::GetSummonerHealthAndMana() {
    const SceneInfoRecord& stage = ActiveSceneInfo();
    return {stage.summonerInitialHealth, stage.summonerInitialMana};
}

const SceneInfoData::EndlessMode& SceneInfoController::endlessMode() {
    // The function returns a reference, so the default value for stages without an endless mode
    // has to outlive the call.
    static const SceneInfoData::EndlessMode NONE;
    const auto& endless = ActiveSceneInfo().endlessMode;
    return endless ? *endless : NONE;
}

// ---- the deck

int SceneInfoController::GetMaxUpgradeLevel(PlayerClassType classType) {
    const SceneInfoRecord& stage = ActiveSceneInfo();
    // The summoner's limit has its own field. For other classes, the stored list is searched and
    // not the filtered one, so a unit that is still locked has its limit, too. A class that the
    // stage does not list gets 0.
    if (classType == PlayerClassType::Summoner) return stage.summonerMaxLevelUpgrade;
    const auto* unit = stage.GetAllowedUnit(classType);
    return unit ? unit->maxLevel : 0;
}

const std::vector<SceneInfoData::AllowedUnit>& SceneInfoController::AllowedUnits() {
    return OfCurrentStage(&SceneInfoController::allowedUnits);
}

bool SceneInfoController::IsAllowed(PlayerClassType classType) {
    return Helper::FindByMember(AllowedUnits(), &SceneInfoData::AllowedUnit::classType, classType) != nullptr;
}

int SceneInfoController::PreSummonCount(PlayerClassType classType) {
    if (classType == PlayerClassType::Summoner) return 0;
    // A class counts as often as it is listed: with the followers A, B, A, the result for A is 2.
    return static_cast<int>(std::ranges::count(PreSummonFollowers(), classType));
}

bool SceneInfoController::UnitIsSealed(PlayerClassType classType) {
    return Helper::Contains(ActiveSceneInfo().sealedUnits, classType);
}

// ---- cards to win in the battle

const std::vector<SceneInfoData::CardUnlock>& SceneInfoController::CardUnlocks() {
    return OfCurrentStage(&SceneInfoController::cardUnlocks);
}

bool SceneInfoController::CanManuallyUnlocked(PlayerClassType classType) {
    // Does not look at `unlocked`, so the answer stays true after the card has been won.
    return Helper::FindByMember(CardUnlocks(), &SceneInfoData::CardUnlock::classType, classType) != nullptr;
}

bool SceneInfoController::ClassUnlocked(PlayerClassType classType) {
    const auto* card = Helper::FindByMember(CardUnlocks(), &SceneInfoData::CardUnlock::classType, classType);
    return !card || card->unlocked;
}

/// Unlocks the first locked unit card whose `member` has the value `wantedValue`. Returns the card, or null if there is
/// none.
template <class Member, class Content>
SceneInfoData::CardUnlock* SceneInfoController::UnlockNextCard(Member member, const Content& wantedValue) {
    // `member` says which value of the cards is compared: `triggerName` or `spawnType`.
    std::vector<SceneInfoData::CardUnlock>& cardsOfStage = OfCurrentStage(&SceneInfoController::cardUnlocks);
    // The order of the list decides. If two cards share a trigger, the first call unlocks the
    // first card, the second call unlocks the second, and a third call returns null. The loop
    // needs the reference: with a copy, the card in the list would stay locked.
    for (SceneInfoData::CardUnlock& card : cardsOfStage) {
        const bool isWanted = !card.unlocked && card.*member == wantedValue;
        if (!isWanted) continue;
        card.unlocked = true;
        // Points into `cardUnlocks`, so it is valid only as long as that list is not replaced or
        // resized and the stage exists.
        return &card;
    }
    return nullptr;
}
SceneInfoData::CardUnlock* SceneInfoController::GetCardUnlock(SceneInfoData::CardUnlock::SpawnType spawnType) {
    return UnlockNextCard(&SceneInfoData::CardUnlock::spawnType, spawnType);
}
SceneInfoData::CardUnlock* SceneInfoController::GetCardUnlock(const std::string& trigger) {
    // Without this check, an empty trigger would match cards that have no trigger name.
    return trigger.empty() ? nullptr : UnlockNextCard(&SceneInfoData::CardUnlock::triggerName, trigger);
}

// ---- enemies and objects

const SceneInfoController::Records<EnemySpawn>& SceneInfoController::EnemySpawns() {
    return OfCurrentStage(&SceneInfoController::enemySpawns);
}

std::shared_ptr<EnemySpawn> SceneInfoController::GetEnemySpawn(const std::string& name) {
    for (const auto& spawn : EnemySpawns())
        if (!spawn->disabled && spawn->name == name) return spawn;
    return nullptr;
}

SceneInfoController::Records<EnemySpawn> SceneInfoController::GetEnemySpawns(const std::string& name,
                                                                             EnemySpecialRole role) {
    // Several groups may share a name; the role tells them apart.
    return RecordsWhere(EnemySpawns(), [&](const auto& spawn) {
        return !spawn->disabled && spawn->name == name && spawn->specialRole == role;
    });
}

SceneInfoController::Records<EnemySpawn> SceneInfoController::GetEnemySpawns(EnemyClassType enemyClass) {
    return RecordsWhere(EnemySpawns(),
                        [&](const auto& spawn) { return !spawn->disabled && spawn->MultiSpawnHasClass(enemyClass); });
}

SceneInfoController::Records<EnemySpawn> SceneInfoController::GetEnemySpawns(EnemySpawnMode spawnMode,
                                                                             bool onlySpawnedOnStart) {
    return RecordsWhere(EnemySpawns(), [&](const auto& spawn) {
        // Without `onlySpawnedOnStart`, the last condition is true for every group. With it, only
        // groups with `spawnOnStart` pass.
        return !spawn->disabled && spawn->spawnMode == spawnMode &&
               spawn->specialRole != EnemySpecialRole::Reinforcement && (spawn->spawnOnStart || !onlySpawnedOnStart);
    });
}

SceneInfoController::Records<EnemySpawn> SceneInfoController::GetEnemySpawns(EnemySpawnMode spawnMode,
                                                                             const std::set<std::string>& triggers) {
    // The inner call has already left out disabled groups and reinforcements.
    return RecordsWhere(GetEnemySpawns(spawnMode), [&](const auto& spawn) { return spawn->MatchTriggers(triggers); });
}

const SceneInfoController::Records<NPCSpawn>& SceneInfoController::NPCSpawns() {
    return OfCurrentStage(&SceneInfoController::npcSpawns);
}

void SceneInfoController::NPCSpawns(Records<NPCSpawn> spawns) {
    // `usedNPCSpawns` stays as it is, so records that were already released are not released
    // again, even if the new list contains them.
    OfCurrentStage(&SceneInfoController::npcSpawns) = std::move(spawns);
}

/// Returns the records of the NPCs that this trigger spawns. Each record is returned only once in a battle.
SceneInfoController::Records<NPCSpawn> SceneInfoController::GetNPCSpawns(const std::string& trigger) {
    // A reference, so that what is added below is remembered for the next call.
    Records<NPCSpawn>& alreadySpawned = OfCurrentStage(&SceneInfoController::usedNPCSpawns);
    const auto released = RecordsWhere(NPCSpawns(), [&](const auto& spawn) {
        // Shared pointers are compared by identity. Two records with the same content are
        // therefore both released.
        return spawn->spawnTrigger == trigger && !Helper::Contains(alreadySpawned, spawn);
    });
    // Must follow the search. A second call with the same trigger then finds nothing new and
    // returns an empty list.
    Helper::AddRangeQuick(alreadySpawned, released);
    return released;
}

const SceneAssetSpawn* SceneInfoController::GetSceneAssetSpawn(const std::string& name) {
    // Searches by `name`, the name of the spawn, whereas SpawnSceneAssets goes by `assetName`. The
    // pointer leads into the stage's data and is null if nothing matches.
    return Helper::FindByMember(ActiveSceneInfo().sceneAssetSpawns, &SceneAssetSpawn::name, name);
}

/// Places the props of the stage.
void SceneInfoController::SpawnSceneAssets() {
    for (const SceneAssetSpawn& spawn : ActiveSceneInfo().sceneAssetSpawns) {
        if (spawn.assetName == "Bushes")
            BushesController::SpawnBushes(spawn);  // enemies can hide in them
        else
            SceneAssetController::SpawnSceneAsset(spawn);
    }
}

// ---- path

const SceneInfoController::Records<PathPoint>& SceneInfoController::GetPathPoints() {
    return OfCurrentStage(&SceneInfoController::pathPoints);
}

std::shared_ptr<PathPoint> SceneInfoController::GetPathPointByName(const std::string& name) {
    for (const auto& point : GetPathPoints())
        if (point->name == name) return point;
    return nullptr;
}

std::shared_ptr<PathPoint> SceneInfoController::GetNearestPathPoint(vec3 position) {
    const auto& points = GetPathPoints();
    // If two points are equally near, the one that comes first in the list is returned.
    const auto nearest = std::ranges::min_element(
        points, {}, [&](const auto& point) { return AddMaths::GroundDistance(point->position, position); });
    // For an empty list, min_element returns the end, which must not be dereferenced.
    return nearest == points.end() ? nullptr : *nearest;
}

std::shared_ptr<PathPoint> SceneInfoController::StartPoint() {
    return OfCurrentStage(&SceneInfoController::_startPoint);
}
std::shared_ptr<PathPoint> SceneInfoController::EndPoint() { return OfCurrentStage(&SceneInfoController::_endPoint); }

// ---- changes by triggers

std::vector<SceneInfoData::StarScoreCondition>& SceneInfoController::GetStarScoreConditions() {
    return OfCurrentStage(&SceneInfoController::starScoreConditions);
}

const SceneInfoData::LockMap& SceneInfoController::LockMap() { return OfCurrentStage(&SceneInfoController::_lockMap); }

void SceneInfoController::CheckMapLock(const std::string& trigger) {
    SceneInfoData::LockMap& lock = OfCurrentStage(&SceneInfoController::_lockMap);
    // Changes only the copy, so ActiveSceneInfo still shows the lock as the stage defines it. A
    // trigger that does not match leaves the lock as it is.
    if (lock.unlockTrigger == trigger) lock.isLock = false;
}

void SceneInfoController::SwitchMusic(const std::string& trigger) {
    const auto* musicSwitch =
        Helper::FindByMember(ActiveSceneInfo().musicSwitch, &SceneInfoData::MusicSwitch::trigger, trigger);
    // Without an entry for this trigger, the current music plays on.
    if (musicSwitch) MainController::PlayAudio_Music(musicSwitch->music, MUSIC_SWITCH_FADE_SECONDS);
}

// ---- assets to load

const std::vector<SceneInfoData::GameAsset>& SceneInfoController::GetGameAssets() {
    return OfCurrentStage(&SceneInfoController::gameAssets);
}

void SceneInfoController::AddGameAssets(SceneInfoData::GameAsset asset) {
    // When there is no battle, the asset goes into the shared empty value, which is cleared at the
    // next access, so it is not kept.
    OfCurrentStage(&SceneInfoController::gameAssets).push_back(std::move(asset));
}
