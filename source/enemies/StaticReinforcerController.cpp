#include "enemies/StaticReinforcerController.h"

#include <algorithm>
#include <cstdlib>

#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"

DESCRIBED_BEHAVIOUR(StaticReinforcerController);

namespace {
/// Returns positions in a circle. A single enemy stands in the middle.
std::vector<vec3> PositionsAround(vec3 centre, std::size_t count) {
    if (count <= 1) return {centre};
    return PathPointController::CirclePositions(static_cast<int>(count), centre);
}
}  // namespace

/// Sets up this reinforcer: a point from which enemy groups come one after another, once a trigger has activated it.
/// Ignores records of other kinds.
void StaticReinforcerController::AssignedEnemySpawn(const EnemySpawn& spawn) {
    if (spawn.spawnMode != EnemySpawnMode::StaticReinforcer || spawn.reinforcements.empty()) return;
    _assignedEnemySpawn = std::make_shared<EnemySpawn>(spawn);
    const bool hasNoRoute = spawn.targetLocations.empty();  // so the called enemies gather where they appear
    if (hasNoRoute) _assignedEnemySpawn->targetLocations.emplace_back().pos = spawn.assignedSpawnPos;
    enemySpawnTriggerSets = TriggerCounter(spawn.name, spawn.triggerSetsAND);  // fired later, when called enemies die
    object->Position(spawn.assignedSpawnPos);
    Enabled(false);  // until its trigger fires
}

// ---- activation, once in a battle

/// Called when a trigger fires. Activates the reinforcers that have waited for it. Each is activated only once in a
/// battle.
void StaticReinforcerController::CheckTrigger(const std::string& triggerName) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        const EnemySpawn* spawn = reinforcer->_assignedEnemySpawn.get();
        if (!spawn || reinforcer->hasBeenActivated) continue;
        const bool isReleased = reinforcer->MatchEnemySpawnTrigger(triggerName);
        if (!isReleased) continue;
        reinforcer->hasBeenActivated = true;
        reinforcer->spawnTimer = spawn->callInterval - spawn->activeDelayTime;  // first call after `activeDelayTime`
        reinforcer->Enabled(true);
    }
}

bool StaticReinforcerController::MatchEnemySpawnTrigger(const std::string& triggerName) {
    return CheckGroupRelease(*_assignedEnemySpawn, triggerName, multiTriggers);
}

// ---- the list of groups and pauses, which is repeated from the start

/// Returns an entry of the list in the record: the name of a group, or a pause such as "Delay - 2.5".
const std::string& StaticReinforcerController::ListEntry(int entryIndex) const {
    const auto& entries = _assignedEnemySpawn->reinforcements;
    return entries[static_cast<std::size_t>(entryIndex) % entries.size()];
}

bool StaticReinforcerController::IsDelay(const std::string& entry) { return entry.starts_with("Delay - "); }

/// Returns the seconds of a pause, or 0 if the entry is the name of a group.
float StaticReinforcerController::GetDelay(const std::string& entry) {
    return IsDelay(entry) ? std::strtof(entry.c_str() + std::size("Delay - ") - 1, nullptr) : 0;
}

/// Returns the seconds between the last call and the next one, including a pause that the list has next.
float StaticReinforcerController::CallInterval() const {
    const bool hasMoreEntries = reinforcementCount < _assignedEnemySpawn->spawnCount;
    return _assignedEnemySpawn->callInterval + (hasMoreEntries ? GetDelay(ListEntry(reinforcementCount)) : 0);
}

/// Returns how many enemies come in all groups together.
int StaticReinforcerController::TotalSpawns() {
    if (_totalSpawns > 0) return _totalSpawns;  // has already been counted
    for (int entryIndex = 0; entryIndex < _assignedEnemySpawn->spawnCount; ++entryIndex)
        if (const auto plannedGroup = SceneInfoController::GetEnemySpawn(ListEntry(entryIndex)))
            _totalSpawns += plannedGroup->TotalSpawnCount();
    return _totalSpawns;
}

bool StaticReinforcerController::EnemiesWalkByThemselves() const {
    return _assignedEnemySpawn->canWalkToEndPath && !_assignedEnemySpawn->changePathByInterval;
}
bool StaticReinforcerController::MovesEnemiesAtEachCall() const {
    return _assignedEnemySpawn->canWalkToEndPath && _assignedEnemySpawn->changePathByInterval;
}

// ---- calls

/// Calls the next group when its time has come, and gathers the enemies that go to the last location.
void StaticReinforcerController::OnFrame() {
    if (!GameController::GameStarted() || !_assignedEnemySpawn) return;
    spawnTimer += Time::Delta();  // seconds since the last call
    if (spawnTimer >= CallInterval()) ProcessNextEntry();
    if (Enabled() && EnemiesWalkByThemselves()) CollectArrivedEnemies();
}

