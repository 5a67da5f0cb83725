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
std::vector<vec3> PlacesRound(vec3 middle, std::size_t count) {
    if (count <= 1) return {middle};
    return PathPointController::CirclePositions(static_cast<int>(count), middle);
}
}  // namespace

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

void StaticReinforcerController::CheckTrigger(const std::string& triggerName) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        const EnemySpawn* spawn = reinforcer->_assignedEnemySpawn.get();
        if (!spawn || reinforcer->wasWoken || !reinforcer->MatchEnemySpawnTrigger(triggerName)) continue;
        reinforcer->wasWoken = true;
        reinforcer->spawnTimer = spawn->callInterval - spawn->activeDelayTime;
        reinforcer->Enabled(true);
    }
}

bool StaticReinforcerController::MatchEnemySpawnTrigger(const std::string& triggerName) {
    return CheckGroupRelease(*_assignedEnemySpawn, triggerName, multiTriggers);
}

// ---- plan: groups, and delays between them, repeated from the start

const std::string& StaticReinforcerController::Entry(int call) const {
    const auto& entries = _assignedEnemySpawn->reinforcements;
    return entries[static_cast<std::size_t>(call) % entries.size()];
}

bool StaticReinforcerController::IsDelay(const std::string& entry) { return entry.starts_with("Delay - "); }

float StaticReinforcerController::GetDelay(const std::string& entry) {
    return IsDelay(entry) ? std::strtof(entry.c_str() + std::size("Delay - ") - 1, nullptr) : 0;
}

float StaticReinforcerController::CallInterval() const {
    const bool calls = reinforcementCount < _assignedEnemySpawn->spawnCount;
    return _assignedEnemySpawn->callInterval + (calls ? GetDelay(Entry(reinforcementCount)) : 0);
}

int StaticReinforcerController::TotalSpawns() {
    if (_totalSpawns > 0) return _totalSpawns;
    for (int call = 0; call < _assignedEnemySpawn->spawnCount; ++call)
        if (const auto planned = SceneInfoController::GetEnemySpawn(Entry(call)))
            _totalSpawns += planned->TotalSpawnCount();
    return _totalSpawns;
}

bool StaticReinforcerController::WalksByFrame() const {
    return _assignedEnemySpawn->canWalkToEndPath && !_assignedEnemySpawn->changePathByInterval;
}
bool StaticReinforcerController::WalksByInterval() const {
    return _assignedEnemySpawn->canWalkToEndPath && _assignedEnemySpawn->changePathByInterval;
}

// ---- calls

void StaticReinforcerController::OnFrame() {
    if (!GameController::GameStarted() || !_assignedEnemySpawn) return;
    spawnTimer += Time::Delta();
    if (spawnTimer >= CallInterval()) Call();
    if (Enabled() && WalksByFrame()) GatherThoseWhoHaveArrived();
}

void StaticReinforcerController::Call() {
    if (IsDelay(Entry(reinforcementCount))) ++reinforcementCount;
    Enemies walkers;
    if (reinforcementCount < _assignedEnemySpawn->spawnCount)
        CallNextGroup(walkers);
    else if (HasFinished())
        return Enabled(false);

    const std::size_t gathered = finalReinforcements.Count();
    if (WalksByInterval()) MoveReinforcements();
    for (EnemyController* walker : walkers) Keep(reinforcements, walker);
    if (finalReinforcements.Count() != gathered) ArrangeFinalReinforcements();
    spawnTimer = 0;
    ++reinforcementCount;
}

/// Whether all groups have been called and no enemy must be sent further.
bool StaticReinforcerController::HasFinished() const {
    const EnemySpawn& spawn = *_assignedEnemySpawn;
    if (reinforcements.Empty() || !spawn.canWalkToEndPath) return true;
    return WalksByInterval() && (spawn.stopChangePathWhenDone || pathCount >= std::ssize(spawn.targetLocations));
}

void StaticReinforcerController::CallNextGroup(Enemies& walkers) {
    const auto planned = SceneInfoController::GetEnemySpawn(Entry(reinforcementCount));
    if (!planned) return;
    const std::shared_ptr<EnemySpawn> record = CopyOf(*planned);
    const Enemies group = PathPointController::SpawnEnemy(record);
    Place(group, *record);
    if (record->spawnMode == EnemySpawnMode::Buffer || record->specialRole != EnemySpecialRole::Reinforcement) {
        for (EnemyController* enemy : group) Keep(finalReinforcements, enemy);
    } else {
        pathCount = 0;
        walkers = group;
    }
}

