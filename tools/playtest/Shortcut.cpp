#include "playtest/Shortcut.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "core/Helper.h"
#include "playtest/Arena.h"
#include "playtest/Shipped.h"
#include "records/SceneInfoHandler.h"

namespace fs = std::filesystem;

namespace {
using Stage = SceneInfoData::SceneInfo;

constexpr int MANA_OF_THE_WAY = 2;  // of what she starts with; what the levels give is a little more
constexpr float BEYOND_THE_FIGHT = 40;

bool StandsAt(const EnemySpawn& group, const PathPoint& point, const PathPoint& before) {
    const float x = group.assignedSpawnPos.x;
    return !group.assignedTriggerName.empty() ||
           (x > before.position.x + BEYOND_THE_FIGHT / 2 && x < point.position.x + 2 * BEYOND_THE_FIGHT);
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
    std::erase_if(stage.enemySpawns, [&](const EnemySpawn& group) { return !StandsAt(group, point, before); });
    points = {before, point, goal};
    stage.npcSpawns.clear();
    stage.obstacleSpawns.clear();
    stage.tutorials.clear();
    stage.lockMap = {};
    stage.hasComic = false;
    stage.summonerInitialMana *= MANA_OF_THE_WAY;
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
