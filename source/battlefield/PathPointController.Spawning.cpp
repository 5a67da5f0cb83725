// Spawns groups of enemies from the pools.
#include "battlefield/PathPointController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Templates.h"

namespace {

void Station(EnemyController* enemy, vec3 position, vec3 offset) {
    enemy->object->Position(position);
    enemy->MoveTarget(position);
    enemy->OffsetPos(offset);
}

void Enlist(EnemyController* enemy, const EnemySpawn& record) {
    enemy->AssignedEnemySpawn(record);
    enemy->Enabled(true);
}

/// Numbers the members for their target locations. Only the given reinforcers keep the role that calls reinforcements.
void Organise(const PathPointController::Enemies& group, const EnemySpawn& record,
              const PathPointController::Enemies& reinforcers) {
    for (int i = 0; i < static_cast<int>(group.size()); ++i) {
        EnemySpawn* own = group[i]->AssignedEnemySpawn();
        if (!own) continue;  // the enemy was defeated as soon as it was enabled
        if (!record.targetLocations.empty()) group[i]->life.targetLocId = i;
        if (record.specialRole == EnemySpecialRole::Reinforcer && !Helper::Contains(reinforcers, group[i]))
            own->specialRole = EnemySpecialRole::None;
    }
}

}  // namespace

bool PathPointController::CanUseEnemySpawn(const Spawn& enemySpawn) {
    if (!enemySpawn || Helper::Contains(usedEnemySpawns, enemySpawn)) return false;
    usedEnemySpawns.push_back(enemySpawn);
    return true;
}

// ---- delays

void PathPointController::SpawnEnemy(const Spawns& enemySpawns) {
    for (const Spawn& enemySpawn : enemySpawns) SpawnEnemyOne(enemySpawn, true);
}

void PathPointController::SpawnEnemyOne(const Spawn& enemySpawn, bool tidyArrangement) {
    const bool isChaser = enemySpawn->spawnMode == EnemySpawnMode::Chaser;
    const bool fadesIn = enemySpawn->spawnMode == EnemySpawnMode::Fade_In || enemySpawn->canFadeIn;
    const float delay = isChaser ? enemySpawn->activeDelayTime : fadesIn ? enemySpawn->fadeInDelay : 0;
    SpawnAfter(delay, enemySpawn, enemySpawn->assignedSpawnPos, tidyArrangement);
}

void PathPointController::SpawnEnemy(const Spawns& enemySpawns, vec3 position, bool tidyArrangement) {
    for (const Spawn& enemySpawn : enemySpawns) {
        const bool isChaser = enemySpawn->spawnMode == EnemySpawnMode::Chaser;
        SpawnAfter(isChaser ? enemySpawn->activeDelayTime : 0, enemySpawn, position, tidyArrangement);
    }
}

void PathPointController::SpawnAfter(float delay, const Spawn& enemySpawn, vec3 position, bool tidyArrangement) {
    PathPointController* first = pathPoints.First();
    if (delay > 0 && first)
        first->Start(first->SpawnEnemyDelay(delay, enemySpawn, position, tidyArrangement));
    else
        SpawnEnemy(enemySpawn, position, tidyArrangement);
}

Sequence PathPointController::SpawnEnemyDelay(float delay, Spawn enemySpawn, vec3 position, bool tidyArrangement) {
    co_await Seconds(delay);
    SpawnEnemy(enemySpawn, position, tidyArrangement);
}

// ---- members

PathPointController::Enemies PathPointController::SpawnEnemy(const Spawn& enemySpawn, vec3 position,
                                                             bool tidyArrangement) {
    const bool isManual = enemySpawn->arrangement == EnemySpawn::Arrangement::Manual;
    if (!isManual) enemySpawn->assignedSpawnPos = position;
    const Enemies group = isManual ? SpawnManually(enemySpawn, position) : SpawnEnemy(enemySpawn);
    // No enemy was free in the pool, so an endless battle may send this group again.
    if (EndlessModeHandler* endless = EndlessModeHandler::Instance(); endless && group.empty())
        endless->RemoveFromSpawnedList(enemySpawn->name);
    if (isManual || group.empty() || !enemySpawn->onSpawnEffect.empty()) return group;  // the effect places the enemies
    if (tidyArrangement) {
        ArrangeEnemies(group);
    } else {
        for (EnemyController* enemy : group) {
            enemy->object->Position(position);
            enemy->MoveTarget(position);
        }
    }
    return group;
}

