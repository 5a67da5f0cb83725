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

using ContentCheck::FaultReporter;

namespace {
constexpr float PIXELS_PER_UNIT = 4;        // pixels of the ground's picture for each unit of distance
constexpr float MAX_WAITING_SECONDS = 300;  // longer waiting times in a battle are mistakes
}  // namespace

/// Collects all triggers that can fire in the stage, and counts the enemies that it loads.
StageCheck::StageCheck(const SceneInfoData::SceneInfo& stage, const FaultReporter& complain)
    : stage(stage), complain(complain) {
    for (const PathPoint& point : stage.pathPoints) possibleTriggers.insert(point.name);
    for (const EnemySpawn& group : stage.enemySpawns) {
        AddConditionTriggers(group.name, group.triggerSetsAND);
        for (const std::string& bossTrigger : group.bossState.triggers)
            possibleTriggers.insert(group.id + " - " + bossTrigger);
    }

    for (const ObstacleSpawn& obstacle : stage.obstacleSpawns)
        AddConditionTriggers(obstacle.name, obstacle.triggerSetsAND);
    for (const SwitchSpawn& switchSpawn : stage.switchSpawns) possibleTriggers.insert(switchSpawn.asTrigger());
    for (const Tutorial& tutorial : stage.tutorials)
        if (tutorial.asTrigger) possibleTriggers.insert("TUT - " + tutorial.name);
    if (stage.endlessMode)
        for (int waveIndex = 0; waveIndex < std::ssize(stage.endlessMode->waves); ++waveIndex)
            possibleTriggers.insert(EndlessModeHandler::TriggerOf(waveIndex));

    if (const auto data = AnimEventData::Load(IsChallengeFile(complain) ? "AnimEventData_ch" : "AnimEventData"))
        if (const auto* scene = data->GetScene(stage.sceneName)) animEvents = scene->animEvents;
    for (const auto& event : animEvents)
        for (const auto& trigger : event.triggers) possibleTriggers.insert(trigger.id);

    for (const auto& asset : stage.gameAssets) {
        const Object* prefab = Templates::Load(asset.TemplatePath());
        if (prefab && prefab->Get<TrollTrapController>()) ++loadedEnemyCounts[EnemyClassType::Troll_Trap];
        if (const auto* prefabEnemy = prefab ? prefab->Get<EnemyController>() : nullptr)
            ++loadedEnemyCounts[prefabEnemy->classType];
    }
}

/// Whether the level has a boss. Also true if the level does not exist, because that is reported by another check.
bool StageCheck::HasBoss(Text level) {
    const auto stageFile = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/Story/Easy/" + level);
    return !stageFile || std::ranges::any_of(stageFile->sceneInfo.gameAssets, [](const auto& asset) {
        const Object* prefab = asset.path == "Enemy/" ? Templates::Load(asset.TemplatePath()) : nullptr;
        const auto* prefabEnemy = prefab ? prefab->Get<EnemyController>() : nullptr;
        return prefabEnemy && prefabEnemy->IsBoss();
    });
}

/// Whether the trigger can fire in the level. Also true if the level does not exist.
bool StageCheck::FiresTrigger(Text level, Text trigger) {
    const auto stageFile = XmlManager::LoadInstanceAsXml<SceneInfoHandler>("Levels/Story/Easy/" + level);
    const FaultReporter ignoreFaults([](auto&&...) {});
    return !stageFile || StageCheck(stageFile->sceneInfo, ignoreFaults).possibleTriggers.contains(trigger);
}

bool StageCheck::IsChallengeFile(const FaultReporter& complain) {
    return complain.File().starts_with("Levels/Challenge/") || complain.File().starts_with("Data/AnimEventData_ch");
}

void StageCheck::Check() {
    CheckStartAndEnd();
    CheckSummonerHealthAndMana();
    CheckMusic();
    Checks::ReportDuplicates(stage.pathPoints, &PathPoint::name, "path points", complain);
    for (const PathPoint& point : stage.pathPoints) CheckPathPoint(point);
    CheckGroups();
    CheckStageObjects();
    CheckWaves();
    CheckUnitsAndSkills();
    CheckTutorialsAndCamera();
}

/// Adds the triggers that a group or an obstacle fires when one of its sets of conditions is met: "Gate T-0" for the
/// first set of "Gate". Reports inactive conditions, because they are never met.
void StageCheck::AddConditionTriggers(Text ownerName, const std::vector<TriggerSetAND>& conditionSets) {
    for (std::size_t i = 0; i < conditionSets.size(); ++i) {
        possibleTriggers.insert(ownerName + " T-" + std::to_string(i));
        bool isActive = conditionSets[i].isActive;
        for (const TriggerSet& condition : conditionSets[i].triggerSets) isActive = isActive && condition.isActive;
        if (!isActive) complain.About(ownerName, "a condition of \"{}\" is not active", ownerName);
    }
}

