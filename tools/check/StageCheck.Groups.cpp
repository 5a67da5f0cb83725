// Enemies and things on the way.
#include <cmath>

#include "battlefield/SceneAssetController.h"
#include "check/StageCheck.h"
#include "engine/data/Text.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "things/BushesController.h"
#include "things/ObstacleController.h"
#include "things/SwitchController.h"

namespace {
constexpr float MOST_TIMES_AS_STRONG = 10;

template <class T>
const T* ThingOf(const std::string& name) {
    const Object* model = Templates::Load("Prefabs/Stage/" + name);
    return model ? model->Get<T>() : nullptr;
}
}  // namespace

void StageCheck::LookAtGroups() const {
    std::set<std::string> names;
    const Course course = stage.pathPoints.empty() ? Course() : CourseUpTo(stage.pathPoints.back());
    for (const EnemySpawn& group : stage.enemySpawns) {
        if (group.disabled) continue;
        if (!names.insert(group.name).second) complain.Of(group.name, "two groups are \"" + group.name + "\"");
        LookAtGroup(group);
        if (!stage.isEndless() && fired.contains(group.assignedTriggerName) && !course.groups.contains(group.name))
            complain.Of(group.assignedTriggerName, "\"" + group.name + "\" never comes: \"" +
                                                       group.assignedTriggerName + "\" cannot happen without it");
    }
}

void StageCheck::LookAtGroup(const EnemySpawn& group) const {
    StandsOnTheGround(group.name, group.assignedSpawnPos);
    HasItsMembers(group);
    CanFall(group);
    Comes(group);
    CallsOthers(group);
    if (group.id.empty()) complain.Of(group.id, "\"" + group.name + "\" has no id: all such groups would be comrades");
    if (group.assignedMultiTriggers.empty()) Awaits(group.name, group.assignedTriggerName);
    for (const MultiTriggers& set : group.assignedMultiTriggers)
        for (const std::string& trigger : set.triggers) Awaits(group.name, trigger);
    if (!HasGroup(group.assignedTriggerName2)) Awaits(group.name, group.assignedTriggerName2);
    Awaits(group.name, group.switchMode.trigger);
    Awaits(group.name, group.fadeInTrigger);
    for (const ManualSpellCast& cast : group.manualSpellCasts) Awaits(group.name, cast.trigger);
    for (const TriggerCall& call : group.bossState.triggerCalls) Awaits(group.name, call.assignedTrigger);
    for (const TargetLocation& place : group.targetLocations) {
        StandsOnTheGround(group.name, place.pos);
        Awaits(group.name, place.trigger);
    }

    CanBeAwaited(group.name, {{&group.activeDelayTime, "activeDelayTime"},
                              {&group.revealDelay, "revealDelay"},
                              {&group.fadeInDelay, "fadeInDelay"},
                              {&group.fadeInWaitTime, "fadeInWaitTime"},
                              {&group.callInterval, "callInterval"},
                              {&group.moveInterval, "moveInterval"},
                              {&group.moveInterval2, "moveInterval2"}});
    for (const float* times : {&group.attackMultiplier, &group.speedMultiplier, &group.attackRangeMultiplier})
        if (*times != 0 && (*times < 1 || *times > MOST_TIMES_AS_STRONG))
            complain.Of(*times, fmt::format("\"{}\" cannot be {} times as strong: from 1 to {}", group.name, *times,
                                            MOST_TIMES_AS_STRONG));
    if (group.canWanderAround == group.allowedWanderTypes.empty())
        complain.Of(group.canWanderAround,
                    "\"" + group.name + "\" does not wander: canWanderAround and allowedWanderTypes belong together");
    if (group.skipDelayBonusTier > 0 && group.skipDelayBonusTier >= std::ssize(stage.skipDelayBonuses))
        complain.Of(group.skipDelayBonusTier,
                    "there is no skipDelayBonus " + std::to_string(group.skipDelayBonusTier) + "; the first is 0");
    if (!group.onSpawnEffect.empty() &&
        std::ranges::count(stage.sceneAssetSpawns, group.onSpawnEffect, &SceneAssetSpawn::name) == 0)
        complain.Of(group.onSpawnEffect, "\"" + group.name + "\" comes out of \"" + group.onSpawnEffect +
                                             "\", and there is no such SceneAssetSpawn");
}