/// Called after each interval. Calls the next group, if one is left. With `MovesEnemiesAtEachCall`, also sends the
/// earlier groups on to their next location.
void StaticReinforcerController::ProcessNextEntry() {
    // The next entry of the list is a group, or the pause before a group. `CallInterval` has included this pause.
    const bool isPause = IsDelay(ListEntry(reinforcementCount));
    if (isPause) ++reinforcementCount;

    Enemies newWalkers;
    const bool hasGroupsLeft = reinforcementCount < _assignedEnemySpawn->spawnCount;
    if (hasGroupsLeft)
        CallNextGroup(newWalkers);
    else if (HasFinished())
        return Enabled(false);

    // Send on the earlier enemies, and only then add the new ones.
    const std::size_t previousFinalCount = finalReinforcements.Count();
    if (MovesEnemiesAtEachCall()) MoveReinforcements();
    for (EnemyController* walker : newWalkers) AddUntilDisabled(reinforcements, walker);
    const bool hasFinalGroupGrown = finalReinforcements.Count() != previousFinalCount;
    if (hasFinalGroupGrown) ArrangeFinalReinforcements();

    spawnTimer = 0;
    ++reinforcementCount;
}

/// Called when all groups have come. Returns true if no enemy has to be moved to another location any more.
bool StaticReinforcerController::HasFinished() const {
    const EnemySpawn& spawn = *_assignedEnemySpawn;
    if (reinforcements.Empty() || !spawn.canWalkToEndPath) return true;
    if (!MovesEnemiesAtEachCall()) return false;  // enemies that walk by themselves must still be gathered at the end
    const bool haveAllArrived = pathCount >= std::ssize(spawn.targetLocations);
    return haveAllArrived || spawn.stopChangePathWhenDone;
}

/// Spawns the next group of the list. If its enemies follow the route of this reinforcer, returns them in `walkers`.
void StaticReinforcerController::CallNextGroup(Enemies& walkers) {
    const std::string& groupName = ListEntry(reinforcementCount);  // `ProcessNextEntry` then goes on to the next entry
    const auto plannedGroup = SceneInfoController::GetEnemySpawn(groupName);
    if (!plannedGroup) return;
    const std::shared_ptr<EnemySpawn> record = MakeSpawnFrom(*plannedGroup);
    const Enemies group = PathPointController::SpawnEnemy(record);
    PlaceGroup(group, *record);

    const bool hasOwnRoute = record->spawnMode == EnemySpawnMode::Buffer;
    const bool followsRoute = !hasOwnRoute && record->specialRole == EnemySpecialRole::Reinforcement;
    if (followsRoute) {
        pathCount = 0;  // `MoveReinforcements` counts the locations to which the new group is sent
        walkers = group;
    } else {  // these enemies are not sent along the route
        for (EnemyController* enemy : group) AddUntilDisabled(finalReinforcements, enemy);
    }
}

/// Returns the record for one call of a planned group, with its own id and route.
std::shared_ptr<EnemySpawn> StaticReinforcerController::MakeSpawnFrom(const EnemySpawn& plannedGroup) {
    auto record = std::make_shared<EnemySpawn>(plannedGroup);
    const int callNumber = setCount++;
    record->id += "-" + _assignedEnemySpawn->id + "-SR_" + std::to_string(callNumber);
    record->targetLocations.clear();
    if (EnemiesWalkByThemselves()) record->targetLocations = _assignedEnemySpawn->targetLocations;
    const bool turnsIntoOtherGroup = record->spawnMode == EnemySpawnMode::Buffer;  // at the end of its route
    if (!turnsIntoOtherGroup) return record;

    record->spawnOnStart = record->isActivated = true;  // walks at once, without waiting for a trigger
    // The route ends at the place of the other group.
    const std::string& nextGroupName = record->assignedTriggerName2;
    const auto nextGroup = nextGroupName.empty() ? nullptr : SceneInfoController::GetEnemySpawn(nextGroupName);
    if (!nextGroup) return record;
    TargetLocation routeEnd;
    routeEnd.pos = nextGroup->assignedSpawnPos;
    if (!record->targetLocations.empty()) routeEnd.terrainType = record->targetLocations.back().terrainType;
    record->targetLocations.push_back(routeEnd);
    return record;
}

/// Places the enemies of a new group in a circle around the reinforcer, and sends them to the first location.
void StaticReinforcerController::PlaceGroup(const Enemies& group, const EnemySpawn& record) const {
    const vec3 here = object->Position();
    const TargetLocation& firstLocation = _assignedEnemySpawn->targetLocations.front();
    const std::vector<vec3> positions = PositionsAround(here, group.size());
    for (std::size_t i = 0; i < group.size(); ++i) {
        EnemyController* enemy = group[i];
        enemy->AssignPosition(positions[i], /*offset=*/positions[i] - here);
        const vec3 destination = firstLocation.pos + enemy->OffsetPos();  // the group keeps its formation
        enemy->SetFacingScale(destination);
        enemy->ChangeMoveToTarget(destination, /*withRandomDelay=*/true);
        enemy->curTerrainType(firstLocation.terrainType);  // decides whether it walks or swims there
        if (record.activateOnSpawn) enemy->ActivateEnemy(EnemyState::Idle, /*playActivateAnim=*/true);
        if (record.canFadeInReinforcement) enemy->FadeIn(record.fadeInWaitTime, /*findTargetOnFaded=*/false);
    }
}