std::shared_ptr<EnemySpawn> StaticReinforcerController::CopyOf(const EnemySpawn& planned) {
    auto record = std::make_shared<EnemySpawn>(planned);
    record->id += "-" + _assignedEnemySpawn->id + "-SR_" + std::to_string(setCount++);
    record->targetLocations.clear();
    if (WalksByFrame()) record->targetLocations = _assignedEnemySpawn->targetLocations;
    if (record->spawnMode != EnemySpawnMode::Buffer) return record;

    record->spawnOnStart = record->isActivated = true;
    const std::string& goal = record->assignedTriggerName2;
    const auto next = goal.empty() ? nullptr : SceneInfoController::GetEnemySpawn(goal);
    if (!next) return record;
    TargetLocation end;
    end.pos = next->assignedSpawnPos;
    if (!record->targetLocations.empty()) end.terrainType = record->targetLocations.back().terrainType;
    record->targetLocations.push_back(end);
    return record;
}

void StaticReinforcerController::Place(const Enemies& group, const EnemySpawn& record) const {
    const vec3 here = object->Position();
    const TargetLocation& first = _assignedEnemySpawn->targetLocations.front();
    const std::vector<vec3> places = PlacesRound(here, group.size());
    for (std::size_t i = 0; i < group.size(); ++i) {
        EnemyController* enemy = group[i];
        enemy->AssignPosition(places[i], places[i] - here);
        const vec3 goal = first.pos + enemy->OffsetPos();
        enemy->SetFacingScale(goal);
        enemy->ChangeMoveToTarget(goal, true);
        enemy->curTerrainType(first.terrainType);
        if (record.activateOnSpawn) enemy->ActivateEnemy(EnemyState::Idle, true);
        if (record.canFadeInReinforcement) enemy->FadeIn(record.fadeInWaitTime, false);
    }
}

// ---- movement of the called enemies

/// Returns the point to which the enemy's group walks.
vec3 StaticReinforcerController::Anchor(const EnemyController* enemy) {
    return enemy->MoveTarget() - enemy->OffsetPos();
}
bool StaticReinforcerController::IsAt(vec3 place, vec3 other) {
    return AddMaths::GroundDistance(place, other) <= Const::ColRadius;
}

/// Sends all enemies to their next location.
void StaticReinforcerController::MoveReinforcements() {
    const auto& locations = _assignedEnemySpawn->targetLocations;
    for (EnemyController* enemy : reinforcements.All()) {
        const auto isHere = [&](const TargetLocation& location) { return IsAt(Anchor(enemy), location.pos); };
        const auto now = std::ranges::find_if(locations, isHere);
        if (now == locations.end()) continue;
        if (const auto next = now + 1; next != locations.end()) {
            const bool canHesitate =
                enemy->curTerrainType() == next->terrainType && next->terrainType != TerrainType::Water;
            enemy->ChangeMoveToTarget(next->pos + enemy->OffsetPos(), canHesitate);
            enemy->curTerrainType(next->terrainType);
        }
        if (locations.end() - now <= 2) Keep(finalReinforcements, enemy);
    }
    ++pathCount;
}

void StaticReinforcerController::GatherThoseWhoHaveArrived() {
    const std::size_t gathered = finalReinforcements.Count();
    for (EnemyController* enemy : reinforcements.All())
        if (IsAt(Anchor(enemy), _assignedEnemySpawn->targetLocations.back().pos)) Keep(finalReinforcements, enemy);
    if (finalReinforcements.Count() > gathered) ArrangeFinalReinforcements();
}

/// Arranges the waiting enemies around the last location.
void StaticReinforcerController::ArrangeFinalReinforcements() {
    Enemies waiting;
    for (EnemyController* enemy : finalReinforcements.All())
        enemy->IsActivated() ? finalReinforcements.Remove(enemy) : waiting.push_back(enemy);
    const vec3 end = _assignedEnemySpawn->targetLocations.back().pos;
    const std::vector<vec3> places = PlacesRound(end, waiting.size());
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        waiting[i]->OffsetPos(places[i] - end);
        waiting[i]->ChangeMoveToTarget(places[i], false);
    }
}

// ---- enemies that leave the battle

void StaticReinforcerController::Keep(Registry<EnemyController>& list, EnemyController* enemy) {
    list.Add(enemy);
    Helper::AddOnce(enemy->DisabledEventHandler, this, &StaticReinforcerController::OnGone);
}

/// Removes a disabled enemy, because the same object can return as a different enemy.
void StaticReinforcerController::OnGone(Object* object) {
    EnemyController* enemy = object->Get<EnemyController>();
    enemy->DisabledEventHandler.Remove(this, &StaticReinforcerController::OnGone);
    reinforcements.Remove(enemy);
    finalReinforcements.Remove(enemy);
}

void StaticReinforcerController::RemoveRecord(EnemyController* enemy) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        if (!reinforcer->reinforcements.Has(enemy)) continue;
        reinforcer->reinforcements.Remove(enemy);
        reinforcer->finalReinforcements.Remove(enemy);
        const int fallen = ++reinforcer->defeatedReinforcementCount;
        const int total = reinforcer->TotalSpawns();
        reinforcer->enemySpawnTriggerSets.CountEvent(TriggerSet::Type::After_X_Die, [=](const TriggerSet& condition) {
            return fallen >= std::min(condition.value, total);
        });
        return;
    }
}