void StageCheck::HasItsMembers(const EnemySpawn& group) const {
    const bool isAuto = group.arrangement == EnemySpawn::Arrangement::Auto;
    const int members = isAuto ? group.TotalSpawnCount() : static_cast<int>(group.manualEnemySets.size());
    const auto becomesIt = [&](const EnemySpawn& other) { return other.assignedTriggerName2 == group.name; };
    if (members <= 0 && !isAuto && !group.multipleSpawns.empty())
        complain.Of(group.arrangement, "nobody of \"" + group.name + "\" comes: its arrangement must be Auto");
    else if (members <= 0 && group.spawnMode != EnemySpawnMode::StaticReinforcer &&
             std::ranges::none_of(stage.enemySpawns, becomesIt))
        complain.Of(group, "nobody is in \"" + group.name + "\"");
    if (static_cast<int>(group.attachedItems.size()) > members)
        complain.Of(group.attachedItems, fmt::format("nobody of \"{}\" carries anything: there are {} items for {}",
                                                     group.name, group.attachedItems.size(), members));

    std::map<EnemyClassType, int> wanted;
    for (const MultipleSpawn& one : group.multipleSpawns) {
        wanted[one.classType] += one.amount;
        if (one.amount <= 0)
            complain.Of(one.amount,
                        "\"" + group.name + "\" has " + std::to_string(one.amount) + " " + ToText(one.classType));
    }
    for (const ManualEnemySet& one : group.manualEnemySets) ++wanted[one.classType];
    for (const auto& [classType, amount] : wanted) {
        const auto there = loaded.find(classType);
        if (there == loaded.end() && missed.insert(classType).second)
            complain("\"" + group.name + "\" has a " + ToText(classType) +
                         ", and there is no such template in Prefabs/Enemy",
                     ToText(classType));
        else if (there != loaded.end() && there->second < amount)
            complain(fmt::format("\"{}\" has {} {}, and only {} are loaded: the times of its GameAsset", group.name,
                                 amount, ToText(classType), there->second),
                     group.name);
    }
    // The more there are, the wider they stand.
    if (const float top = stage.terrainSize.height / 2; static_cast<float>(members) * 4 > top && top > 0)
        complain.Of(group, fmt::format("there is no room for the {} of \"{}\"", members, group.name));
}

/// A nest has no members, and counts those that fly out of it.
void StageCheck::CanFall(const EnemySpawn& group) const {
    const int members = group.TotalSpawnCount();
    for (const TriggerSetAND& set : group.triggerSetsAND)
        for (const TriggerSet& condition : set.triggerSets)
            if (condition.type == TriggerSet::Type::After_X_Die && members > 0 && condition.value > members)
                complain("\"" + group.name + "\" waits until " + std::to_string(condition.value) +
                             " have fallen, and there are " + std::to_string(members),
                         group.name);
}

/// Who waits to be called, or for a trigger, must be called by somebody, or have a trigger.
void StageCheck::Comes(const EnemySpawn& group) const {
    const auto calls = [&](const EnemySpawn& other) {
        return std::ranges::count(other.reinforcements, group.name) > 0;
    };
    if (group.specialRole == EnemySpecialRole::Reinforcement) {
        if (std::ranges::none_of(stage.enemySpawns, calls)) complain("nobody calls \"" + group.name + "\"", group.name);
        return;
    }
    if (WaitsToCome(group) && !stage.isEndless() && group.assignedTriggerName.empty() &&
        group.assignedMultiTriggers.empty())
        complain("nobody calls \"" + group.name + "\": it has no assignedTriggerName", group.name);
}