// ---- movement of the called enemies

/// Returns the point to which the enemy's group walks.
vec3 StaticReinforcerController::GroupDestination(const EnemyController* enemy) {
    return enemy->MoveTarget() - enemy->OffsetPos();
}
bool StaticReinforcerController::IsAt(vec3 position, vec3 target) {
    return AddMaths::GroundDistance(position, target) <= Const::ColRadius;
}

/// Sends the called enemies to their next location. Those that go to the last one are added to `finalReinforcements`.
void StaticReinforcerController::MoveReinforcements() {
    const auto& locations = _assignedEnemySpawn->targetLocations;
    for (EnemyController* enemy : reinforcements.All()) {
        const vec3 previousDestination = GroupDestination(enemy);
        const auto currentLocation = std::ranges::find_if(
            locations, [&](const TargetLocation& location) { return IsAt(previousDestination, location.pos); });
        if (currentLocation == locations.end()) continue;  // the enemy has left the route

        const auto nextLocation = currentLocation + 1;
        const bool hasNextLocation = nextLocation != locations.end();
        if (hasNextLocation) {
            const bool staysOnLand =
                enemy->curTerrainType() == nextLocation->terrainType && nextLocation->terrainType != TerrainType::Water;
            enemy->ChangeMoveToTarget(nextLocation->pos + enemy->OffsetPos(), /*withRandomDelay=*/staysOnLand);
            enemy->curTerrainType(nextLocation->terrainType);
        }
        const bool isGoingToLast = !hasNextLocation || nextLocation + 1 == locations.end();
        if (isGoingToLast) AddUntilDisabled(finalReinforcements, enemy);
    }
    ++pathCount;  // the newest group has been sent to one more location
}

/// Adds the enemies that have the last location as their destination to those that are gathered there.
void StaticReinforcerController::CollectArrivedEnemies() {
    const std::size_t previousCount = finalReinforcements.Count();
    for (EnemyController* enemy : reinforcements.All())
        if (IsAt(GroupDestination(enemy), _assignedEnemySpawn->targetLocations.back().pos))
            AddUntilDisabled(finalReinforcements, enemy);
    if (finalReinforcements.Count() > previousCount) ArrangeFinalReinforcements();
}

/// Arranges the enemies at the last location in a circle. Leaves out those that can already fight
/// (`IsActivated`).
void StaticReinforcerController::ArrangeFinalReinforcements() {
    Enemies waitingEnemies;
    for (EnemyController* enemy : finalReinforcements.All()) {
        const bool isActivated = enemy->IsActivated();
        if (isActivated)
            finalReinforcements.Remove(enemy);
        else
            waitingEnemies.push_back(enemy);
    }
    const vec3 centre = _assignedEnemySpawn->targetLocations.back().pos;
    const std::vector<vec3> positions = PositionsAround(centre, waitingEnemies.size());
    for (std::size_t i = 0; i < waitingEnemies.size(); ++i) {
        waitingEnemies[i]->OffsetPos(positions[i] - centre);
        waitingEnemies[i]->ChangeMoveToTarget(positions[i], /*withRandomDelay=*/false);
    }
}

// ---- enemies that leave the battle

/// Adds an enemy to a list, and removes it again when the enemy is disabled.
void StaticReinforcerController::AddUntilDisabled(Registry<EnemyController>& list, EnemyController* enemy) {
    list.Add(enemy);
    Helper::AddOnce(enemy->DisabledEventHandler, this, &StaticReinforcerController::OnEnemyDisabled);
}

/// Removes a disabled enemy from the lists, because the same object can return as another enemy.
void StaticReinforcerController::OnEnemyDisabled(Object* object) {
    EnemyController* enemy = object->Get<EnemyController>();
    enemy->DisabledEventHandler.Remove(this, &StaticReinforcerController::OnEnemyDisabled);
    reinforcements.Remove(enemy);
    finalReinforcements.Remove(enemy);
}

/// Called when an enemy is defeated. If the enemy has followed the route of a reinforcer, counts the defeat, and fires
/// triggers that wait for this number of defeats.
void StaticReinforcerController::RemoveRecord(EnemyController* enemy) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        const bool hasFollowedRoute = reinforcer->reinforcements.Has(enemy);
        if (!hasFollowedRoute) continue;
        reinforcer->reinforcements.Remove(enemy);
        reinforcer->finalReinforcements.Remove(enemy);

        const int defeatedCount = ++reinforcer->defeatedReinforcementCount;
        const int totalCount = reinforcer->TotalSpawns();
        const auto isConditionMet = [=](const TriggerSet& condition) {
            const int neededCount = std::min(condition.value, totalCount);  // more enemies never come
            return defeatedCount >= neededCount;
        };
        reinforcer->enemySpawnTriggerSets.CountEvent(TriggerSet::Type::After_X_Die, isConditionMet);
        return;
    }
}
