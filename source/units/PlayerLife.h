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

/// What a character on the player's side is doing. None means that the character does nothing yet, or that an action is
/// running, such as a fight. When the action ends, it sets the next state.
ENUM(PlayerState, None, WalkWithSummoner, Idle, MoveToEnemy, MoveToMoveTarget, MoveToBattlePoint, UseSkill, SummonUnit)

/// The state of a character on the player's side during one life, which ends when the character leaves the battle. If
/// the character is summoned again, it begins with a new record.
struct PlayerLife {
    /// An enemy that the unit ignores for a moment.
    struct EnemyHolder {
        Ref<EnemyController> enemy;
        /// Seconds for which the unit still ignores the enemy. At present, the timer always starts at 0.
        float timer = 0;
    };

    LifeNumber number;
    PlayerState state = PlayerState::None;
    bool isSummonedUnit = false;  // true as soon as the unit is summoned, even before it appears
    float readyTimer = 0;         // seconds left, after a summon, in which enemies prefer other targets
    float idleTimer = 0;          // seconds left in which a new unit only walks to its place beside the summoner
    float justSummonedTimer = 0;  // seconds left, after a summon, in which `state` does not change
    vec3 summonPos{0};            // where the summoned unit appears
    Ref<SummonSlot> summonSlot;

    // Each of these flags is true while the unit is doing what its name says. isSwordPlaying: the unit draws its weapon
    // or puts it away. isDisablingUnit: the unit leaves the battle.
    Flag isBattling, isCastingSpell, isSwordPlaying, isHurting, isLevelUp, isShowingLevelUp;
    Flag isTurningToGhost, isReviving, isDisablingUnit;
    SequenceHandle battle;
    bool engaging = false;          // an attack clip is running; only valid while `isBattling` is true
    bool isRangeAttacking = false;  // the latest attack was a shot

    bool isDead = false, isGhost = false;
    bool modIsUnitAttackAble = true;  // whether enemies can attack the unit; a buff can prevent it
    int stunCount = 0;                // number of effects that stun the unit now
    std::vector<StatInfo> buffs;      // the buffs that the unit has now
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0, healthDropTimer = 0;
    bool disableAilmentAnimOnEnd = false;  // the effect of an ailment, such as poison, disappears when its clip ends

    int level = 1;
    std::vector<UpgradeType> upgradedTypes;  // the stats that the unit's last level-up has changed
    bool healthIsUpgraded = false, attackIsUpgraded = false, defenseIsUpgraded = false, attackSpeedIsUpgraded = false;
    AttackType initAttackType = AttackType::Melee;  // how the unit usually attacks; some ranged units switch to melee
    float attackMultiplier = 1, coolDownSpeedMultiplier = 1, criticalAttackMultiplier = 1, defenseMultiplier = 1,
          levelUpCostMultiplier = 1, moveSpeedMultiplier = 1, splashDamageMultiplier = 1;
    float buffMovementMultiplier = 1, modAttackRadius = 0, mtpAttackRadius = 1;

    /// What the unit attacks or walks to, or null: an enemy, an obstacle, its place beside the summoner, or the
    /// destination of a move order.
    Ref<Object> curTarget;
    Ref<EnemyController> curEnemy;  // the target if it is an enemy, otherwise null
    Registry<EnemyController> handlingEnemies, unreachableEnemies, unreachableTowers;
    std::vector<EnemyHolder> onHoldEnemies;
    BattlePointHold battlePoint;
    std::vector<Ref<BattlePoint>> surroundPoints;

    bool canMove = false;
    vec3 moveToTarget{0}, ghostMovePoint{0};
    bool inSummonSlot = false;
    bool isCarriedBySlot = false;        // the unit moves together with its place beside the summoner
    Ref<BattlePoint> queuedMovePoint;    // where the player has sent the unit while it was busy, or null
    bool forceStopMoveToTarget = false;  // the player has cancelled the move order that the unit is carrying out
    bool manuallyMoved = false;          // true during a move order, and for some seconds afterwards
    float manualMoveTimer = 0;           // seconds for which the unit still holds its position after a move order
    float facingTimer = 0, randFacingTime = 4;
    /// The clip for walking or standing that was requested in the previous frame. The figure only changes to a clip
    /// that is requested in two frames in a row, so that it does not flicker between the two.
    std::string requestedClip;
};
