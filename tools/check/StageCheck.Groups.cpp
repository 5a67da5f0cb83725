// Checks of the enemy groups and objects in a stage.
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
        if (!names.insert(group.name).second) complain.About(group.name, "two groups are \"{}\"", group.name);
        LookAtGroup(group);
        if (!stage.isEndless() && fired.contains(group.assignedTriggerName) && !course.groups.contains(group.name))
            complain.About(group.assignedTriggerName,
                           "\"{}\" never comes: its trigger \"{}\" can only fire after it has come", group.name,
                           group.assignedTriggerName);
    }
}

void StageCheck::LookAtGroup(const EnemySpawn& group) const {
    StandsOnTheGround(group.name, group.assignedSpawnPos);
    HasItsMembers(group);
    CanFall(group);
    Comes(group);
    CallsOthers(group);
    if (group.id.empty()) complain.About(group.id, "\"{}\" has no id: all such groups would be comrades", group.name);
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
            complain.About(*times, "\"{}\" cannot be {} times as strong: use a number from 1 to {}", group.name, *times,
                           MOST_TIMES_AS_STRONG);
    if (group.canWanderAround == group.allowedWanderTypes.empty())
        complain.About(group.canWanderAround,
                       "\"{}\" does not wander: canWanderAround and allowedWanderTypes must be set together",
                       group.name);
    if (group.skipDelayBonusTier > 0 && group.skipDelayBonusTier >= std::ssize(stage.skipDelayBonuses))
        complain.About(group.skipDelayBonusTier, "there is no skipDelayBonus {}; they are numbered from 0",
                       group.skipDelayBonusTier);
    if (!group.onSpawnEffect.empty() &&
        std::ranges::count(stage.sceneAssetSpawns, group.onSpawnEffect, &SceneAssetSpawn::name) == 0)
        complain.About(group.onSpawnEffect, "\"{}\" comes out of \"{}\", but there is no such SceneAssetSpawn",
                       group.name, group.onSpawnEffect);
}

void StageCheck::HasItsMembers(const EnemySpawn& group) const {
    const bool isAuto = group.arrangement == EnemySpawn::Arrangement::Auto;
    const int members = isAuto ? group.TotalSpawnCount() : static_cast<int>(group.manualEnemySets.size());
    const auto becomesIt = [&](const EnemySpawn& other) { return other.assignedTriggerName2 == group.name; };
    if (members <= 0 && !isAuto && !group.multipleSpawns.empty())
        complain.About(group.arrangement, "no enemies of \"{}\" come: its arrangement must be Auto", group.name);
    else if (members <= 0 && group.spawnMode != EnemySpawnMode::StaticReinforcer &&
             std::ranges::none_of(stage.enemySpawns, becomesIt))
        complain.About(group, "nobody is in \"{}\"", group.name);
    if (static_cast<int>(group.attachedItems.size()) > members)
        complain.About(group.attachedItems, "nobody of \"{}\" carries anything: there are {} items for {}", group.name,
                       group.attachedItems.size(), members);

    std::map<EnemyClassType, int> wanted;
    for (const MultipleSpawn& one : group.multipleSpawns) {
        wanted[one.classType] += one.amount;
        if (one.amount <= 0) complain.About(one.amount, "\"{}\" has {} {}", group.name, one.amount, one.classType);
    }
    for (const ManualEnemySet& one : group.manualEnemySets) ++wanted[one.classType];
    for (const auto& [classType, amount] : wanted) {
        const auto there = loaded.find(classType);
        if (there == loaded.end() && missed.insert(classType).second)
            complain.At(ToText(classType), "\"{}\" has a {}, and there is no such template in Prefabs/Enemy",
                        group.name, classType);
        else if (there != loaded.end() && there->second < amount)
            complain.About(group.name, "\"{}\" has {} {}, but only {} are loaded: raise the times of its GameAsset",
                           group.name, amount, classType, there->second);
    }
    // A larger group needs more room.
    if (const float top = stage.terrainSize.height / 2; static_cast<float>(members) * 4 > top && top > 0)
        complain.About(group, "there is no room for the {} enemies of \"{}\"", members, group.name);
}

