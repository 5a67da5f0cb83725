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

/// Path points have numbers, beginning with START. Points that only bend the path have none.
constexpr int START = 0, NO_POINT = -1, ANY_TIME = std::numeric_limits<int>::max();

struct Enemy {
    EnemyClassType classType;
    std::vector<std::string> pictures;  // including those of the enemies that it calls
    /// The numbers of the points where the summoner meets this enemy. An enemy that belongs to no group is called by
    /// another one.
    int first = ANY_TIME, last = NO_POINT;

    std::string Figure() const { return Helper::SplitAndStitchString(ToText(classType), true); }
};
std::vector<Enemy> enemies;

int PointNamed(const std::string& name) {
    int number = START;
    for (const auto& point : SceneInfoController::GetPathPoints()) {
        if (point->pathPointType == PathPoint::PathPointType::PathSmooth) continue;
        if (point->name == name) return number;
        ++number;
    }
    return NO_POINT;
}

void Note(const EnemySpawn& group, Enemy& enemy) {
    const bool isPlain = group.specialRole == EnemySpecialRole::None && group.fadeInTrigger.empty() &&
                         group.assignedMultiTriggers.empty() && !group.spawnOnStart;
    const int point = PointNamed(group.assignedTriggerName);
    const bool waitsOnTheWay = isPlain && group.assignedTriggerName.empty() &&
                               (group.spawnMode == Mode::Blockage || group.spawnMode == Mode::Tower);
    const bool comesAtPoint = isPlain && group.spawnMode == Mode::Ambush && point != NO_POINT;
    enemy.first = std::min(enemy.first, comesAtPoint ? point : START);
    enemy.last = std::max(enemy.last, comesAtPoint ? point : waitsOnTheWay ? START : ANY_TIME);
}

void MakeRoom(int point) {
    std::set<EnemyClassType> present;
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) present.insert(enemy->classType);
    std::set<std::string> gone;
    const auto isGone = [&](const Enemy& enemy) { return enemy.last < point && !present.contains(enemy.classType); };
    for (const Enemy& enemy : enemies)
        if (isGone(enemy)) gone.insert(enemy.Figure());
    for (const Enemy& enemy : enemies)
        if (!isGone(enemy))
            for (const std::string& picture : enemy.pictures) gone.erase(picture);
    if (gone.empty()) return;

    std::set<const Collection*> shown;
    for (const Drawable* drawable : Scene::All<Drawable>()) shown.insert(drawable->UsedCollection());
    for (const auto& collection : Collection::All())
        if (gone.contains(collection->Name()) && !shown.contains(collection.get())) collection->UnloadTextures();
}
}  // namespace

void EnemiesAhead::Forget() { enemies.clear(); }

bool EnemiesAhead::ComesLater(const Object& model, const std::vector<std::string>& pictures) {
    const auto* controller = model.Get<EnemyController>();
    if (!controller || SceneInfoController::isEndless()) return false;
    Enemy enemy{controller->classType, pictures};
    for (const auto& group : SceneInfoController::GetEnemySpawns(enemy.classType)) Note(*group, enemy);
    enemies.push_back(enemy);
    return enemy.first > START + 1;
}

void EnemiesAhead::Reach(const std::string& trigger) {
    const int point = PointNamed(trigger);
    if (point == NO_POINT) return;
    for (const Enemy& enemy : enemies)
        if (enemy.first <= point + 1) Collection::StartLoading(enemy.pictures);
    MakeRoom(point);
}
