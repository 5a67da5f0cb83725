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

/// How a group comes and what it does then; `EnemySpawn::SpawnMode` to most.
ENUM(EnemySpawnMode, Ambush, Blockage, Disguised, Wander, Multiply, Disguised_Move, Fade_In, Chaser, Buffer,
     StaticReinforcer, Tower)

/// What a group does beside fighting; `EnemySpawn::SpecialRole` to most. A Reinforcement only comes when it is called.
ENUM(EnemySpecialRole, None, Reinforcer, Reinforcement, Patroller, Actor)

/// Which way a carried item jumps; `EnemySpawn::ItemDropDir` to most.
ENUM(EnemyItemDropDir, None, AttackerDir, Left, Right, Up)

/// What an enemy does while it has nobody to fight; `EnemyController::WanderType` to most.
ENUM(WanderType, Pos, Facing, Idle, Sleep)

ENUM(TerrainType, Land, Water)

/// What an enemy leaves when it falls; `EnemyController::ItemToCarry` to most.
struct ItemToCarry {
    ItemType itemType = ItemType::Empty;
    EnemyItemDropDir dropDir = EnemyItemDropDir::None;
    DESCRIBE(ItemToCarry, (), itemType, dropDir)
};

/// Members of a group that find their places themselves.
struct MultipleSpawn {
    EnemyClassType classType{};
    int amount = 0;
    DESCRIBE(MultipleSpawn, (), classType, amount)
};

/// One that has its own place.
struct ManualEnemySet {
    EnemyClassType classType{};
    int id = 0;
    bool isCaptain = false;
    EnemySpecialRole specialRole = EnemySpecialRole::None;
    vec3 manualPos{0};  // from the group's
    bool faceLeft = false;
    ItemToCarry itemToCarry;
    DESCRIBE(ManualEnemySet, (), classType, id, isCaptain, specialRole, manualPos, faceLeft, itemToCarry)
};

/// What the captain casts when a trigger fires.
struct ManualSpellCast {
    UnitSkill skill{};
    std::string trigger;
    float delay = 0;
    DESCRIBE(ManualSpellCast, (), skill, trigger, delay)
};

/// A place that enemies walk to; with a trigger they stay there until it fires.
struct TargetLocation {
    vec3 pos{0};
    Unread<bool> useAdvanced;
    std::string trigger;
    TerrainType terrainType = TerrainType::Land;
    bool useIndvPos = false;  // each member has its own place
    std::vector<Vec3> indvPos;
    DESCRIBE(TargetLocation, (), pos, useAdvanced, trigger, terrainType, useIndvPos, indvPos)
};

/// What a boss does once when a trigger fires.
struct TriggerCall {
    std::string assignedTrigger;
    Unread<std::string> methodName;
    bool isUsed = false;
    DESCRIBE(TriggerCall, (), assignedTrigger, methodName, isUsed)
};

/// A group of enemies: who they are, where and when they come, and how they behave.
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
        std::vector<std::string> triggers;  // that the boss fires
        std::vector<TriggerCall> triggerCalls;
        DESCRIBE(BossState, (), triggers, triggerCalls)
    };

    std::string name;
    std::string id;  // groups that share one are comrades
    SpawnMode spawnMode = SpawnMode::Ambush;
    SpawnMode spawnMode2 = SpawnMode::Ambush;  // of a Fade_In group, once it is there
    std::string onSpawnEffect;                 // the prop that they come out of
    bool disabled = false;
    Unread<bool> dontHide;
    bool spawnOnStart = false;
    bool canWanderAround = false;
    std::vector<WanderType> allowedWanderTypes;
    bool activateSelfOnAssign = false;  // hunts without its trigger
    bool hideFromMelee = false;
    bool hideFromMobileAttacker = false;
    SwitchMode switchMode;
    float attackMultiplier = 0, speedMultiplier = 0, attackRangeMultiplier = 0;  // below 1 they count as 1
    std::vector<MultipleSpawn> multipleSpawns;                                   // with Auto
    bool cannotSkipDelay = false;
    Unread<vec3> skipDelayPivot;
    float activeDelayTime = 0;  // from the trigger on
    float revealDelay = 0;
    bool canFadeIn = false;
    float fadeInDelay = 0;
    std::string fadeInTrigger;
    bool isFadedIn = false;
    int skipDelayBonusTier = 0;  // -1 for none
    vec3 assignedSpawnPos{0};
    bool triggerBeforeStart = false;
    std::string assignedTriggerName;
    Unread<std::vector<std::string>> assignedTriggers;
    std::vector<MultiTriggers> assignedMultiTriggers;  // take the place of the single one
    std::string assignedTriggerName2;                  // a trigger, a group or a path point: each mode has its own use
    Unread<bool> isTrigger;
    Unread<TriggerSet::Type> triggerType;
    Unread<int> unitX;
    std::vector<TriggerSet> triggerSets;  // those that count stand in the next list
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
    std::vector<ToSerializeVector3> placements;  // of the reinforcements
    std::vector<std::string> reinforcements;     // groups, or "Delay - 2.5"
    int spawnCount = 0;
    bool canFadeInReinforcement = false;
    float fadeInWaitTime = 0;
    float moveInterval = 0, moveInterval2 = 0;  // a Buffer group takes any time between them
    Unread<std::vector<TerrainType>> targetLocsTerrains;
    std::vector<TargetLocation> targetLocations;
    bool isPingPong = false;
    bool waitForComrades = false;
    bool isActivated = false;
    Arrangement arrangement = Arrangement::Manual;
    bool autoFaceLeft = false;
    ItemDropDir itemDropDir = ItemDropDir::None;
    std::vector<ItemType> attachedItems;          // for the first members, one each
    std::vector<ManualEnemySet> manualEnemySets;  // with Manual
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
    /// Have the triggers fired that release the group?
    bool MatchTriggers(const std::set<std::string>& fired) const;
};