/// Returns the triggers that can have fired, and the enemy groups that can have come, when the Summoner reaches this
/// point.
StageCheck::ReachableEvents StageCheck::ReachableUpTo(const PathPoint& point) const {
    ReachableEvents reachable;
    for (const PathPoint& passedPoint : stage.pathPoints) {
        reachable.triggers.insert(passedPoint.name);
        if (&passedPoint == &point) break;
    }

    // Whether a group or an event can start: either its trigger can have fired, or all triggers of one of its sets.
    const auto isTriggered = [&](const auto& waitingRecord, Text trigger) {
        return reachable.triggers.contains(trigger) ||
               std::ranges::any_of(waitingRecord.assignedMultiTriggers, [&](const MultiTriggers& set) {
                   return std::ranges::all_of(set.triggers,
                                              [&](Text setTrigger) { return reachable.triggers.contains(setTrigger); });
               });
    };
    const auto addConditionTriggers = [&](Text ownerName, const std::vector<TriggerSetAND>& conditionSets) {
        for (std::size_t i = 0; i < conditionSets.size(); ++i)
            reachable.triggers.insert(ownerName + " T-" + std::to_string(i));
    };

    // Triggers and groups release each other, so repeat until nothing new is added. The first values of the counts only
    // let the loop begin.
    for (std::size_t previousCount = 0, count = 1; previousCount != count;
         count = reachable.triggers.size() + reachable.groups.size()) {
        previousCount = reachable.triggers.size() + reachable.groups.size();
        for (const EnemySpawn& group : stage.enemySpawns) {
            const bool appearsByItself = group.specialRole != EnemySpecialRole::Reinforcement &&
                                         (!SpawnsOnTrigger(group) || isTriggered(group, group.assignedTriggerName));
            if (group.disabled || !(appearsByItself || reachable.groups.contains(group.name))) continue;
            reachable.groups.insert(group.name);
            reachable.groups.insert(group.reinforcements.begin(), group.reinforcements.end());
            reachable.groups.insert(group.assignedTriggerName2);  // some groups turn into another one
            addConditionTriggers(group.name, group.triggerSetsAND);
            for (const std::string& bossTrigger : group.bossState.triggers)
                reachable.triggers.insert(group.id + " - " + bossTrigger);
        }

        for (const ObstacleSpawn& obstacle : stage.obstacleSpawns)
            addConditionTriggers(obstacle.name, obstacle.triggerSetsAND);
        for (const SwitchSpawn& switchSpawn : stage.switchSpawns)
            if (reachable.triggers.contains(switchSpawn.activateTrigger))
                reachable.triggers.insert(switchSpawn.asTrigger());
        for (const Tutorial& tutorial : stage.tutorials)
            if (reachable.triggers.contains(tutorial.triggerName)) reachable.triggers.insert("TUT - " + tutorial.name);
        for (const AnimEventData::AnimEvent& event : animEvents)
            if (isTriggered(event, event.assignedTrigger))
                for (const auto& trigger : event.triggers) reachable.triggers.insert(trigger.id);
    }
    return reachable;
}

/// Whether the group is an Ambush or a Chaser, which appear only when their trigger fires.
bool StageCheck::SpawnsOnTrigger(const EnemySpawn& group) {
    return (group.spawnMode == EnemySpawnMode::Ambush || group.spawnMode == EnemySpawnMode::Chaser) &&
           !group.MultiSpawnHasClass(EnemyClassType::Troll_Trap);  // traps are there from the start
}

bool StageCheck::HasPathPoint(Text name) const {
    return std::ranges::count(stage.pathPoints, name, &PathPoint::name) > 0;
}

bool StageCheck::HasGroup(Text name) const {
    return std::ranges::any_of(stage.enemySpawns,
                               [&](const EnemySpawn& group) { return group.name == name && !group.disabled; });
}

bool StageCheck::GroupHasMembers(Text name) const {
    return std::ranges::any_of(stage.enemySpawns, [&](const EnemySpawn& group) {
        return group.name == name && (group.TotalSpawnCount() > 0 || !group.manualEnemySets.empty());
    });
}

std::string StageCheck::SuggestGroupName(Text name) const {
    std::vector<std::string> names;
    for (const EnemySpawn& group : stage.enemySpawns) names.push_back(group.name);
    return SuggestNearest(name, names);
}

/// Reports a trigger that never fires, although something waits for it. Triggers that begin with "tut" are fired by the
/// first tutorials, not by the stage.
void StageCheck::CheckTriggerFires(Text waitingName, Text trigger) const {
    if (trigger.empty() || possibleTriggers.contains(trigger) || trigger.starts_with("tut")) return;
    complain.About(trigger, "\"{}\" waits for \"{}\", which nobody fires{}", waitingName, trigger,
                   SuggestNearest(trigger, {possibleTriggers.begin(), possibleTriggers.end()}));
}

void StageCheck::CheckPosition(const SceneInfoData::SceneInfo& stage, Text name, const vec3& position,
                               const FaultReporter& complain) {
    const float maxX = stage.terrainSize.width / PIXELS_PER_UNIT / 2,
                maxZ = stage.terrainSize.height / PIXELS_PER_UNIT / 2;
    if (std::abs(position.x) > maxX || std::abs(position.z) > maxZ)
        complain.About(position, "\"{}\" is at {} {}, and the ground ends at {} {}", name, position.x, position.z, maxX,
                       maxZ);
    if (position.y != 0)
        complain.About(position, "\"{}\" is {} above the ground: set only x and z of its position", name, position.y);
}

void StageCheck::CheckWaitingTimes(Text ownerName,
                                   std::initializer_list<std::pair<const float*, const char*>> timesAndMembers) const {
    for (const auto& [time, memberName] : timesAndMembers)
        if (*time < 0 || *time > MAX_WAITING_SECONDS)
            complain.About(*time, "\"{}\" cannot wait {} seconds: change its {}", ownerName, *time, memberName);
}
