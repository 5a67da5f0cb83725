#include "check/StageCheck.h"

#include <cmath>

#include "battlefield/EndlessModeHandler.h"
#include "check/Checks.h"
#include "enemies/EnemyController.h"
#include "engine/data/Log.h"
#include "engine/data/Text.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/XmlManager.h"
#include "things/TrollTrapController.h"

using ContentCheck::Complain;

namespace {
constexpr float PIXELS_A_UNIT = 4;
constexpr float MOST_SECONDS = 300;  // longer waiting times in a battle are mistakes
}  // namespace

StageCheck::StageCheck(const SceneInfoData::SceneInfo& stage, const Complain& complain)
    : stage(stage), complain(complain) {
    for (const PathPoint& point : stage.pathPoints) fired.insert(point.name);
    for (const EnemySpawn& group : stage.enemySpawns) {
        FireSets(group.name, group.triggerSetsAND);
        for (const std::string& call : group.bossState.triggers) fired.insert(group.id + " - " + call);
    }
    for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) FireSets(obstacle.name, obstacle.triggerSetsAND);
    for (const SwitchSpawn& button : stage.switchSpawns) fired.insert(button.asTrigger());
    for (const Tutorial& tutorial : stage.tutorials)
        if (tutorial.asTrigger) fired.insert("TUT - " + tutorial.name);
    if (stage.endlessMode)
        for (int wave = 0; wave < std::ssize(stage.endlessMode->waves); ++wave)
            fired.insert(EndlessModeHandler::TriggerOf(wave));
    if (const auto data = AnimEventData::Load(IsOfChallenge(complain) ? "AnimEventData_ch" : "AnimEventData"))
        if (const auto* scene = data->GetScene(stage.sceneName)) events = scene->animEvents;
    for (const auto& event : events)
        for (const auto& trigger : event.triggers) fired.insert(trigger.id);
    for (const auto& asset : stage.gameAssets) {
        const Object* model = Templates::Load(asset.TemplatePath());
        if (model && model->Get<TrollTrapController>()) ++loaded[EnemyClassType::Troll_Trap];
        if (const auto* enemy = model ? model->Get<EnemyController>() : nullptr) ++loaded[enemy->classType];
    }
}

bool StageCheck::HasBoss(Text level) {
    const auto stored = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/Story/Easy/" + level);
    return !stored || std::ranges::any_of(stored->sceneInfo.gameAssets, [](const auto& asset) {
        const Object* model = asset.path == "Enemy/" ? Templates::Load(asset.TemplatePath()) : nullptr;
        const auto* enemy = model ? model->Get<EnemyController>() : nullptr;
        return enemy && enemy->IsBoss();
    });
}

bool StageCheck::Fires(Text level, Text trigger) {
    const auto stored = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/Story/Easy/" + level);
    const Complain nobody([](auto&&...) {});
    return !stored || StageCheck(stored->sceneInfo, nobody).fired.contains(trigger);
}

bool StageCheck::IsOfChallenge(const Complain& complain) {
    return complain.File().starts_with("Levels/Challenge/") || complain.File().starts_with("Data/AnimEventData_ch");
}

void StageCheck::Check() {
    HasAWay();
    HasMeans();
    HasItsMusic();
    Checks::NoneTwice(stage.pathPoints, &PathPoint::name, "path points", complain);
    for (const PathPoint& point : stage.pathPoints) LookAtPoint(point);
    LookAtGroups();
    LookAtThings();
    LookAtWaves();
    LookAtDeck();
    LookAtLessons();
}

void StageCheck::FireSets(Text name, const std::vector<TriggerSetAND>& sets) {
    for (std::size_t i = 0; i < sets.size(); ++i) {
        fired.insert(name + " T-" + std::to_string(i));
        bool isOn = sets[i].isActive;
        for (const TriggerSet& condition : sets[i].triggerSets) isOn = isOn && condition.isActive;
        if (!isOn) complain.About(name, "a condition of \"{}\" is not active", name);
    }
}

