#include "battlefield/EnemiesAhead.h"

#include <algorithm>
#include <limits>
#include <set>

#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"
#include "engine/scene/Scene.h"

namespace {
using Mode = EnemySpawnMode;

/// Path points have numbers, beginning with START_POINT. Points that only bend the path have none.
constexpr int START_POINT = 0, NO_POINT = -1, AFTER_LAST_POINT = std::numeric_limits<int>::max();

struct Enemy {
    EnemyClassType classType;
    std::vector<std::string> collectionNames;  // collections with its textures, and those of the enemies that it calls
    /// This enemy can appear on the battlefield while the summoner is between these two path points. An enemy that
    /// belongs to no group keeps these values, because it only comes when another enemy calls it.
    int firstPoint = AFTER_LAST_POINT, lastPoint = NO_POINT;

    std::string OwnCollectionName() const {
        return Helper::SplitAndStitchString(ToText(classType), /*withSpaces=*/true);
    }
};
std::vector<Enemy> registeredEnemies;

/// Returns the number of the path point with this name, or NO_POINT. Points that only bend the path have no numbers.
int PathPointNumber(const std::string& name) {
    int number = START_POINT;
    for (const auto& point : SceneInfoController::GetPathPoints()) {
        if (point->pathPointType == PathPoint::PathPointType::PathSmooth) continue;
        if (point->name == name) return number;
        ++number;
    }
    return NO_POINT;
}

/// Called for each group that contains this enemy. Extends the time in which the enemy can appear. This time is counted
/// in points of the summoner's path: it lasts from `enemy.firstPoint` to `enemy.lastPoint`.
///
/// - An ambush whose trigger is a point of the path appears when the summoner reaches this point.
/// - A blockage or a tower without a trigger is there from the start.
/// - For all other groups, and for groups with special settings, any time is assumed.
void AddAppearance(const EnemySpawn& group, Enemy& enemy) {
    const bool hasSpecialSettings = group.specialRole != EnemySpecialRole::None || !group.fadeInTrigger.empty() ||
                                    !group.assignedMultiTriggers.empty() || group.spawnOnStart;

    // A group waits for its trigger, an event of the stage. If the event is that the summoner reaches a path point, the
    // trigger has the name of this point.
    const int triggerPoint = PathPointNumber(group.assignedTriggerName);
    const bool isAmbushAtPoint = !hasSpecialSettings && group.spawnMode == Mode::Ambush && triggerPoint != NO_POINT;

    const bool standsOnPath = group.spawnMode == Mode::Blockage || group.spawnMode == Mode::Tower;
    const bool isThereFromStart = !hasSpecialSettings && standsOnPath && group.assignedTriggerName.empty();

    int firstPoint = START_POINT, lastPoint = AFTER_LAST_POINT;  // any time
    if (isAmbushAtPoint) firstPoint = lastPoint = triggerPoint;
    if (isThereFromStart) firstPoint = lastPoint = START_POINT;
    enemy.firstPoint = std::min(enemy.firstPoint, firstPoint);
    enemy.lastPoint = std::max(enemy.lastPoint, lastPoint);
}

/// Unloads the textures of enemies that can no longer appear.
void UnloadEnemiesBehind(int currentPoint) {
    std::set<EnemyClassType> presentClasses;
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) presentClasses.insert(enemy->classType);
    const auto isUnneeded = [&](const Enemy& enemy) {
        return enemy.lastPoint < currentPoint && !presentClasses.contains(enemy.classType);
    };

    // Each enemy has its own collection of textures.
    std::set<std::string> unneededCollections;
    for (const Enemy& enemy : registeredEnemies)
        if (isUnneeded(enemy)) unneededCollections.insert(enemy.OwnCollectionName());
    // Keeps the collections that other enemies also use.
    for (const Enemy& enemy : registeredEnemies)
        if (!isUnneeded(enemy))
            for (const std::string& name : enemy.collectionNames) unneededCollections.erase(name);
    if (unneededCollections.empty()) return;

    std::set<const Collection*> drawnCollections;
    for (const Drawable* drawable : Scene::All<Drawable>()) drawnCollections.insert(drawable->UsedCollection());
    for (const auto& collection : Collection::All())
        if (unneededCollections.contains(collection->Name()) && !drawnCollections.contains(collection.get()))
            collection->UnloadTextures();
}
}  // namespace

/// Clears the list of enemies before a new battle is loaded.
void EnemiesAhead::Clear() { registeredEnemies.clear(); }

/// Registers an enemy template of the stage. Returns true if its textures need not be loaded together with the stage,
/// because the enemy appears later.
bool EnemiesAhead::TryDeferLoading(const Object& enemyTemplate, const std::vector<std::string>& collectionNames) {
    const auto* controller = enemyTemplate.Get<EnemyController>();
    if (!controller || SceneInfoController::isEndless()) return false;  // an endless stage loads them wave by wave
    Enemy enemy{controller->classType, collectionNames};
    for (const auto& group : SceneInfoController::GetEnemySpawns(enemy.classType)) AddAppearance(*group, enemy);
    registeredEnemies.push_back(enemy);
    const bool isNeededAtOnce = enemy.firstPoint <= START_POINT + 1;  // appears at one of the first two points
    return !isNeededAtOnce;
}

/// Called when any trigger fires. If the summoner has reached a path point, which fires a trigger with its name, loads
/// the textures for the next point.
void EnemiesAhead::OnTriggerFired(const std::string& trigger) {
    const int point = PathPointNumber(trigger);
    if (point == NO_POINT) return;
    for (const Enemy& enemy : registeredEnemies)
        if (enemy.firstPoint <= point + 1) Collection::StartLoading(enemy.collectionNames);
    UnloadEnemiesBehind(point);
}
