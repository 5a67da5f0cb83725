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
/// - Buffer: walks along a route, then turns into another group. `assignedTriggerName2` is the name of that group.
/// - StaticReinforcer: not a group, but an invisible place where other groups appear one after the other.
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

/// A skill that is cast on all members of a group, `delay` seconds after a certain event of the stage. `trigger` is the
/// name of this event.
struct ManualSpellCast {
    UnitSkill skill{};
    std::string trigger;
    float delay = 0;
    DESCRIBE(ManualSpellCast, (), skill, trigger, delay)
};

/// A point of the route that a group walks along. `trigger` can be the name of an event of the stage. A group with the
/// spawn mode Buffer then waits at the point until this event happens.
struct TargetLocation {
    vec3 pos{0};
    Unread<bool> useAdvanced;
    std::string trigger;
    TerrainType terrainType = TerrainType::Land;
    /// If true, each member of the group has its own position: `pos` is for the first member, `indvPos` for the others.
    bool useIndvPos = false;
    std::vector<Vec3> indvPos;
    DESCRIBE(TargetLocation, (), pos, useAdvanced, trigger, terrainType, useIndvPos, indvPos)
};

/// Names an event of the stage that makes a boss stop waiting in his spell `BossRandomBuffSpellBook`. This works only
/// once: after that, `isUsed` is true.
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
        /// Events of the stage that the boss causes one after the other, for example when he changes his phase.
        std::vector<std::string> triggers;
        std::vector<TriggerCall> triggerCalls;
        DESCRIBE(BossState, (), triggers, triggerCalls)
    };

    std::string name;
    std::string id;  // all enemies of a group have the same id
    SpawnMode spawnMode = SpawnMode::Ambush;
    /// For the spawn mode Fade_In: how the group behaves after it has appeared.
    SpawnMode spawnMode2 = SpawnMode::Ambush;
    std::string onSpawnEffect;  // name of a bush or another prop, from which the group comes out
    bool disabled = false;
    Unread<bool> dontHide;
    bool spawnOnStart = false;
    bool canWanderAround = false;
    std::vector<WanderType> allowedWanderTypes;
    /// Only for the spawn mode Wander. If true, the group attacks by itself. If false, it attacks when a certain event
    /// of the stage happens.
    bool activateSelfOnAssign = false;
    bool hideFromMelee = false;
    bool hideFromMobileAttacker = false;
    SwitchMode switchMode;
    /// Factors for the damage, the walking speed and the attack range of the group's enemies. A factor below 1 has no
    /// effect. An enemy's damage and speed return to normal after its first attack without a skill.
    float attackMultiplier = 0, speedMultiplier = 0, attackRangeMultiplier = 0;
    std::vector<MultipleSpawn> multipleSpawns;  // the group's enemies if `arrangement` is Auto
    bool cannotSkipDelay = false;
    Unread<vec3> skipDelayPivot;
    /// Seconds between the event for which the group waits and the group's reaction, such as its attack.
    float activeDelayTime = 0;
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
    /// Sets of triggers, which are named events of the stage. The group waits until all triggers of one set have fired.
    /// If there are no sets, the group waits for `assignedTriggerName`.
    std::vector<MultiTriggers> assignedMultiTriggers;
    /// A name whose meaning depends on the spawn mode. A trigger is a named event of the stage.
    ///
    /// - Buffer: the group into which this group turns after its route.
    /// - Chaser: the path point at which the group begins to run.
    /// - Disguised: the trigger after which the player can tap the hidden group to make it come out.
    /// - Fade_In: the trigger for which the group waits after it has appeared.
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
    /// Only for the role Reinforcer, which calls other groups to help: the positions to which those groups walk.
    std::vector<ToSerializeVector3> placements;
    /// The names of the groups that this group calls to help. For the spawn mode StaticReinforcer, the list can also
    /// contain pauses: "Delay - 2.5" is a pause of 2.5 seconds.
    std::vector<std::string> reinforcements;
    int spawnCount = 0;
    bool canFadeInReinforcement = false;
    float fadeInWaitTime = 0;
    /// Seconds for which the group waits at each point of its route. For the spawn mode Buffer, `moveInterval2` can be
    /// larger. The group then waits for a random time between the two values.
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
    /// Whether the events of the stage for which the group waits have happened. `firedTriggers` contains the names of
    /// the events that have happened.
    bool MatchTriggers(const std::set<std::string>& firedTriggers) const;
};
