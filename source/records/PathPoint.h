#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"

/// A point of the Summoner's path. When she reaches the point, a trigger (a named event) with the point's name fires.
struct PathPoint {
    /// A PathSmooth point only bends the path. It fires no trigger, and neither does the Start.
    NESTED_ENUM(PathPointType, Start, Encounter, End, PathSmooth)

    /// Decides how long the Summoner stays at the point to fight.
    struct StayInBattleCondition {
        NESTED_ENUM(Mode, None, ByTime, ByEnemySpawns, ByTrigger)

        Mode mode = Mode::None;
        float stayTime = 0;
        /// If `mode` is ByEnemySpawns: the Summoner stays until these enemy groups are defeated.
        std::vector<std::string> affectedEnemySpawns;
        /// If `mode` is ByTrigger: the Summoner stays until all of these triggers (named events of the stage) have
        /// fired.
        std::vector<std::string> triggers;
        float moveRangeExpand = 0;
        DESCRIBE(StayInBattleCondition, (), mode, stayTime, affectedEnemySpawns, triggers, moveRangeExpand)
    };

    std::string name;
    std::string id;
    vec3 position{0};
    PathPointType pathPointType = PathPointType::Start;
    /// Added to the Summoner's speed on her way from this point to the next one, in world units per second.
    float speedAdd = 0;
    std::string teleportTo;
    float teleportDelay = 0;
    StayInBattleCondition stayInBattleCond;
    bool hasComic = false;
    std::string comic;
    /// Only for the last point: if set, the mark at the end of the path is hidden until this trigger (a named event of
    /// the stage) fires.
    std::string revealTrigger;
    Tut0Type tutorial0 = Tut0Type::None;
    Unread<Tut1Type> tutorial1;
    DESCRIBE(PathPoint, (), name, id, position, pathPointType, speedAdd, teleportTo, teleportDelay, stayInBattleCond,
             hasComic, comic, revealTrigger, tutorial0, tutorial1)
};
