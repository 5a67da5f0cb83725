#pragma once

#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/OneLife.h"
#include "engine/time/Sequence.h"
#include "records/AilmentDetail.h"
#include "records/LevelUp.h"
#include "records/StatInfo.h"
#include "units/SummonSlot.h"

class EnemyController;

/// What a character of our side is about; `PlayerController::State` to most. None: something goes on that nobody else
/// may disturb, such as a fight.
ENUM(PlayerState, None, WalkWithSummoner, Idle, MoveToEnemy, MoveToMoveTarget, MoveToBattlePoint, UseSkill, SummonUnit)

/// All that a character of our side remembers of its present life. The next one begins with a new record.
struct PlayerLife {
    /// An enemy that it has put aside for a while.
    struct EnemyHolder {
        Ref<EnemyController> enemy;
        float timer = 0;
    };

    LifeNumber number;
    PlayerState state = PlayerState::None;
    bool isSummonedUnit = false;  // taken from the pool, and there or on its way
    float readyTimer = 0;         // until then enemies do not choose it,
    float idleTimer = 0;          // it does nothing but walk,
    float justSummonedTimer = 0;  // and keeps its state
    vec3 summonPos{0};            // where it appears
    Ref<SummonSlot> summonSlot;

    // Held up by sequences, so they fall with them.
    Flag isBattling, isCastingSpell, isSwordPlaying, isHurting, isLevelUp, isShowingLevelUp;
    Flag isTurningToGhost, isReviving, isDisablingUnit;
    Running battle;
    bool engaging = false, isRangeAttacking = false;  // while it battles: a blow goes on; the latest was a shot

    bool isDead = false, isGhost = false;
    bool modIsUnitAttackAble = true;
    int stunCount = 0;
    std::vector<StatInfo> buffs;  // in force
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0, healthDropTimer = 0;
    bool disableAilmentAnimOnEnd = false;  // the clip that shows on it is the ailment's last

    int level = 1;
    std::vector<UpgradeType> upgradedTypes;  // by the last level
    bool healthIsUpgraded = false, attackIsUpgraded = false, defenseIsUpgraded = false, attackSpeedIsUpgraded = false;
    AttackType initAttackType = AttackType::Melee;  // what it returns to
    float attackMultiplier = 1, coolDownSpeedMultiplier = 1, criticalAttackMultiplier = 1, defenseMultiplier = 1,
          levelUpCostMultiplier = 1, moveSpeedMultiplier = 1, splashDamageMultiplier = 1;
    float buffMovementMultiplier = 1, modAttackRadius = 0, mtpAttackRadius = 1;

    Ref<Object> curTarget;  // an enemy, an obstacle, its slot, or where it was sent
    Ref<EnemyController> curEnemy;
    Registry<EnemyController> handlingEnemies, unreachableEnemies, unreachableTowers;
    std::vector<EnemyHolder> onHoldEnemies;
    PlaceHold battlePoint;
    std::vector<Ref<BattlePoint>> surroundPoints;

    bool canMove = false;
    vec3 moveToTarget{0}, ghostMovePoint{0};
    bool inSummonSlot = false;
    Ref<BattlePoint> queuedMove;  // an order that waits until it is free
    bool forceStopMoveToTarget = false;
    bool manuallyMoved = false;
    float manualMoveTimer = 0;
    float facingTimer = 0, randFacingTime = 4;
    std::string wantedClip;  // in the frame before, while nothing special happened
};