void StageCheck::CallsOthers(const EnemySpawn& group) const {
    const bool isNest = group.spawnMode == EnemySpawnMode::StaticReinforcer;
    if (group.specialRole == EnemySpecialRole::Reinforcer) Awaits(group.name, group.reinforcementTrigger);
    for (const std::string& call : group.reinforcements)
        if (!call.starts_with("Delay - ") && !HasGroup(call))
            complain("\"" + group.name + "\" calls \"" + call + "\", and there is no such group" + NearestGroup(call),
                     call);
    if (!isNest && group.specialRole != EnemySpecialRole::Reinforcer) return;
    if (group.reinforcements.empty()) complain.Of(group, "\"" + group.name + "\" calls nobody: its reinforcements");
    if (isNest && group.spawnCount <= 0)
        complain.Of(group.spawnCount, "\"" + group.name + "\" calls nobody: its spawnCount");
    if (group.callInterval <= 0)
        complain.Of(group.callInterval, "\"" + group.name + "\" calls everybody at once: its callInterval");
}

void StageCheck::LookAtThings() const {
    const auto isA = [&](bool isThere, Text name, Text asset, const char* kind) {
        if (!isThere) complain("\"" + name + "\" cannot be a " + asset + ": that is no " + kind, asset);
    };
    for (const NPCSpawn& unit : stage.npcSpawns) {
        Awaits(unit.name, unit.spawnTrigger);
        StandsOnTheGround(unit.name, unit.spawnPos);
    }
    for (const SwitchSpawn& button : stage.switchSpawns) {
        Awaits(button.name, button.activateTrigger);
        StandsOnTheGround(button.name, button.position);
        const auto* model = ThingOf<SwitchController>(button.type);
        isA(model && model->type == button.type, button.name, button.type, "switch");
        if (button.tapCount <= 0) complain.Of(button.tapCount, "nobody can tap \"" + button.name + "\": its tapCount");
        if (button.activateTrigger.empty())
            complain.Of(button, "\"" + button.name + "\" is never switched on: it has no activateTrigger");
    }
    for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) {
        StandsOnTheGround(obstacle.name, obstacle.position);
        const auto* model = ThingOf<ObstacleController>(obstacle.assetName);
        isA(model && model->assetName == obstacle.assetName, obstacle.name, obstacle.assetName, "obstacle");
        if (!HasPoint(obstacle.trigger))
            complain.Of(obstacle.trigger, "nobody breaks \"" + obstacle.name + "\": its trigger is no path point");
    }
    for (const SceneAssetSpawn& prop : stage.sceneAssetSpawns) {
        StandsOnTheGround(prop.name, prop.position);
        isA(ThingOf<SceneAssetController>(prop.assetName) || ThingOf<BushesController>(prop.assetName), prop.name,
            prop.assetName, "prop");
    }
    for (const auto& star : stage.starScoreConditions) {
        using enum SceneInfoData::StarScoreCondition::Type;
        if (star.type == Trigger) Awaits("a star", star.triggerName);
        if (star.type == EnemyDefeated && !HasMembers(star.triggerName))
            complain("a star waits for the end of \"" + star.triggerName + "\", and there is no such group" +
                         NearestGroup(star.triggerName),
                     star.triggerName);
    }
}

void StageCheck::LookAtWaves() const {
    if (!stage.endlessMode) return;
    const SceneInfoData::EndlessMode& endless = *stage.endlessMode;
    if (endless.intervalMin <= 0 || endless.intervalMin > endless.intervalMax)
        complain.Of(endless.intervalMin,
                    fmt::format("waves cannot come every {} to {} seconds", endless.intervalMin, endless.intervalMax));
    for (const auto& wave : endless.waves)
        for (const std::string& group : wave.spawns)
            if (!HasGroup(group))
                complain("a wave calls \"" + group + "\", and there is no such group" + NearestGroup(group), group);
}
