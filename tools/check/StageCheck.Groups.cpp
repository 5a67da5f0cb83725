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
constexpr float MAX_MULTIPLIER = 10;  // of an enemy's damage, speed and attack range
/// A rule of thumb, in pixels: the enemies of a group share half the height of the ground.
constexpr float ROOM_PER_ENEMY = 4;

/// Returns the behaviour of class T from the template of a stage object. Returns null if there is no such template, or
/// if the template has no such behaviour.
template <class T>
const T* LoadStagePrefab(const std::string& prefabName) {
    const Object* prefab = Templates::Load("Prefabs/Stage/" + prefabName);
    return prefab ? prefab->Get<T>() : nullptr;
}
}  // namespace

/// Checks all enemy groups, and that each group can appear before the Summoner reaches the end of her path.
void StageCheck::CheckGroups() const {
    std::set<std::string> seenNames;
    const ReachableEvents reachable =
        stage.pathPoints.empty() ? ReachableEvents() : ReachableUpTo(stage.pathPoints.back());
    for (const EnemySpawn& group : stage.enemySpawns) {
        if (group.disabled) continue;
        if (!seenNames.insert(group.name).second) complain.About(group.name, "two groups are \"{}\"", group.name);
        CheckGroup(group);

        if (!stage.isEndless() && possibleTriggers.contains(group.assignedTriggerName) &&
            !reachable.groups.contains(group.name))
            complain.About(group.assignedTriggerName,
                           "\"{}\" never comes: its trigger \"{}\" can only fire after it has come", group.name,
                           group.assignedTriggerName);
    }
}

void StageCheck::CheckGroup(const EnemySpawn& group) const {
    CheckPosition(group.name, group.assignedSpawnPos);
    CheckGroupMembers(group);
    CheckDeathConditions(group);
    CheckGroupAppears(group);
    CheckReinforcements(group);

    if (group.id.empty()) complain.About(group.id, "\"{}\" has no id: all such groups would be comrades", group.name);
    if (group.assignedMultiTriggers.empty()) CheckTriggerFires(group.name, group.assignedTriggerName);
    for (const MultiTriggers& set : group.assignedMultiTriggers)
        for (const std::string& trigger : set.triggers) CheckTriggerFires(group.name, trigger);
    // Some groups turn into another one. Their assignedTriggerName2 is the name of that group, not of a trigger.
    if (!HasGroup(group.assignedTriggerName2)) CheckTriggerFires(group.name, group.assignedTriggerName2);
    CheckTriggerFires(group.name, group.switchMode.trigger);
    CheckTriggerFires(group.name, group.fadeInTrigger);
    for (const ManualSpellCast& cast : group.manualSpellCasts) CheckTriggerFires(group.name, cast.trigger);
    for (const TriggerCall& call : group.bossState.triggerCalls) CheckTriggerFires(group.name, call.assignedTrigger);
    for (const TargetLocation& targetLocation : group.targetLocations) {
        CheckPosition(group.name, targetLocation.pos);
        CheckTriggerFires(group.name, targetLocation.trigger);
    }

    CheckWaitingTimes(group.name, {{&group.activeDelayTime, "activeDelayTime"},
                                   {&group.revealDelay, "revealDelay"},
                                   {&group.fadeInDelay, "fadeInDelay"},
                                   {&group.fadeInWaitTime, "fadeInWaitTime"},
                                   {&group.callInterval, "callInterval"},
                                   {&group.moveInterval, "moveInterval"},
                                   {&group.moveInterval2, "moveInterval2"}});
    for (const float* multiplier : {&group.attackMultiplier, &group.speedMultiplier, &group.attackRangeMultiplier})
        if (*multiplier != 0 && (*multiplier < 1 || *multiplier > MAX_MULTIPLIER))  // 0 means that none is set
            complain.About(*multiplier, "\"{}\" has a multiplier of {}: use a number from 1 to {}", group.name,
                           *multiplier, MAX_MULTIPLIER);

    if (group.canWanderAround == group.allowedWanderTypes.empty())
        complain.About(group.canWanderAround,
                       "\"{}\" does not wander: canWanderAround and allowedWanderTypes must be set together",
                       group.name);
    // 0 is the default, which is also allowed in stages without bonuses.
    if (group.skipDelayBonusTier > 0 && group.skipDelayBonusTier >= std::ssize(stage.skipDelayBonuses))
        complain.About(group.skipDelayBonusTier, "there is no skipDelayBonus {}; they are numbered from 0",
                       group.skipDelayBonusTier);
    if (!group.onSpawnEffect.empty() &&
        std::ranges::count(stage.sceneAssetSpawns, group.onSpawnEffect, &SceneAssetSpawn::name) == 0)
        complain.About(group.onSpawnEffect, "\"{}\" comes out of \"{}\", but there is no such SceneAssetSpawn",
                       group.name, group.onSpawnEffect);
}

