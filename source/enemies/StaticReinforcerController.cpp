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

/// Keeps a copy of the record and waits for its trigger. Ignores records that are not for reinforcers.
void StaticReinforcerController::AssignedEnemySpawn(const EnemySpawn& spawn) {
    if (spawn.spawnMode != EnemySpawnMode::StaticReinforcer || spawn.reinforcements.empty()) return;
    _assignedEnemySpawn = std::make_shared<EnemySpawn>(spawn);
    if (spawn.targetLocations.empty()) {  // the enemies gather where they appear
        _assignedEnemySpawn->targetLocations.emplace_back().pos = spawn.assignedSpawnPos;
    }
    enemySpawnTriggerSets = TriggerCounter(spawn.name, spawn.triggerSetsAND);
    object->Position(spawn.assignedSpawnPos);
    Enabled(false);
}

// ---- activation, once in a battle

/// Activates all reinforcers that wait for this trigger. Each can be activated only once in a battle.
void StaticReinforcerController::CheckTrigger(const std::string& triggerName) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        const EnemySpawn* spawn = reinforcer->_assignedEnemySpawn.get();
        if (!spawn || reinforcer->hasBeenActivated || !reinforcer->MatchEnemySpawnTrigger(triggerName)) continue;
        reinforcer->hasBeenActivated = true;
        reinforcer->spawnTimer = spawn->callInterval - spawn->activeDelayTime;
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

float StaticReinforcerController::GetDelay(const std::string& entry) {
    return IsDelay(entry) ? std::strtof(entry.c_str() + std::size("Delay - ") - 1, nullptr) : 0;
}

float StaticReinforcerController::CallInterval() const {
    const bool hasMoreEntries = reinforcementCount < _assignedEnemySpawn->spawnCount;
    return _assignedEnemySpawn->callInterval + (hasMoreEntries ? GetDelay(ListEntry(reinforcementCount)) : 0);
}

int StaticReinforcerController::TotalSpawns() {
    if (_totalSpawns > 0) return _totalSpawns;
    for (int entryIndex = 0; entryIndex < _assignedEnemySpawn->spawnCount; ++entryIndex)
        if (const auto plannedGroup = SceneInfoController::GetEnemySpawn(ListEntry(entryIndex)))
            _totalSpawns += plannedGroup->TotalSpawnCount();
    return _totalSpawns;
}

bool StaticReinforcerController::LetsEnemiesWalkFreely() const {
    return _assignedEnemySpawn->canWalkToEndPath && !_assignedEnemySpawn->changePathByInterval;
}
bool StaticReinforcerController::MovesEnemiesAtEachCall() const {
    return _assignedEnemySpawn->canWalkToEndPath && _assignedEnemySpawn->changePathByInterval;
}

// ---- calls

/// Calls the next group when its time has come, and collects the enemies that have reached the last location.
void StaticReinforcerController::OnFrame() {
    if (!GameController::GameStarted() || !_assignedEnemySpawn) return;
    spawnTimer += Time::Delta();
    if (spawnTimer >= CallInterval()) ProcessNextEntry();
    if (Enabled() && LetsEnemiesWalkFreely()) CollectArrivedEnemies();
}

/// Calls the next group of the list, and lets the earlier ones move on. When all groups have come, switches the
/// reinforcer off.
void StaticReinforcerController::ProcessNextEntry() {
    if (IsDelay(ListEntry(reinforcementCount))) ++reinforcementCount;  // this pause is already over
    Enemies walkers;
    if (reinforcementCount < _assignedEnemySpawn->spawnCount)
        CallNextGroup(walkers);
    else if (HasFinished())
        return Enabled(false);

    const std::size_t previousCount = finalReinforcements.Count();
    if (MovesEnemiesAtEachCall()) MoveReinforcements();
    for (EnemyController* walker : walkers) Track(reinforcements, walker);
    if (finalReinforcements.Count() != previousCount) ArrangeFinalReinforcements();
    spawnTimer = 0;
    ++reinforcementCount;
}

/// Whether no enemy has to be moved on any more. Called when all groups have come.
bool StaticReinforcerController::HasFinished() const {
    const EnemySpawn& spawn = *_assignedEnemySpawn;
    if (reinforcements.Empty() || !spawn.canWalkToEndPath) return true;
    return MovesEnemiesAtEachCall() && (spawn.stopChangePathWhenDone || pathCount >= std::ssize(spawn.targetLocations));
}

/// Spawns the next group. Its enemies are added to `walkers` if they must walk from location to location.
void StaticReinforcerController::CallNextGroup(Enemies& walkers) {
    const auto plannedGroup = SceneInfoController::GetEnemySpawn(ListEntry(reinforcementCount));
    if (!plannedGroup) return;
    const std::shared_ptr<EnemySpawn> record = MakeSpawnFrom(*plannedGroup);
    const Enemies group = PathPointController::SpawnEnemy(record);
    PlaceGroup(group, *record);
    const bool goesStraightToLastLocation =
        record->spawnMode == EnemySpawnMode::Buffer || record->specialRole != EnemySpecialRole::Reinforcement;
    if (goesStraightToLastLocation) {
        for (EnemyController* enemy : group) Track(finalReinforcements, enemy);
    } else {
        pathCount = 0;
        walkers = group;
    }
}

