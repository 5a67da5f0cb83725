#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"

/// A point of the way that the Summoner walks. Its name is a trigger that fires when she gets there.
struct PathPoint {
    /// PathSmooth only bends the way.
    NESTED_ENUM(PathPointType, Start, Encounter, End, PathSmooth)

    /// How long she stays to fight.
    struct StayInBattleCondition {
        NESTED_ENUM(Mode, None, ByTime, ByEnemySpawns, ByTrigger)

        Mode mode = Mode::None;
        float stayTime = 0;
        std::vector<std::string> affectedEnemySpawns;  // that must be defeated
        std::vector<std::string> triggers;             // any of which lets her go
        float moveRangeExpand = 0;
        DESCRIBE(StayInBattleCondition, (), mode, stayTime, affectedEnemySpawns, triggers, moveRangeExpand)
    };

    std::string name;
    std::string id;
    vec3 position{0};
    PathPointType pathPointType = PathPointType::Start;
    float speedAdd = 0;  // for the way from here on
    std::string teleportTo;
    float teleportDelay = 0;
    StayInBattleCondition stayInBattleCond;
    bool hasComic = false;
    std::string comic;
    std::string revealTrigger;  // of the goal, which is hidden until then
    Tut0Type tutorial0 = Tut0Type::None;
    Unread<Tut1Type> tutorial1;
    DESCRIBE(PathPoint, (), name, id, position, pathPointType, speedAdd, teleportTo, teleportDelay, stayInBattleCond,
             hasComic, comic, revealTrigger, tutorial0, tutorial1)
};
