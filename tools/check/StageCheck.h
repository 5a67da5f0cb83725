#pragma once

#include <initializer_list>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/data/ContentCheck.h"
#include "records/AnimEventData.h"
#include "records/SceneInfoHandler.h"

/// Finds mistakes in a stage, such as triggers that never fire, unknown classes, empty groups, and battles that could
/// never end.
class StageCheck {
    using Text = const std::string&;

public:
    /// Checks the stage, and calls `complain` for each mistake.
    static void Run(const SceneInfoHandler& stageFile, const ContentCheck::FaultReporter& complain) {
        StageCheck(stageFile.sceneInfo, complain).Check();
    }
    /// Checks the animated scenes of all levels. A scene is shared by all difficulties, so it is enough if its trigger
    /// fires in one of them.
    static void CheckAnimatedScenes(const AnimEventData& events, const ContentCheck::FaultReporter& complain);

    /// Must be called before all stages are checked again. A missing enemy class is reported only for the first stage.
    static void ForgetReportedClasses() { reportedMissingClasses.clear(); }

    // ---- for the checks of other records
    /// Whether the level has a boss. Also true if there is no such level, because another check reports that.
    static bool HasBoss(Text level);
    /// Whether the trigger can fire in the level. Also true if there is no such level.
    static bool FiresTrigger(Text level, Text trigger);
    static void CheckTutorialPages(const Tutorial& tutorial, const ContentCheck::FaultReporter& complain);

private:
    const SceneInfoData::SceneInfo& stage;
    const ContentCheck::FaultReporter& complain;
    std::set<std::string> possibleTriggers;            // all triggers that can fire in the stage
    std::map<EnemyClassType, int> loadedEnemyCounts;   // how many enemies of each class the stage loads
    std::vector<AnimEventData::AnimEvent> animEvents;  // the events of the stage's animated scene
    static inline std::set<EnemyClassType> reportedMissingClasses;

    StageCheck(const SceneInfoData::SceneInfo& stage, const ContentCheck::FaultReporter& complain);
    /// Whether the checked file belongs to the challenges, not to the story.
    static bool IsChallengeFile(const ContentCheck::FaultReporter& complain);

    void Check();

    /// The triggers that can have fired, and the enemy groups that can have come, when the Summoner reaches a point.
    struct ReachableEvents {
        std::set<std::string> triggers, groups;
    };
    ReachableEvents ReachableUpTo(const PathPoint& point) const;
    static bool SpawnsOnTrigger(const EnemySpawn& group);

    // ---- shared by several checks: StageCheck.cpp
    /// Adds the triggers that fire when a group or an obstacle meets its conditions, such as "Gate T-0".
    void AddConditionTriggers(Text ownerName, const std::vector<TriggerSetAND>& conditionSets);
    bool HasPathPoint(Text name) const;
    bool HasGroup(Text name) const;
    bool GroupHasMembers(Text name) const;
    /// Returns the end of a message, such as "; Wolves?". Returns "" if no group has a similar name.
    std::string SuggestGroupName(Text name) const;
    void CheckTriggerFires(Text waitingName, Text trigger) const;
    void CheckPosition(Text name, const vec3& position) const { CheckPosition(stage, name, position, complain); }
    static void CheckPosition(const SceneInfoData::SceneInfo& stage, Text name, const vec3& position,
                              const ContentCheck::FaultReporter& complain);
    /// Checks waiting times in seconds. Each comes with the name of its member.
    void CheckWaitingTimes(Text ownerName,
                           std::initializer_list<std::pair<const float*, const char*>> timesAndMembers) const;

    // ---- the Summoner's path, music, units and tutorials: StageCheck.Way.cpp
    void CheckStartAndEnd() const;
    void CheckSummonerHealthAndMana() const;
    void CheckMusic() const;
    void CheckComic(bool isComicShown, Text comicId) const;
    void CheckPathPoint(const PathPoint& point) const;
    void CheckStayCondition(const PathPoint& point) const;
    bool GroupStandsFartherOn(const PathPoint& point, Text groupName) const;
    void CheckUnitsAndSkills() const;
    void CheckTutorialsAndCamera() const;

    // ---- enemy groups and objects on the battlefield: StageCheck.Groups.cpp
    void CheckGroups() const;
    void CheckGroup(const EnemySpawn& group) const;
    void CheckGroupMembers(const EnemySpawn& group) const;
    void CheckDeathConditions(const EnemySpawn& group) const;
    void CheckGroupAppears(const EnemySpawn& group) const;
    void CheckReinforcements(const EnemySpawn& group) const;
    void CheckStageObjects() const;
    void CheckWaves() const;
};
