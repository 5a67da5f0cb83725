#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"
#include "records/ItemType.h"
#include "records/MultiTriggers.h"
#include "records/Triggers.h"
#include "records/Vec3.h"

/// How an enemy group appears and behaves. A trigger is a named event of the stage. Also called
/// `EnemySpawn::SpawnMode`.
///
/// - Ambush: appears suddenly when its trigger fires, and attacks.
/// - Blockage: stands on the battlefield from the start.
/// - Disguised: is hidden, usually in a bush.
/// - Disguised_Move: walks while it is hidden.
/// - Wander: stands or walks about until its trigger fires, then attacks.
/// - Fade_In: appears slowly when its trigger fires, then behaves as its `spawnMode2` says.
/// - Chaser: runs after the Summoner, the hero of the battle, along her path.
/// - Buffer: walks along a route, then behaves like the group that `assignedTriggerName2` names.
/// - StaticReinforcer: an invisible place that calls other groups.
/// - Tower: fights without moving.
/// - Multiply: not used.
ENUM(EnemySpawnMode, Ambush, Blockage, Disguised, Wander, Multiply, Disguised_Move, Fade_In, Chaser, Buffer,
     StaticReinforcer, Tower)

/// An additional role of a group: a Reinforcer calls other groups, a Reinforcement appears when it is called, a
/// Patroller walks along a route, and an Actor plays in scripted events. Also called `EnemySpawn::SpecialRole`.
ENUM(EnemySpecialRole, None, Reinforcer, Reinforcement, Patroller, Actor)

/// The direction in which an item jumps when an enemy drops it. AttackerDir means away from the attacker, and None
/// means up. Also called `EnemySpawn::ItemDropDir`.
ENUM(EnemyItemDropDir, None, AttackerDir, Left, Right, Up)

/// What an enemy does while it has no target: walk to another position, turn round, play an idle clip, or sleep. Most
/// code uses the name `EnemyController::WanderType`.
ENUM(WanderType, Pos, Facing, Idle, Sleep)

ENUM(TerrainType, Land, Water)

/// The item that an enemy drops when it dies. Also called `EnemyController::ItemToCarry`.
struct ItemToCarry {
    ItemType itemType = ItemType::Empty;
    EnemyItemDropDir dropDir = EnemyItemDropDir::None;
    DESCRIBE(ItemToCarry, (), itemType, dropDir)
};

/// Says how many enemies of one class belong to a group. Their positions are chosen automatically.
struct MultipleSpawn {
    EnemyClassType classType{};
    int amount = 0;
    DESCRIBE(MultipleSpawn, (), classType, amount)
};

/// A group member with its own position.
struct ManualEnemySet {
    EnemyClassType classType{};
    int id = 0;
    bool isCaptain = false;
    EnemySpecialRole specialRole = EnemySpecialRole::None;
    vec3 manualPos{0};  // relative to the group's position
    bool faceLeft = false;
    ItemToCarry itemToCarry;
    DESCRIBE(ManualEnemySet, (), classType, id, isCaptain, specialRole, manualPos, faceLeft, itemToCarry)
};

/// A skill that is cast on all members of a group. This happens `delay` seconds after `trigger` has fired.
struct ManualSpellCast {
    UnitSkill skill{};
    std::string trigger;
    float delay = 0;
    DESCRIBE(ManualSpellCast, (), skill, trigger, delay)
};

/// A point of the route that a group walks along. If the point has a trigger, a group with the spawn mode Buffer waits
/// there until the trigger fires.
struct TargetLocation {
    vec3 pos{0};
    Unread<bool> useAdvanced;
    std::string trigger;
    TerrainType terrainType = TerrainType::Land;
    bool useIndvPos = false;  // if true, the first member walks to `pos`, and the others to `indvPos`
    std::vector<Vec3> indvPos;
    DESCRIBE(TargetLocation, (), pos, useAdvanced, trigger, terrainType, useIndvPos, indvPos)
};

/// Names a trigger (an event of the stage). When it fires, the boss stops waiting in his spell
/// `BossRandomBuffSpellBook`. This works only once: after that, `isUsed` is true.
struct TriggerCall {
    std::string assignedTrigger;
    Unread<std::string> methodName;
    bool isUsed = false;
    DESCRIBE(TriggerCall, (), assignedTrigger, methodName, isUsed)
};

/// An enemy group: its members, where and when they appear, and how they behave.
struct EnemySpawn {
    using SpawnMode = EnemySpawnMode;
    using SpecialRole = EnemySpecialRole;
    using ItemDropDir = EnemyItemDropDir;
    NESTED_ENUM(Arrangement, Manual, Auto)

    struct SwitchMode {
        SpawnMode newMode = SpawnMode::Ambush;
        std::string trigger;
        DESCRIBE(SwitchMode, (), newMode, trigger)
    };
    struct ToSerializeVector3 {
        vec3 pos{0};
        DESCRIBE(ToSerializeVector3, (), pos)
    };
    struct BossState {
        /// Triggers that the boss fires one after the other, for example when he changes his phase.
        std::vector<std::string> triggers;
        std::vector<TriggerCall> triggerCalls;
        DESCRIBE(BossState, (), triggers, triggerCalls)
    };

