#include "playtest/Shortcut.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "playtest/Arena.h"
#include "playtest/Shipped.h"
#include "records/Helper.Lists.h"
#include "records/SceneInfoHandler.h"

namespace fs = std::filesystem;

namespace {
using Stage = SceneInfoData::SceneInfo;

constexpr int MANA_OF_A_FIGHT = 45;  // mana that a player usually keeps after each fight on the way
constexpr float BEYOND_THE_FIGHT = 40;

/// Whether an enemy group belongs to the fight at this point. Groups that another point triggers do not.
bool IsThere(const EnemySpawn& group, const std::vector<PathPoint>& points, const PathPoint& point) {
    const float x = group.assignedSpawnPos.x;
    if (group.assignedTriggerName.empty())
        return x > std::prev(&point)->position.x + BEYOND_THE_FIGHT / 2 && x < point.position.x + 2 * BEYOND_THE_FIGHT;
    const PathPoint* wakes = Helper::FindByMember(points, &PathPoint::name, group.assignedTriggerName);
    return !wakes || wakes == &point;
}

void KeepOnly(const std::string& fight, Stage& stage) {
    std::vector<PathPoint>& points = stage.pathPoints;
    const auto at = std::ranges::find(points, fight, &PathPoint::name);
    if (at == points.end() || at == points.begin()) throw std::runtime_error("the way has no point \"" + fight + "\"");
    PathPoint before = *std::prev(at), goal = points.back();
    before.pathPointType = PathPoint::PathPointType::Start;
    before.stayInBattleCond = {};
    before.teleportTo.clear();
    before.speedAdd = 0;
    before.name = "Start";
    if (std::next(at) + 1 != points.end()) goal.position = at->position + vec3(BEYOND_THE_FIGHT, 0, 0);
    const PathPoint point = *at;
    const auto fights =
        std::ranges::count(points.begin(), at, PathPoint::PathPointType::Encounter, &PathPoint::pathPointType);
    stage.summonerInitialMana += MANA_OF_A_FIGHT * static_cast<int>(fights);
    std::erase_if(stage.enemySpawns, [&](const EnemySpawn& group) { return !IsThere(group, points, *at); });
    points = {before, point, goal};
    stage.npcSpawns.clear();
    stage.obstacleSpawns.clear();
    stage.tutorials.clear();
    stage.lockMap = {};
    stage.hasComic = false;
}
}  // namespace

fs::path Shortcut(const fs::path& content, const Battle& battle, const fs::path& folder) {
    const fs::path copy = folder / "content",
                   stageFile = fs::path("Levels") / battle.mode / battle.difficulty / (battle.level + ".xml");
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(content)) {
        const fs::path here = copy / fs::relative(entry.path(), content);
        if (entry.is_directory())
            fs::create_directories(here);
        else if (here != copy / stageFile)
            fs::create_symlink(entry.path(), here);
    }
    auto stage = Shipped::Read<SceneInfoHandler>(stageFile);
    KeepOnly(battle.fight, stage.sceneInfo);
    std::ofstream(copy / stageFile) << ToXml(stage);
    return copy;
}