/// Checks that a group has enough members for its After_X_Die conditions. Skips nests, which have no members of their
/// own and count the enemies that come out of them.
void StageCheck::CanFall(const EnemySpawn& group) const {
    const int members = group.TotalSpawnCount();
    for (const TriggerSetAND& set : group.triggerSetsAND)
        for (const TriggerSet& condition : set.triggerSets)
            if (condition.type == TriggerSet::Type::After_X_Die && members > 0 && condition.value > members)
                complain.About(group.name, "\"{}\" waits until {} have fallen, and there are {}", group.name,
                               condition.value, members);
}

/// Checks that a group which waits for a call or a trigger has one.
void StageCheck::Comes(const EnemySpawn& group) const {
    const auto calls = [&](const EnemySpawn& other) {
        return std::ranges::count(other.reinforcements, group.name) > 0;
    };
    if (group.specialRole == EnemySpecialRole::Reinforcement) {
        if (std::ranges::none_of(stage.enemySpawns, calls))
            complain.About(group.name, "nobody calls \"{}\"", group.name);
        return;
    }
    if (WaitsToCome(group) && !stage.isEndless() && group.assignedTriggerName.empty() &&
        group.assignedMultiTriggers.empty())
        complain.About(group.name, "\"{}\" never comes: it has no assignedTriggerName", group.name);
}

void StageCheck::CallsOthers(const EnemySpawn& group) const {
    const bool isNest = group.spawnMode == EnemySpawnMode::StaticReinforcer;
    if (group.specialRole == EnemySpecialRole::Reinforcer) Awaits(group.name, group.reinforcementTrigger);
    for (const std::string& call : group.reinforcements)
        if (!call.starts_with("Delay - ") && !HasGroup(call))
            complain.About(call, "\"{}\" calls \"{}\", and there is no such group{}", group.name, call,
                           NearestGroup(call));
    if (!isNest && group.specialRole != EnemySpecialRole::Reinforcer) return;
    if (group.reinforcements.empty())
        complain.About(group, "\"{}\" calls no other groups: set its reinforcements", group.name);
    if (isNest && group.spawnCount <= 0)
        complain.About(group.spawnCount, "\"{}\" calls no enemies: set its spawnCount", group.name);
    if (group.callInterval <= 0)
        complain.About(group.callInterval, "\"{}\" calls all enemies at once: set its callInterval", group.name);
}

void StageCheck::LookAtThings() const {
    const auto isA = [&](bool isThere, Text name, Text asset, const char* kind) {
        if (!isThere) complain.About(asset, "\"{}\" cannot be a {}, because that is no {}", name, asset, kind);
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
        if (button.tapCount <= 0)
            complain.About(button.tapCount, "\"{}\" cannot be tapped: set its tapCount", button.name);
        if (button.activateTrigger.empty())
            complain.About(button, "\"{}\" is never switched on: it has no activateTrigger", button.name);
    }
    for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) {
        StandsOnTheGround(obstacle.name, obstacle.position);
        const auto* model = ThingOf<ObstacleController>(obstacle.assetName);
        isA(model && model->assetName == obstacle.assetName, obstacle.name, obstacle.assetName, "obstacle");
        if (!HasPoint(obstacle.trigger))
            complain.About(obstacle.trigger, "units never break \"{}\": its trigger must be a path point",
                           obstacle.name);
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
            complain.About(star.triggerName, "a star waits for the end of \"{}\", and there is no such group{}",
                           star.triggerName, NearestGroup(star.triggerName));
    }
}

void StageCheck::LookAtWaves() const {
    if (!stage.endlessMode) return;
    const SceneInfoData::EndlessMode& endless = *stage.endlessMode;
    if (endless.intervalMin <= 0 || endless.intervalMin > endless.intervalMax)
        complain.About(endless.intervalMin,
                       "waves cannot come every {} to {} seconds: change intervalMin or intervalMax",
                       endless.intervalMin, endless.intervalMax);
    for (const auto& wave : endless.waves)
        for (const std::string& group : wave.spawns)
            if (!HasGroup(group))
                complain.About(group, "a wave calls \"{}\", but there is no such group{}", group, NearestGroup(group));
}