    std::string name;
    std::string id;  // enemies whose records have the same id belong to the same group
    SpawnMode spawnMode = SpawnMode::Ambush;
    SpawnMode spawnMode2 = SpawnMode::Ambush;  // how a Fade_In group behaves after it has appeared
    std::string onSpawnEffect;                 // name of a bush or another prop, from which the group comes out
    bool disabled = false;
    Unread<bool> dontHide;
    bool spawnOnStart = false;
    bool canWanderAround = false;
    std::vector<WanderType> allowedWanderTypes;
    /// Groups with the spawn mode Wander wait for a trigger before they attack. If true, this group needs no trigger.
    bool activateSelfOnAssign = false;
    bool hideFromMelee = false;
    bool hideFromMobileAttacker = false;
    SwitchMode switchMode;
    /// Factors for the damage, the walking speed and the attack range of the group's enemies. Values below 1 have no
    /// effect. Damage and speed return to normal after the enemy's first attack without a skill.
    float attackMultiplier = 0, speedMultiplier = 0, attackRangeMultiplier = 0;
    std::vector<MultipleSpawn> multipleSpawns;  // the group's enemies if `arrangement` is Auto
    bool cannotSkipDelay = false;
    Unread<vec3> skipDelayPivot;
    float activeDelayTime = 0;  // seconds between the trigger and what it starts, such as the attack
    float revealDelay = 0;
    bool canFadeIn = false;
    float fadeInDelay = 0;
    std::string fadeInTrigger;
    bool isFadedIn = false;
    /// The player's bonus if he makes this waiting group attack early: an index in the stage's list `skipDelayBonuses`,
    /// or -1 for no bonus.
    int skipDelayBonusTier = 0;
    vec3 assignedSpawnPos{0};
    bool triggerBeforeStart = false;
    std::string assignedTriggerName;
    Unread<std::vector<std::string>> assignedTriggers;
    std::vector<MultiTriggers> assignedMultiTriggers;  // if not empty, replaces `assignedTriggerName`
    /// Has a different meaning for each spawn mode. Buffer: the name of the group whose record says how this group
    /// behaves after its route. Chaser: the path point at which the group begins to run. Disguised: the trigger after
    /// which the player can tap the hidden group to make it come out. Fade_In: the trigger for which the group waits
    /// after it has appeared.
    std::string assignedTriggerName2;
    Unread<bool> isTrigger;
    Unread<TriggerSet::Type> triggerType;
    Unread<int> unitX;
    std::vector<TriggerSet> triggerSets;  // not used; `triggerSetsAND` replaces it
    std::vector<TriggerSetAND> triggerSetsAND;
    std::vector<ManualSpellCast> manualSpellCasts;
    SpecialRole specialRole = SpecialRole::None;
    bool actorIsImmortal = false;
    std::string reinforcementTrigger;
    bool activateOnSpawn = false;
    float callInterval = 0;
    bool canWalkToEndPath = false;
    bool changePathByInterval = false;
    bool stopChangePathWhenDone = false;
    std::vector<ToSerializeVector3> placements;  // positions of the reinforcements
    std::vector<std::string> reinforcements;     // names of the groups to call, or pauses such as "Delay - 2.5"
    int spawnCount = 0;
    bool canFadeInReinforcement = false;
    float fadeInWaitTime = 0;
    /// The group waits for `moveInterval` seconds at each point of its route. If it has the spawn mode Buffer and
    /// `moveInterval2` is larger, it waits for a random time between both.
    float moveInterval = 0, moveInterval2 = 0;
    Unread<std::vector<TerrainType>> targetLocsTerrains;
    std::vector<TargetLocation> targetLocations;
    bool isPingPong = false;
    bool waitForComrades = false;
    bool isActivated = false;
    Arrangement arrangement = Arrangement::Manual;
    bool autoFaceLeft = false;
    ItemDropDir itemDropDir = ItemDropDir::None;
    /// The items that the group drops if `arrangement` is Auto: the first enemy drops the first item, the second enemy
    /// the second item, and so on.
    std::vector<ItemType> attachedItems;
    std::vector<ManualEnemySet> manualEnemySets;  // the group's enemies if `arrangement` is Manual
    std::vector<ToSerializeVector3> activeSkill_reinforcement_points;
    BossState bossState;
    DESCRIBE(EnemySpawn, (), name, id, spawnMode, spawnMode2, onSpawnEffect, disabled, dontHide, spawnOnStart,
             canWanderAround, allowedWanderTypes, activateSelfOnAssign, hideFromMelee, hideFromMobileAttacker,
             switchMode, attackMultiplier, speedMultiplier, attackRangeMultiplier, multipleSpawns, cannotSkipDelay,
             skipDelayPivot, activeDelayTime, revealDelay, canFadeIn, fadeInDelay, fadeInTrigger, isFadedIn,
             skipDelayBonusTier, assignedSpawnPos, triggerBeforeStart, assignedTriggerName, assignedTriggers,
             assignedMultiTriggers, assignedTriggerName2, isTrigger, triggerType, unitX, triggerSets, triggerSetsAND,
             manualSpellCasts, specialRole, actorIsImmortal, reinforcementTrigger, activateOnSpawn, callInterval,
             canWalkToEndPath, changePathByInterval, stopChangePathWhenDone, placements, reinforcements, spawnCount,
             canFadeInReinforcement, fadeInWaitTime, moveInterval, moveInterval2, targetLocsTerrains, targetLocations,
             isPingPong, waitForComrades, isActivated, arrangement, autoFaceLeft, itemDropDir, attachedItems,
             manualEnemySets, activeSkill_reinforcement_points, bossState)

    int TotalSpawnCount() const;
    bool MultiSpawnHasClass(EnemyClassType classType) const;
    /// Whether the triggers for which the group waits are among `firedTriggers`.
    bool MatchTriggers(const std::set<std::string>& firedTriggers) const;
};