StageCheck::Course StageCheck::CourseUpTo(const PathPoint& point) const {
    Course course;
    for (const PathPoint& before : stage.pathPoints) {
        course.fired.insert(before.name);
        if (&before == &point) break;
    }
    const auto isReleased = [&](const auto& record, Text trigger) {
        return course.fired.contains(trigger) ||
               std::ranges::any_of(record.assignedMultiTriggers, [&](const MultiTriggers& set) {
                   return std::ranges::all_of(set.triggers, [&](Text one) { return course.fired.contains(one); });
               });
    };
    const auto fire = [&](Text name, const std::vector<TriggerSetAND>& sets) {
        for (std::size_t i = 0; i < sets.size(); ++i) course.fired.insert(name + " T-" + std::to_string(i));
    };
    // Triggers and groups release each other, so repeat until nothing new is added.
    for (std::size_t before = 0, now = 1; before != now; now = course.fired.size() + course.groups.size()) {
        before = course.fired.size() + course.groups.size();
        for (const EnemySpawn& group : stage.enemySpawns) {
            const bool isThere = group.specialRole != EnemySpecialRole::Reinforcement &&
                                 (!WaitsToCome(group) || isReleased(group, group.assignedTriggerName));
            if (group.disabled || !(isThere || course.groups.contains(group.name))) continue;
            course.groups.insert(group.name);
            course.groups.insert(group.reinforcements.begin(), group.reinforcements.end());
            course.groups.insert(group.assignedTriggerName2);  // some groups turn into another one
            fire(group.name, group.triggerSetsAND);
            for (const std::string& call : group.bossState.triggers) course.fired.insert(group.id + " - " + call);
        }
        for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) fire(obstacle.name, obstacle.triggerSetsAND);
        for (const SwitchSpawn& button : stage.switchSpawns)
            if (course.fired.contains(button.activateTrigger)) course.fired.insert(button.asTrigger());
        for (const Tutorial& tutorial : stage.tutorials)
            if (course.fired.contains(tutorial.triggerName)) course.fired.insert("TUT - " + tutorial.name);
        for (const AnimEventData::AnimEvent& event : events)
            if (isReleased(event, event.assignedTrigger))
                for (const auto& trigger : event.triggers) course.fired.insert(trigger.id);
    }
    return course;
}

bool StageCheck::WaitsToCome(const EnemySpawn& group) {
    return (group.spawnMode == EnemySpawnMode::Ambush || group.spawnMode == EnemySpawnMode::Chaser) &&
           !group.MultiSpawnHasClass(EnemyClassType::Troll_Trap);  // traps are there from the start
}

bool StageCheck::HasPoint(Text name) const { return std::ranges::count(stage.pathPoints, name, &PathPoint::name) > 0; }

bool StageCheck::HasGroup(Text name) const {
    return std::ranges::any_of(stage.enemySpawns,
                               [&](const EnemySpawn& group) { return group.name == name && !group.disabled; });
}

bool StageCheck::HasMembers(Text name) const {
    return std::ranges::any_of(stage.enemySpawns, [&](const EnemySpawn& group) {
        return group.name == name && (group.TotalSpawnCount() > 0 || !group.manualEnemySets.empty());
    });
}

std::string StageCheck::NearestGroup(Text name) const {
    std::vector<std::string> names;
    for (const EnemySpawn& group : stage.enemySpawns) names.push_back(group.name);
    return SuggestNearest(name, names);
}

void StageCheck::Awaits(Text who, Text trigger) const {
    if (trigger.empty() || fired.contains(trigger) || trigger.starts_with("tut")) return;
    complain.About(trigger, "\"{}\" waits for \"{}\", which nobody fires{}", who, trigger,
                   SuggestNearest(trigger, {fired.begin(), fired.end()}));
}

void StageCheck::StandsOnTheGround(const SceneInfoData::SceneInfo& stage, Text name, const vec3& place,
                                   const Complain& complain) {
    const float right = stage.terrainSize.width / PIXELS_A_UNIT / 2, top = stage.terrainSize.height / PIXELS_A_UNIT / 2;
    if (std::abs(place.x) > right || std::abs(place.z) > top)
        complain.About(place, "\"{}\" is at {} {}, and the ground ends at {} {}", name, place.x, place.z, right, top);
    if (place.y != 0)
        complain.About(place, "\"{}\" is {} above the ground: set only x and z of its position", name, place.y);
}

void StageCheck::CanBeAwaited(Text who, std::initializer_list<std::pair<const float*, const char*>> times) const {
    for (const auto& [time, name] : times)
        if (*time < 0 || *time > MOST_SECONDS)
            complain.About(*time, "\"{}\" cannot wait {} seconds: change its {}", who, *time, name);
}
