// Spawns groups of enemies from the pools.
#include "battlefield/PathPointController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Templates.h"

namespace {

/// Places an enemy. `formationOffset` is the enemy's position relative to that of its group.
void PlaceEnemy(EnemyController* enemy, vec3 position, vec3 formationOffset) {
    enemy->object->Position(position);
    enemy->MoveTarget(position);
    enemy->OffsetPos(formationOffset);
}

/// Gives an enemy the record of its group, and enables it.
void EnableInGroup(EnemyController* enemy, const EnemySpawn& record) {
    enemy->AssignedEnemySpawn(record);
    enemy->Enabled(true);
}

/// Called when a group of enemies has just been created from its `record`. Prepares the members for two things: to walk
/// along a route, and to call other groups for help.
void AssignRoles(const PathPointController::Enemies& group, const EnemySpawn& record,
                 const PathPointController::Enemies& reinforcementCallers) {
    for (int i = 0; i < static_cast<int>(group.size()); ++i) {
        EnemySpawn* ownRecord = group[i]->AssignedEnemySpawn();  // the member's own copy of `record`
        if (!ownRecord) continue;

        // Numbers the members, because each can have its own positions along the route.
        const bool hasRoute = !record.targetLocations.empty();
        if (hasRoute) group[i]->life.targetLocId = i;

        // Not all members call other groups, only the `reinforcementCallers`. The others lose this role.
        const bool groupCallsOthers = record.specialRole == EnemySpecialRole::Reinforcer;
        if (groupCallsOthers && !Helper::Contains(reinforcementCallers, group[i]))
            ownRecord->specialRole = EnemySpecialRole::None;
    }
}

}  // namespace

/// Returns false if this record has already been used, and marks it as used.
bool PathPointController::CanUseEnemySpawn(const Spawn& enemySpawn) {
    if (!enemySpawn || Helper::Contains(usedEnemySpawns, enemySpawn)) return false;
    usedEnemySpawns.push_back(enemySpawn);
    return true;
}

// ---- delays

void PathPointController::SpawnEnemy(const Spawns& enemySpawns) {
    for (const Spawn& enemySpawn : enemySpawns) SpawnEnemyOne(enemySpawn, /*arrangeInCircle=*/true);
}

/// Spawns a group at the position and after the delay that its record gives.
void PathPointController::SpawnEnemyOne(const Spawn& enemySpawn, bool arrangeInCircle) {
    const bool isChaser = enemySpawn->spawnMode == EnemySpawnMode::Chaser;
    const bool fadesIn = enemySpawn->spawnMode == EnemySpawnMode::Fade_In || enemySpawn->canFadeIn;
    const float delay = isChaser ? enemySpawn->activeDelayTime : fadesIn ? enemySpawn->fadeInDelay : 0;
    SpawnAfter(delay, enemySpawn, enemySpawn->assignedSpawnPos, arrangeInCircle);
}

void PathPointController::SpawnEnemy(const Spawns& enemySpawns, vec3 position, bool arrangeInCircle) {
    for (const Spawn& enemySpawn : enemySpawns) {
        const bool isChaser = enemySpawn->spawnMode == EnemySpawnMode::Chaser;
        SpawnAfter(isChaser ? enemySpawn->activeDelayTime : 0, enemySpawn, position, arrangeInCircle);
    }
}

/// Spawns a group after a delay. The first path point runs the delay, because all points exist until the battle ends.
void PathPointController::SpawnAfter(float delay, const Spawn& enemySpawn, vec3 position, bool arrangeInCircle) {
    PathPointController* delayOwner = pathPoints.First();
    if (delay > 0 && delayOwner)
        delayOwner->Start(delayOwner->SpawnEnemyDelay(delay, enemySpawn, position, arrangeInCircle));
    else
        SpawnEnemy(enemySpawn, position, arrangeInCircle);
}

Sequence PathPointController::SpawnEnemyDelay(float delay, Spawn enemySpawn, vec3 position, bool arrangeInCircle) {
    co_await Seconds(delay);
    SpawnEnemy(enemySpawn, position, arrangeInCircle);
}

// ---- members

/// Spawns a group of enemies, and returns its members. Where they appear depends on the group's record:
/// - Arrangement Manual: each member has its own place near `position`.
/// - The group hides in a prop of the stage, such as a bush: all members are placed at this prop.
/// - All other groups: in a circle around `position`, or all exactly there.
PathPointController::Enemies PathPointController::SpawnEnemy(const Spawn& enemySpawn, vec3 position,
                                                             bool arrangeInCircle) {
    const bool isManual = enemySpawn->arrangement == EnemySpawn::Arrangement::Manual;
    if (!isManual) enemySpawn->assignedSpawnPos = position;
    const Enemies group = isManual ? SpawnManually(enemySpawn, position) : SpawnEnemy(enemySpawn);
    if (group.empty()) {
        // Nobody has appeared, so a later wave of an endless battle may try this group again.
        if (EndlessModeHandler* endless = EndlessModeHandler::Instance())
            endless->RemoveFromSpawnedList(enemySpawn->name);
        return group;
    }

    // The calls above have already placed the members of these groups.
    const bool hidesInProp = !enemySpawn->onSpawnEffect.empty();
    if (isManual || hidesInProp) return group;

    if (arrangeInCircle) {
        ArrangeEnemies(group);
    } else {
        for (EnemyController* enemy : group) {
            enemy->object->Position(position);
            enemy->MoveTarget(position);
        }
    }
    return group;
}

