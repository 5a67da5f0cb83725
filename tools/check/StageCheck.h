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

/// Finds mistakes in a stage: triggers that never fire, unknown classes, conditions that are not active, empty groups,
/// and whatever keeps its battle from ending.
class StageCheck {
    using Text = const std::string&;

public:
    static void Run(const SceneInfoHandler& stored, const ContentCheck::Complain& complain) {
        StageCheck(stored.sceneInfo, complain).Check();
    }
    /// Checks the animated scenes of all levels. A scene is shared by all difficulties, so it is enough if its trigger
    /// fires in one of them.
    static void RunEvents(const AnimEventData& events, const ContentCheck::Complain& complain);

    /// Must be called before all stages are checked. Enemy classes that are missing are reported only once.
    static void BeginAnew() { missed.clear(); }

    // ---- questions about a stage from other checks
    static bool HasBoss(Text level);
    static bool Fires(Text level, Text trigger);
    static void ShowsSomething(const Tutorial& lesson, const ContentCheck::Complain& complain);

private:
    const SceneInfoData::SceneInfo& stage;
    const ContentCheck::Complain& complain;
    std::set<std::string> fired;
    std::map<EnemyClassType, int> loaded;  // how many enemies of each class the stage loads
    std::vector<AnimEventData::AnimEvent> events;
    static inline std::set<EnemyClassType> missed;

    StageCheck(const SceneInfoData::SceneInfo& stage, const ContentCheck::Complain& complain);
    static bool IsOfChallenge(const ContentCheck::Complain& complain);

    void Check();

    /// All triggers and enemy groups that are possible by the time the Summoner stands at a point of her way.
    struct Course {
        std::set<std::string> fired, groups;
    };
    Course CourseUpTo(const PathPoint& point) const;
    static bool WaitsToCome(const EnemySpawn& group);

    // ---- shared by several checks: StageCheck.cpp
    void FireSets(Text name, const std::vector<TriggerSetAND>& sets);
    bool HasPoint(Text name) const;
    bool HasGroup(Text name) const;
    bool HasMembers(Text name) const;
    std::string NearestGroup(Text name) const;
    void Awaits(Text who, Text trigger) const;
    void StandsOnTheGround(Text name, const vec3& place) const { StandsOnTheGround(stage, name, place, complain); }
    static void StandsOnTheGround(const SceneInfoData::SceneInfo& stage, Text name, const vec3& place,
                                  const ContentCheck::Complain& complain);
    /// Checks waiting times in seconds. Each comes with the name of its member.
    void CanBeAwaited(Text who, std::initializer_list<std::pair<const float*, const char*>> times) const;

    // ---- the Summoner's way, units and tutorials: StageCheck.Way.cpp
    void HasAWay() const;
    void HasMeans() const;
    void HasItsMusic() const;
    void HasTale(bool isTold, Text tale) const;
    void LookAtPoint(const PathPoint& point) const;
    void LookAtStay(const PathPoint& point) const;
    bool StandsFartherOn(const PathPoint& point, Text group) const;
    void LookAtDeck() const;
    void LookAtLessons() const;

    // ---- enemy groups and objects on the way: StageCheck.Groups.cpp
    void LookAtGroups() const;
    void LookAtGroup(const EnemySpawn& group) const;
    void HasItsMembers(const EnemySpawn& group) const;
    void CanFall(const EnemySpawn& group) const;
    void Comes(const EnemySpawn& group) const;
    void CallsOthers(const EnemySpawn& group) const;
    void LookAtThings() const;
    void LookAtWaves() const;
};
