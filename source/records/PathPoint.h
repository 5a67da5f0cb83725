#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/TutorialTypes.h"

/// A point of the path along which the Summoner, the hero of the battle, walks. When she reaches the point, a trigger
/// (a named event of the stage) with the point's name fires.
struct PathPoint {
    /// Reaching a point fires a trigger (a named event of the stage), except for the types Start and PathSmooth. A
    /// PathSmooth point only bends the path.
    NESTED_ENUM(PathPointType, Start, Encounter, End, PathSmooth)

    /// Decides how long the Summoner, the hero of the battle, stays at the point to fight.
    struct StayInBattleCondition {
        NESTED_ENUM(Mode, None, ByTime, ByEnemySpawns, ByTrigger)

        Mode mode = Mode::None;
        float stayTime = 0;
        /// For the mode ByEnemySpawns: the enemy groups that must be defeated before the Summoner (the hero) walks on.
        std::vector<std::string> affectedEnemySpawns;
        /// For the mode ByTrigger: the events of the stage that must all have happened before the Summoner (the hero)
        /// walks on.
        std::vector<std::string> triggers;
        float moveRangeExpand = 0;
        DESCRIBE(StayInBattleCondition, (), mode, stayTime, affectedEnemySpawns, triggers, moveRangeExpand)
    };

    std::string name;
    std::string id;
    vec3 position{0};
    PathPointType pathPointType = PathPointType::Start;
    /// World units per second that are added to the speed of the Summoner (the hero) between this point and the next
    /// one.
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
