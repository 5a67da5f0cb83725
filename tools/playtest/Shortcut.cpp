#include "playtest/Shortcut.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "playtest/Arena.h"
#include "playtest/ShippedContent.h"
#include "records/Helper.Lists.h"
#include "records/SceneInfoHandler.h"

namespace fs = std::filesystem;

namespace {
using Stage = SceneInfoData::SceneInfo;

constexpr int MANA_PER_FIGHT = 45;       // what a player usually gains in each fight and does not spend
constexpr float SPACE_AFTER_FIGHT = 40;  // in world units

/// Whether an enemy group belongs to the fight at this point. A group without a trigger does if it stands near the
/// point, any other group unless its trigger is another point.
bool BelongsToFight(const EnemySpawn& group, const std::vector<PathPoint>& points, const PathPoint& fightPoint) {
    const float x = group.assignedSpawnPos.x;
    if (group.assignedTriggerName.empty())
        return x > std::prev(&fightPoint)->position.x + SPACE_AFTER_FIGHT / 2 &&
               x < fightPoint.position.x + 2 * SPACE_AFTER_FIGHT;
    const PathPoint* triggerPoint = Helper::FindByMember(points, &PathPoint::name, group.assignedTriggerName);
    return !triggerPoint || triggerPoint == &fightPoint;
}

/// Removes everything from the stage except the fight at this point. The Summoner starts at the point before it, and
/// wins when she comes to a goal behind it. She also has the mana that a player usually saves in the earlier fights.
void ReduceToFight(const std::string& fightPointName, Stage& stage) {
    std::vector<PathPoint>& points = stage.pathPoints;
    const auto found = std::ranges::find(points, fightPointName, &PathPoint::name);
    if (found == points.end() || found == points.begin())
        throw std::runtime_error("the Summoner's path has no point \"" + fightPointName + "\" after its start");
    PathPoint startPoint = *std::prev(found), goal = points.back();
    startPoint.pathPointType = PathPoint::PathPointType::Start;
    startPoint.stayInBattleCond = {};
    startPoint.teleportTo.clear();
    startPoint.speedAdd = 0;
    startPoint.name = "Start";
    const bool isGoalNext = std::next(found) + 1 == points.end();
    if (!isGoalNext) goal.position = found->position + vec3(SPACE_AFTER_FIGHT, 0, 0);
    const PathPoint fightPoint = *found;
    const auto earlierFights =
        std::ranges::count(points.begin(), found, PathPoint::PathPointType::Encounter, &PathPoint::pathPointType);
    stage.summonerInitialMana += MANA_PER_FIGHT * static_cast<int>(earlierFights);
    std::erase_if(stage.enemySpawns, [&](const EnemySpawn& group) { return !BelongsToFight(group, points, *found); });
    points = {startPoint, fightPoint, goal};
    stage.npcSpawns.clear();
    stage.obstacleSpawns.clear();
    stage.tutorials.clear();
    stage.lockMap = {};
    stage.hasComic = false;
}
}  // namespace

/// Creates a copy of the game's content in which the battle's level consists of a single fight. All files but that of
/// the stage are links to the originals.
fs::path MakeSingleFightContent(const fs::path& content, const Battle& battle, const fs::path& folder) {
    const fs::path contentCopy = folder / "content",
                   stageFile = fs::path("Levels") / battle.mode / battle.difficulty / (battle.level + ".xml");
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(content)) {
        const fs::path copiedPath = contentCopy / fs::relative(entry.path(), content);
        if (entry.is_directory())
            fs::create_directories(copiedPath);
        else if (copiedPath != contentCopy / stageFile)
            fs::create_symlink(entry.path(), copiedPath);
    }
    auto stage = ShippedContent::Read<SceneInfoHandler>(stageFile);
    ReduceToFight(battle.onlyFight, stage.sceneInfo);
    std::ofstream(contentCopy / stageFile) << ToXml(stage);
    return contentCopy;
}
