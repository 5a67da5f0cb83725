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

/// What a stage's author has written and would wait for in vain: nobody fires the trigger, there is no such class, the
/// condition is switched off, nobody is there. And what would make its battle endless.
class StageCheck {
    using Text = const std::string&;

public:
    static void Run(const SceneInfoHandler& stored, const ContentCheck::Complain& complain) {
        StageCheck(stored.sceneInfo, complain).Check();
    }
    /// The little scenes stand once for all difficulties, so one of them is enough to begin an event.
    static void RunEvents(const AnimEventData& events, const ContentCheck::Complain& complain);

    /// Before all stages are looked at: what all of them miss is told once.
    static void BeginAnew() { missed.clear(); }

    /// Of others who speak of a stage.
    static bool HasBoss(Text level);
    static bool Fires(Text level, Text trigger);
    static void ShowsSomething(const Tutorial& lesson, const ContentCheck::Complain& complain);

private:
    const SceneInfoData::SceneInfo& stage;
    const ContentCheck::Complain& complain;
    std::set<std::string> fired;
    std::map<EnemyClassType, int> loaded;  // how many there can be at once
    std::vector<AnimEventData::AnimEvent> events;
    static inline std::set<EnemyClassType> missed;

    StageCheck(const SceneInfoData::SceneInfo& stage, const ContentCheck::Complain& complain);
    static bool IsOfChallenge(const ContentCheck::Complain& complain);

    void Check();

    /// What can have happened while she stands at a point of her way.
    struct Course {
        std::set<std::string> fired, groups;
    };
    Course CourseUpTo(const PathPoint& point) const;
    static bool WaitsToCome(const EnemySpawn& group);

    // ---- what several ask: StageCheck.cpp
    void FireSets(Text name, const std::vector<TriggerSetAND>& sets);
    bool HasPoint(Text name) const;
    bool HasGroup(Text name) const;
    bool HasMembers(Text name) const;
    std::string NearestGroup(Text name) const;
    void Awaits(Text who, Text trigger) const;
    void StandsOnTheGround(Text name, const vec3& place) const { StandsOnTheGround(stage, name, place, complain); }
    static void StandsOnTheGround(const SceneInfoData::SceneInfo& stage, Text name, const vec3& place,
                                  const ContentCheck::Complain& complain);
    /// Seconds of somebody, each with its name.
    void CanBeAwaited(Text who, std::initializer_list<std::pair<const float*, const char*>> times) const;

    // ---- her way, and whom she has: StageCheck.Way.cpp
    void HasAWay() const;
    void HasMeans() const;
    void HasItsMusic() const;
    void HasTale(bool isTold, Text tale) const;
    void LookAtPoint(const PathPoint& point) const;
    void LookAtStay(const PathPoint& point) const;
    bool StandsFartherOn(const PathPoint& point, Text group) const;
    void LookAtDeck() const;
    void LookAtLessons() const;

    // ---- whom and what she meets: StageCheck.Groups.cpp
    void LookAtGroups() const;
    void LookAtGroup(const EnemySpawn& group) const;
    void HasItsMembers(const EnemySpawn& group) const;
    void CanFall(const EnemySpawn& group) const;
    void Comes(const EnemySpawn& group) const;
    void CallsOthers(const EnemySpawn& group) const;
    void LookAtThings() const;
    void LookAtWaves() const;
};
