#pragma once

#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/LifeRef.h"
#include "engine/time/Sequence.h"
#include "records/AilmentDetail.h"
#include "records/LevelUp.h"
#include "records/StatInfo.h"
#include "units/SummonSlot.h"

class EnemyController;

/// The state of a character on the player's side, mostly used as `PlayerController::State`. None: a sequence is running
/// that must not be disturbed, such as a fight.
ENUM(PlayerState, None, WalkWithSummoner, Idle, MoveToEnemy, MoveToMoveTarget, MoveToBattlePoint, UseSkill, SummonUnit)

/// All that a character on the player's side remembers of its present life. The next life begins with a new record.
struct PlayerLife {
    /// An enemy that the unit ignores for the moment.
    struct EnemyHolder {
        Ref<EnemyController> enemy;
        float timer = 0;
    };

    LifeNumber number;
    PlayerState state = PlayerState::None;
    bool isSummonedUnit = false;  // true from the summon on, even before the unit appears
    float readyTimer = 0;         // seconds left, after a summon, in which enemies prefer other targets
    float idleTimer = 0;          // seconds left in which the unit only walks with the summoner
    float justSummonedTimer = 0;  // seconds left, after a summon, in which the state does not change
    vec3 summonPos{0};            // where the unit appears
    Ref<SummonSlot> summonSlot;

    // Each flag is set by a running sequence and cleared when that sequence ends.
    Flag isBattling, isCastingSpell, isSwordPlaying, isHurting, isLevelUp, isShowingLevelUp;
    Flag isTurningToGhost, isReviving, isDisablingUnit;
    SequenceHandle battle;
    bool engaging = false;          // an attack clip is running
    bool isRangeAttacking = false;  // the latest attack was a shot

    bool isDead = false, isGhost = false;
    bool modIsUnitAttackAble = true;
    int stunCount = 0;
    std::vector<StatInfo> buffs;  // active buffs
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0, healthDropTimer = 0;
    bool disableAilmentAnimOnEnd = false;  // hide the ailment's effect when the present clip ends

    int level = 1;
    std::vector<UpgradeType> upgradedTypes;  // the stats that the last level raised
    bool healthIsUpgraded = false, attackIsUpgraded = false, defenseIsUpgraded = false, attackSpeedIsUpgraded = false;
    AttackType initAttackType = AttackType::Melee;  // the usual attackType; some units change it during a fight
    float attackMultiplier = 1, coolDownSpeedMultiplier = 1, criticalAttackMultiplier = 1, defenseMultiplier = 1,
          levelUpCostMultiplier = 1, moveSpeedMultiplier = 1, splashDamageMultiplier = 1;
    float buffMovementMultiplier = 1, modAttackRadius = 0, mtpAttackRadius = 1;

    Ref<Object> curTarget;  // an enemy, an obstacle, the unit's slot, or its MoveToPoint
    Ref<EnemyController> curEnemy;
    Registry<EnemyController> handlingEnemies, unreachableEnemies, unreachableTowers;
    std::vector<EnemyHolder> onHoldEnemies;
    BattlePointHold battlePoint;
    std::vector<Ref<BattlePoint>> surroundPoints;

    bool canMove = false;
    vec3 moveToTarget{0}, ghostMovePoint{0};
    bool inSummonSlot = false;
    bool isCarriedBySlot = false;        // the unit stands in its slot, and moves because the slot moves
    Ref<BattlePoint> queuedMovePoint;    // a move order that waits until the unit is no longer busy
    bool forceStopMoveToTarget = false;  // the present move order no longer counts
    bool manuallyMoved = false;
    float manualMoveTimer = 0;
    float facingTimer = 0, randFacingTime = 4;
    std::string requestedClip;  // the basic clip that was requested in the previous frame
};
