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
    // Counts the deaths of the called enemies, and fires triggers when enough of them have died.
    enemySpawnTriggerSets = TriggerCounter(spawn.name, spawn.triggerSetsAND);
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

/// Called when it is time for the next enemy group. Lets this group appear at the start of the route. With
/// `MovesEnemiesAtEachCall`, also sends the earlier groups to their next location on the route.
void StaticReinforcerController::ProcessNextEntry() {
    // The list of groups and pauses can be: "Wolves", "Delay - 2.5", "Bears". `reinforcementCount` is the index of the
    // next entry. If this entry is a pause, its time has already passed, so skip it and go on to the next group.
    const bool isPause = IsDelay(ListEntry(reinforcementCount));
    if (isPause) ++reinforcementCount;

    // Let the group appear. When all groups have appeared, only the movement below is left to do.
    Enemies newWalkers;  // the enemies of the new group, if they must follow the route
    const bool hasGroupsLeft = reinforcementCount < _assignedEnemySpawn->spawnCount;
    if (hasGroupsLeft)
        CallNextGroup(newWalkers);
    else if (HasFinished())
        return Enabled(false);

    // Send the enemies on the route (`reinforcements`) to their next location. Only then add the new enemies, which
    // have just set out to the first location.
    const std::size_t previousNumberAtEnd = finalReinforcements.Count();
    if (MovesEnemiesAtEachCall()) MoveReinforcements();
    for (EnemyController* walker : newWalkers) AddUntilDisabled(reinforcements, walker);

    // `finalReinforcements` are the enemies at the end of the route, or on their way there. If there are more of them
    // now, arrange them anew.
    const bool hasNumberChanged = finalReinforcements.Count() != previousNumberAtEnd;
    if (hasNumberChanged) ArrangeFinalReinforcements();

    // The next entry follows after the next interval.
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

/// Lets the next group of the list appear. If its enemies must follow the route, returns them in `walkers`.
void StaticReinforcerController::CallNextGroup(Enemies& walkers) {
    const std::string& groupName = ListEntry(reinforcementCount);  // the caller increases this index afterwards
    const auto plannedGroup = SceneInfoController::GetEnemySpawn(groupName);
    if (!plannedGroup) return;
    const std::shared_ptr<EnemySpawn> newGroup = MakeSpawnFrom(*plannedGroup);
    const Enemies enemies = PathPointController::SpawnEnemy(newGroup);
    PlaceGroup(enemies, *newGroup);

    // Groups with the role Reinforcement follow the route. But groups with the mode Buffer never do: they walk to the
    // place of another group, and then turn into that group.
    const bool turnsIntoOtherGroup = newGroup->spawnMode == EnemySpawnMode::Buffer;
    const bool followsRoute = newGroup->specialRole == EnemySpecialRole::Reinforcement && !turnsIntoOtherGroup;
    if (followsRoute) {
        walkers = enemies;
        pathCount = 0;  // the newest group is at the start of the route
        return;
    }

    // The other enemies are listed with those at the end of the route, and can be sent straight there.
    for (EnemyController* enemy : enemies) AddUntilDisabled(finalReinforcements, enemy);
}

/// Creates the data of a new enemy group. The new group is a copy of `plannedGroup`, but has its own id and route.
std::shared_ptr<EnemySpawn> StaticReinforcerController::MakeSpawnFrom(const EnemySpawn& plannedGroup) {
    auto newGroup = std::make_shared<EnemySpawn>(plannedGroup);
    const int groupNumber = setCount++;
    newGroup->id += "-" + _assignedEnemySpawn->id + "-SR_" + std::to_string(groupNumber);

    // Only enemies that walk by themselves need to know the route.
    newGroup->targetLocations.clear();
    if (EnemiesWalkByThemselves()) newGroup->targetLocations = _assignedEnemySpawn->targetLocations;

    // Most groups are complete now. But a group with the mode Buffer turns into another group at the end of its route.
    const bool turnsIntoOtherGroup = newGroup->spawnMode == EnemySpawnMode::Buffer;
    if (!turnsIntoOtherGroup) return newGroup;
    newGroup->spawnOnStart = newGroup->isActivated = true;  // the group sets out at once, and waits for no trigger

    // Add the place of the other group to the end of the route.
    const std::string& otherGroupName = newGroup->assignedTriggerName2;  // in this mode, the name of a group
    const auto otherGroup = otherGroupName.empty() ? nullptr : SceneInfoController::GetEnemySpawn(otherGroupName);
    if (!otherGroup) return newGroup;
    TargetLocation routeEnd;
    routeEnd.pos = otherGroup->assignedSpawnPos;
    if (!newGroup->targetLocations.empty()) routeEnd.terrainType = newGroup->targetLocations.back().terrainType;
    newGroup->targetLocations.push_back(routeEnd);
    return newGroup;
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

/// Sends each enemy on the route to its next location. Enemies that go to the last location are also added to
/// `finalReinforcements`.
void StaticReinforcerController::MoveReinforcements() {
    const auto& locations = _assignedEnemySpawn->targetLocations;
    for (EnemyController* enemy : reinforcements.All()) {
        // Find the location to which the enemy has been sent last.
        const vec3 destination = GroupDestination(enemy);
        auto location = std::ranges::find_if(
            locations, [&](const TargetLocation& candidate) { return IsAt(destination, candidate.pos); });
        if (location == locations.end()) continue;  // the enemy has left the route

        // Send the enemy to the next location, if there is one.
        const auto lastLocation = std::prev(locations.end());
        if (location != lastLocation) {
            ++location;
            // On land, each enemy sets out after a short random delay. Into, through and out of water, all enemies go
            // at the same time.
            const bool staysOnLand =
                enemy->curTerrainType() == location->terrainType && location->terrainType != TerrainType::Water;
            enemy->ChangeMoveToTarget(location->pos + enemy->OffsetPos(), /*withRandomDelay=*/staysOnLand);
            enemy->curTerrainType(location->terrainType);
        }
        if (location == lastLocation) AddUntilDisabled(finalReinforcements, enemy);
    }
    ++pathCount;  // the newest group has moved on by one location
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

/// Called when an enemy is defeated. A reinforcer is a place where enemy groups appear one after another. It counts the
/// defeats of the enemies in its list `reinforcements`. Triggers, which are named events of the stage, can fire after a
/// certain number of defeats.
void StaticReinforcerController::RemoveRecord(EnemyController* enemy) {
    for (StaticReinforcerController* reinforcer : staticReinforcers.All()) {
        const bool countsEnemy = reinforcer->reinforcements.Has(enemy);
        if (!countsEnemy) continue;
        reinforcer->reinforcements.Remove(enemy);
        reinforcer->finalReinforcements.Remove(enemy);

        // Fire the triggers for which enough enemies have been defeated now.
        const int defeatedCount = ++reinforcer->defeatedReinforcementCount;
        const int totalCount = reinforcer->TotalSpawns();  // all enemies that this reinforcer sends in the battle
        const auto areEnoughDefeated = [=](const TriggerSet& condition) {
            // The condition can ask for more enemies than ever come. Then it is met when all have been defeated.
            const int neededCount = std::min(condition.value, totalCount);
            return defeatedCount >= neededCount;
        };
        reinforcer->enemySpawnTriggerSets.CountEvent(TriggerSet::Type::After_X_Die, areEnoughDefeated);
        return;
    }
}