/// Takes the members of a group from the unused enemies, and enables them. The first member becomes the captain, who
/// leads the group. Returns an empty list if the record has been used before, or if no enemy is available.
PathPointController::Enemies PathPointController::SpawnEnemy(const Spawn& enemySpawn) {
    const bool isFirstUse = CanUseEnemySpawn(enemySpawn);  // each record spawns only once
    if (!isFirstUse) return {};

    Enemies group;
    for (const MultipleSpawn& classMembers : enemySpawn->multipleSpawns)
        Helper::AddRange(group, EnemyController::GetAvailableEnemies(classMembers.classType, classMembers.amount));
    if (group.empty()) return {};

    for (EnemyController* enemy : group) EnableInGroup(enemy, *enemySpawn);

    // Each member carries at most one item. If there are more items than members, nobody carries any.
    const auto& items = enemySpawn->attachedItems;
    const bool canCarryAllItems = items.size() <= group.size();
    for (std::size_t i = 0; canCarryAllItems && i < items.size(); ++i)
        group[i]->CurrentItemToCarry({items[i], enemySpawn->itemDropDir});

    AssignRoles(group, *enemySpawn, {group.front()});
    group.front()->IsCaptain(true);
    return group;
}

/// Spawns a group whose record gives the position and role of each member.
PathPointController::Enemies PathPointController::SpawnManually(const Spawn& enemySpawn, vec3 position) {
    const bool isFirstUse = CanUseEnemySpawn(enemySpawn);  // each record spawns only once
    if (!isFirstUse) return {};
    Enemies group, captains, reinforcementCallers;
    for (const ManualEnemySet& member : enemySpawn->manualEnemySets) {
        const Enemies available = EnemyController::GetAvailableEnemies(member.classType, /*amount=*/1);
        if (available.empty()) continue;
        EnemyController* enemy = available.front();
        if (member.faceLeft) enemy->faceLeftOnEnable = true;
        EnableInGroup(enemy, *enemySpawn);
        PlaceEnemy(enemy, position + member.manualPos, /*formationOffset=*/member.manualPos);
        enemy->CurrentItemToCarry(member.itemToCarry);
        group.push_back(enemy);
        if (member.isCaptain) captains.push_back(enemy);
        if (member.specialRole == EnemySpecialRole::Reinforcer) reinforcementCallers.push_back(enemy);
    }
    if (group.empty()) return {};
    // If the record names no captain or nobody who calls reinforcements, the first member takes this role.
    if (captains.empty()) captains = {group.front()};
    if (reinforcementCallers.empty()) reinforcementCallers = {group.front()};
    AssignRoles(group, *enemySpawn, reinforcementCallers);
    for (EnemyController* captain : captains) captain->IsCaptain(true);
    return group;
}

/// For developers: spawns a group in the next frame. If a class has no unused enemy, creates new ones first.
void PathPointController::SpawnEnemyInstant(const Spawn& enemySpawn) {
    for (const MultipleSpawn& classMembers : enemySpawn->multipleSpawns) {
        const bool hasUnusedEnemy = !EnemyController::GetAvailableEnemies(classMembers.classType, /*amount=*/1).empty();
        if (hasUnusedEnemy) continue;
        // The template of the class Bandit_Chief, for example, is called "Bandit Chief".
        const std::string templateName =
            Helper::SplitAndStitchString(ToText(classMembers.classType), /*withSpaces=*/true);
        const Object* enemyTemplate = Templates::Load("Prefabs/Enemy/" + templateName);
        for (int i = 0; enemyTemplate && i < classMembers.amount; ++i) {
            Object* newEnemy = enemyTemplate->Copy(/*parent=*/GameController::StageGo());
            newEnemy->name = "FAKE - " + newEnemy->name;
        }
    }

    // Path points exist until the battle ends, so one of them runs the sequence.
    if (PathPointController* firstPoint = pathPoints.First())
        firstPoint->Start(firstPoint->SpawnInNextFrame(enemySpawn));
}

Sequence PathPointController::SpawnInNextFrame(Spawn enemySpawn) {
    co_await NextFrame();
    SpawnEnemy(enemySpawn, enemySpawn->assignedSpawnPos, /*arrangeInCircle=*/true);
}

// ---- formation

/// Places the members of a group around its spawn position.
void PathPointController::ArrangeEnemies(const Enemies& group, float radius) {
    if (group.empty() || !group.front()->AssignedEnemySpawn()) return;
    const vec3 centre = Helper::yZeroed(group.front()->AssignedEnemySpawn()->assignedSpawnPos);
    if (group.size() == 1) return PlaceEnemy(group.front(), centre, vec3(0));
    const auto positions = CirclePositions(static_cast<int>(group.size()), centre, radius);
    for (std::size_t i = 0; i < group.size(); ++i) PlaceEnemy(group[i], positions[i], positions[i] - centre);
}

/// Returns positions on a circle for the members of a group. If there are four or more, the last position is the centre
/// of the circle.
std::vector<vec3> PathPointController::CirclePositions(int positionCount, vec3 centre, float radius) {
    std::vector<vec3> positions;
    const bool usesCentre = positionCount >= 4;
    const int countOnCircle = usesCentre ? positionCount - 1 : positionCount;

    // The way from the centre to the first position. A large group needs a larger circle, so this way becomes longer
    // with each member. For example, it is (5, 0, 4) for five positions on the circle and a `radius` of 4.
    constexpr float MIN_RADIUS = 4;
    const vec3 firstOffset(countOnCircle, 0, std::max(radius, MIN_RADIUS));

    // Turns this way around the centre to get the other positions.
    for (int i = 0; i < countOnCircle; ++i) {
        const int degrees = i * (360 / countOnCircle);
        const float angle = glm::radians(static_cast<float>(degrees));
        positions.push_back(centre + glm::angleAxis(angle, vec3(0, 1, 0)) * firstOffset);
    }
    if (usesCentre) positions.push_back(centre);
    return positions;
}
