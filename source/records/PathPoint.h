#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"

/// A point of the Summoner's path. When she reaches the point, a trigger (a named event) with the point's name fires.
struct PathPoint {
    /// A PathSmooth point only bends the path. Nothing happens there.
    NESTED_ENUM(PathPointType, Start, Encounter, End, PathSmooth)

    /// Decides how long the Summoner stays at the point to fight.
    struct StayInBattleCondition {
        NESTED_ENUM(Mode, None, ByTime, ByEnemySpawns, ByTrigger)

        Mode mode = Mode::None;
        float stayTime = 0;
        std::vector<std::string> affectedEnemySpawns;  // the Summoner stays until these enemy groups are defeated
        std::vector<std::string> triggers;             // the Summoner walks on when all of these triggers have fired
        float moveRangeExpand = 0;
        DESCRIBE(StayInBattleCondition, (), mode, stayTime, affectedEnemySpawns, triggers, moveRangeExpand)
    };

    std::string name;
    std::string id;
    vec3 position{0};
    PathPointType pathPointType = PathPointType::Start;
    float speedAdd = 0;  // added to the Summoner's speed from this point on
    std::string teleportTo;
    float teleportDelay = 0;
    StayInBattleCondition stayInBattleCond;
    bool hasComic = false;
    std::string comic;
    std::string revealTrigger;  // hides the end of the path until this trigger fires
    Tut0Type tutorial0 = Tut0Type::None;
    Unread<Tut1Type> tutorial1;
    DESCRIBE(PathPoint, (), name, id, position, pathPointType, speedAdd, teleportTo, teleportDelay, stayInBattleCond,
             hasComic, comic, revealTrigger, tutorial0, tutorial1)
};