/// Returns the record for one call of a planned group, with its own id and route. The route of a Buffer group ends
/// where the group turns into the next one.
std::shared_ptr<EnemySpawn> StaticReinforcerController::MakeSpawnFrom(const EnemySpawn& plannedGroup) {
    auto record = std::make_shared<EnemySpawn>(plannedGroup);
    record->id += "-" + _assignedEnemySpawn->id + "-SR_" + std::to_string(setCount++);
    record->targetLocations.clear();
    if (LetsEnemiesWalkFreely()) record->targetLocations = _assignedEnemySpawn->targetLocations;
    if (record->spawnMode != EnemySpawnMode::Buffer) return record;

    record->spawnOnStart = record->isActivated = true;
    const std::string& nextSpawnName = record->assignedTriggerName2;
    const auto nextSpawn = nextSpawnName.empty() ? nullptr : SceneInfoController::GetEnemySpawn(nextSpawnName);
    if (!nextSpawn) return record;
    TargetLocation lastLocation;
    lastLocation.pos = nextSpawn->assignedSpawnPos;
    if (!record->targetLocations.empty()) lastLocation.terrainType = record->targetLocations.back().terrainType;
    record->targetLocations.push_back(lastLocation);
    return record;
}

/// Places the enemies of a new group in a circle, and sends them to the first location.
void StaticReinforcerController::PlaceGroup(const Enemies& group, const EnemySpawn& record) const {
    const vec3 here = object->Position();
    const TargetLocation& firstLocation = _assignedEnemySpawn->targetLocations.front();
    const std::vector<vec3> positions = PositionsAround(here, group.size());
    for (std::size_t i = 0; i < group.size(); ++i) {
        EnemyController* enemy = group[i];
        enemy->AssignPosition(positions[i], positions[i] - here);
        const vec3 destination = firstLocation.pos + enemy->OffsetPos();
        enemy->SetFacingScale(destination);
        enemy->ChangeMoveToTarget(destination, /*withRandomDelay=*/true);
        enemy->curTerrainType(firstLocation.terrainType);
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

/// Sends all enemies to their next location. Those that walk to the last one count as gathered there.
void StaticReinforcerController::MoveReinforcements() {
    const auto& locations = _assignedEnemySpawn->targetLocations;
    for (EnemyController* enemy : reinforcements.All()) {
        const auto isHere = [&](const TargetLocation& location) { return IsAt(GroupDestination(enemy), location.pos); };
        const auto currentLocation = std::ranges::find_if(locations, isHere);
        if (currentLocation == locations.end()) continue;
        if (const auto nextLocation = currentLocation + 1; nextLocation != locations.end()) {
            const bool withRandomDelay =
                enemy->curTerrainType() == nextLocation->terrainType && nextLocation->terrainType != TerrainType::Water;
            enemy->ChangeMoveToTarget(nextLocation->pos + enemy->OffsetPos(), withRandomDelay);
            enemy->curTerrainType(nextLocation->terrainType);
        }
        const bool isNextTheLast = locations.end() - currentLocation <= 2;
        if (isNextTheLast) Track(finalReinforcements, enemy);
    }
    ++pathCount;
}

void StaticReinforcerController::CollectArrivedEnemies() {
    const std::size_t previousCount = finalReinforcements.Count();
    for (EnemyController* enemy : reinforcements.All())
        if (IsAt(GroupDestination(enemy), _assignedEnemySpawn->targetLocations.back().pos))
            Track(finalReinforcements, enemy);
    if (finalReinforcements.Count() > previousCount) ArrangeFinalReinforcements();
}

/// Arranges the gathered enemies in a circle around the last location. Those that fight by now are left out.
void StaticReinforcerController::ArrangeFinalReinforcements() {
    Enemies waitingEnemies;
    for (EnemyController* enemy : finalReinforcements.All())
        enemy->IsActivated() ? finalReinforcements.Remove(enemy) : waitingEnemies.push_back(enemy);
    const vec3 end = _assignedEnemySpawn->targetLocations.back().pos;
    const std::vector<vec3> positions = PositionsAround(end, waitingEnemies.size());
    for (std::size_t i = 0; i < waitingEnemies.size(); ++i) {
        waitingEnemies[i]->OffsetPos(positions[i] - end);
        waitingEnemies[i]->ChangeMoveToTarget(positions[i], /*withRandomDelay=*/false);
    }
}

// ---- enemies that leave the battle

/// Adds an enemy to a list, and removes it again when the enemy is disabled.
void StaticReinforcerController::Track(Registry<EnemyController>& list, EnemyController* enemy) {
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

/// Called when an enemy of a reinforcement group has been defeated. Counts it for the triggers of its reinforcer.
void StaticReinforcerController::RemoveRecord(EnemyController* enemy) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        if (!reinforcer->reinforcements.Has(enemy)) continue;
        reinforcer->reinforcements.Remove(enemy);
        reinforcer->finalReinforcements.Remove(enemy);
        const int defeatedCount = ++reinforcer->defeatedReinforcementCount;
        const int totalCount = reinforcer->TotalSpawns();
        reinforcer->enemySpawnTriggerSets.CountEvent(TriggerSet::Type::After_X_Die, [=](const TriggerSet& condition) {
            return defeatedCount >= std::min(condition.value, totalCount);
        });
        return;
    }
}