/// Checks that the group has members, that they can carry the group's items, that the stage loads enough enemies of
/// each class, and that the members have enough room.
void StageCheck::CheckGroupMembers(const EnemySpawn& group) const {
    const bool isAutoArranged = group.arrangement == EnemySpawn::Arrangement::Auto;
    const int memberCount = isAutoArranged ? group.TotalSpawnCount() : static_cast<int>(group.manualEnemySets.size());
    const auto turnsIntoGroup = [&](const EnemySpawn& otherGroup) {
        return otherGroup.assignedTriggerName2 == group.name;
    };
    if (memberCount <= 0 && !isAutoArranged && !group.multipleSpawns.empty())
        complain.About(group.arrangement, "no enemies of \"{}\" come: its arrangement must be Auto", group.name);
    else if (memberCount <= 0 && group.spawnMode != EnemySpawnMode::StaticReinforcer &&
             std::ranges::none_of(stage.enemySpawns, turnsIntoGroup))
        complain.About(group, "nobody is in \"{}\"", group.name);
    if (static_cast<int>(group.attachedItems.size()) > memberCount)
        complain.About(group.attachedItems, "nobody of \"{}\" carries anything: there are {} items for {}", group.name,
                       group.attachedItems.size(), memberCount);

    std::map<EnemyClassType, int> neededCounts;
    for (const MultipleSpawn& spawn : group.multipleSpawns) {
        neededCounts[spawn.classType] += spawn.amount;
        if (spawn.amount <= 0)
            complain.About(spawn.amount, "\"{}\" has {} {}: the amount must be above 0", group.name, spawn.amount,
                           spawn.classType);
    }
    for (const ManualEnemySet& enemySet : group.manualEnemySets) ++neededCounts[enemySet.classType];
    for (const auto& [classType, amount] : neededCounts) {
        const auto loadedCount = loadedEnemyCounts.find(classType);
        if (loadedCount == loadedEnemyCounts.end() && reportedMissingClasses.insert(classType).second)
            complain.At(ToText(classType), "\"{}\" has a {}, and there is no such template in Prefabs/Enemy",
                        group.name, classType);
        else if (loadedCount != loadedEnemyCounts.end() && loadedCount->second < amount)
            complain.About(group.name, "\"{}\" has {} {}, but only {} are loaded: raise the times of its GameAsset",
                           group.name, amount, classType, loadedCount->second);
    }

    if (const float availableRoom = stage.terrainSize.height / 2;
        static_cast<float>(memberCount) * ROOM_PER_ENEMY > availableRoom && availableRoom > 0)
        complain.About(group, "there is no room for the {} enemies of \"{}\"", memberCount, group.name);
}

/// Checks that a group has enough members for its After_X_Die conditions, which wait for a number of deaths. Skips
/// groups without multipleSpawns: a StaticReinforcer, for example, counts the enemies that it calls.
void StageCheck::CheckDeathConditions(const EnemySpawn& group) const {
    const int memberCount = group.TotalSpawnCount();
    for (const TriggerSetAND& set : group.triggerSetsAND)
        for (const TriggerSet& condition : set.triggerSets)
            if (condition.type == TriggerSet::Type::After_X_Die && memberCount > 0 && condition.value > memberCount)
                complain.About(group.name, "\"{}\" waits until {} have fallen, and there are {}", group.name,
                               condition.value, memberCount);
}

/// Checks that another group calls this one if it is a reinforcement, and that a group which appears only when a
/// trigger fires has a trigger.
void StageCheck::CheckGroupAppears(const EnemySpawn& group) const {
    const auto callsGroup = [&](const EnemySpawn& otherGroup) {
        return std::ranges::count(otherGroup.reinforcements, group.name) > 0;
    };
    if (group.specialRole == EnemySpecialRole::Reinforcement) {
        if (std::ranges::none_of(stage.enemySpawns, callsGroup))
            complain.About(group.name, "nobody calls \"{}\"", group.name);
        return;
    }
    if (SpawnsOnTrigger(group) && !stage.isEndless() && group.assignedTriggerName.empty() &&
        group.assignedMultiTriggers.empty())
        complain.About(group.name, "\"{}\" never comes: it has no assignedTriggerName", group.name);
}