PathPointController::Enemies PathPointController::SpawnEnemy(const Spawn& enemySpawn) {
    if (!CanUseEnemySpawn(enemySpawn)) return {};
    Enemies group;
    for (const MultipleSpawn& members : enemySpawn->multipleSpawns)
        Helper::AddRange(group, EnemyController::GetAvailableEnemies(members.classType, members.amount));
    if (group.empty()) return {};

    for (EnemyController* enemy : group) Enlist(enemy, *enemySpawn);
    const auto& items = enemySpawn->attachedItems;
    for (std::size_t i = 0; i < items.size() && items.size() <= group.size(); ++i)
        group[i]->CurrentItemToCarry({items[i], enemySpawn->itemDropDir});
    Organise(group, *enemySpawn, {group.front()});
    group.front()->IsCaptain(true);
    return group;
}

PathPointController::Enemies PathPointController::SpawnManually(const Spawn& enemySpawn, vec3 position) {
    if (!CanUseEnemySpawn(enemySpawn)) return {};
    Enemies group, captains, reinforcers;
    for (const ManualEnemySet& member : enemySpawn->manualEnemySets) {
        const Enemies free = EnemyController::GetAvailableEnemies(member.classType, 1);
        if (free.empty()) continue;
        EnemyController* enemy = free.front();
        if (member.faceLeft) enemy->faceLeftOnEnable = true;
        Enlist(enemy, *enemySpawn);
        Station(enemy, position + member.manualPos, member.manualPos);
        enemy->CurrentItemToCarry(member.itemToCarry);
        group.push_back(enemy);
        if (member.isCaptain) captains.push_back(enemy);
        if (member.specialRole == EnemySpecialRole::Reinforcer) reinforcers.push_back(enemy);
    }
    if (group.empty()) return {};
    if (captains.empty()) captains = {group.front()};
    if (reinforcers.empty()) reinforcers = {group.front()};
    Organise(group, *enemySpawn, reinforcers);
    for (EnemyController* captain : captains) captain->IsCaptain(true);
    return group;
}

void PathPointController::SpawnEnemyInstant(const Spawn& enemySpawn) {
    for (const MultipleSpawn& members : enemySpawn->multipleSpawns) {
        if (!EnemyController::GetAvailableEnemies(members.classType, 1).empty()) continue;
        const std::string name = Helper::SplitAndStitchString(ToText(members.classType), true);
        const Object* from = Templates::Load("Prefabs/Enemy/" + name);
        for (int i = 0; from && i < members.amount; ++i) {
            Object* enemy = from->Copy(GameController::StageGo());
            enemy->name = "FAKE - " + enemy->name;
        }
    }
    if (PathPointController* first = pathPoints.First()) first->Start(first->SpawnInNextFrame(enemySpawn));
}

Sequence PathPointController::SpawnInNextFrame(Spawn enemySpawn) {
    co_await NextFrame();
    SpawnEnemy(enemySpawn, enemySpawn->assignedSpawnPos, true);
}

// ---- formation

void PathPointController::ArrangeEnemies(const Enemies& enemySet, float radius) {
    if (enemySet.empty() || !enemySet.front()->AssignedEnemySpawn()) return;
    const vec3 middle = Helper::yZeroed(enemySet.front()->AssignedEnemySpawn()->assignedSpawnPos);
    if (enemySet.size() == 1) return Station(enemySet.front(), middle, vec3(0));
    const auto positions = CirclePositions(static_cast<int>(enemySet.size()), middle, radius);
    for (std::size_t i = 0; i < enemySet.size(); ++i) Station(enemySet[i], positions[i], positions[i] - middle);
}

std::vector<vec3> PathPointController::CirclePositions(int posAmt, vec3 midPoint, float radius) {
    std::vector<vec3> positions;
    const int around = posAmt >= 4 ? posAmt - 1 : posAmt;
    const vec3 first(around, 0, std::max(radius, 4.0f));  // larger groups stand further apart
    for (int i = 0; i < around; ++i) {
        const float turn = glm::radians(static_cast<float>(i * (360 / around)));
        positions.push_back(midPoint + glm::angleAxis(turn, vec3(0, 1, 0)) * first);
    }
    if (around < posAmt) positions.push_back(midPoint);
    return positions;
}