/// Checks a group that calls other groups as reinforcements. A StaticReinforcer does nothing else: it is an invisible
/// place from which the other groups come.
void StageCheck::CheckReinforcements(const EnemySpawn& group) const {
    const bool isStaticReinforcer = group.spawnMode == EnemySpawnMode::StaticReinforcer;
    if (group.specialRole == EnemySpecialRole::Reinforcer) CheckTriggerFires(group.name, group.reinforcementTrigger);
    for (const std::string& calledGroup : group.reinforcements)  // "Delay - 2.5" stands for a pause between two groups
        if (!calledGroup.starts_with("Delay - ") && !HasGroup(calledGroup))
            complain.About(calledGroup, "\"{}\" calls \"{}\", and there is no such group{}", group.name, calledGroup,
                           SuggestGroupName(calledGroup));

    if (!isStaticReinforcer && group.specialRole != EnemySpecialRole::Reinforcer) return;
    if (group.reinforcements.empty())
        complain.About(group, "\"{}\" calls no other groups: set its reinforcements", group.name);
    if (isStaticReinforcer && group.spawnCount <= 0)
        complain.About(group.spawnCount, "\"{}\" calls no enemies: set its spawnCount", group.name);
    if (group.callInterval <= 0)
        complain.About(group.callInterval, "\"{}\" calls all enemies at once: set its callInterval", group.name);
}

/// Checks the allied characters, switches, obstacles and props of the stage, and its conditions for stars.
void StageCheck::CheckStageObjects() const {
    // Reports an object whose template does not exist or is of another kind.
    const auto checkKind = [&](bool isOfKind, Text objectName, Text templateName, const char* kind) {
        if (!isOfKind)
            complain.About(templateName, "\"{}\" cannot appear: there is no {} \"{}\" in Prefabs/Stage", objectName,
                           kind, templateName);
    };
    for (const NPCSpawn& npc : stage.npcSpawns) {
        CheckTriggerFires(npc.name, npc.spawnTrigger);
        CheckPosition(npc.name, npc.spawnPos);
    }
    for (const SwitchSpawn& switchSpawn : stage.switchSpawns) {
        CheckTriggerFires(switchSpawn.name, switchSpawn.activateTrigger);
        CheckPosition(switchSpawn.name, switchSpawn.position);
        const auto* switchPrefab = LoadStagePrefab<SwitchController>(switchSpawn.type);
        checkKind(switchPrefab && switchPrefab->type == switchSpawn.type, switchSpawn.name, switchSpawn.type, "switch");
        if (switchSpawn.tapCount <= 0)
            complain.About(switchSpawn.tapCount, "\"{}\" cannot be tapped: set its tapCount", switchSpawn.name);
        if (switchSpawn.activateTrigger.empty())
            complain.About(switchSpawn, "\"{}\" is never switched on: it has no activateTrigger", switchSpawn.name);
    }
    for (const ObstacleSpawn& obstacle : stage.obstacleSpawns) {
        CheckPosition(obstacle.name, obstacle.position);
        const auto* obstaclePrefab = LoadStagePrefab<ObstacleController>(obstacle.assetName);
        checkKind(obstaclePrefab && obstaclePrefab->assetName == obstacle.assetName, obstacle.name, obstacle.assetName,
                  "obstacle");
        if (!HasPathPoint(obstacle.trigger))
            complain.About(obstacle.trigger, "units never break \"{}\": its trigger must be a path point",
                           obstacle.name);
    }
    for (const SceneAssetSpawn& prop : stage.sceneAssetSpawns) {
        CheckPosition(prop.name, prop.position);
        checkKind(
            LoadStagePrefab<SceneAssetController>(prop.assetName) || LoadStagePrefab<BushesController>(prop.assetName),
            prop.name, prop.assetName, "prop");
    }
    for (const auto& star : stage.starScoreConditions) {
        using enum SceneInfoData::StarScoreCondition::Type;
        if (star.type == Trigger) CheckTriggerFires("a star", star.triggerName);
        if (star.type == EnemyDefeated && !GroupHasMembers(star.triggerName))
            complain.About(star.triggerName, "a star waits for the end of \"{}\", and there is no such group{}",
                           star.triggerName, SuggestGroupName(star.triggerName));
    }
}

/// Checks the waves of an endless stage: the seconds between them, and the names of their groups.
void StageCheck::CheckWaves() const {
    if (!stage.endlessMode) return;
    const SceneInfoData::EndlessMode& endless = *stage.endlessMode;
    if (endless.intervalMin <= 0 || endless.intervalMin > endless.intervalMax)
        complain.About(endless.intervalMin,
                       "waves cannot come every {} to {} seconds: change intervalMin or intervalMax",
                       endless.intervalMin, endless.intervalMax);
    for (const auto& wave : endless.waves)
        for (const std::string& group : wave.spawns)
            if (!HasGroup(group))
                complain.About(group, "a wave calls \"{}\", but there is no such group{}", group,
                               SuggestGroupName(group));
}
