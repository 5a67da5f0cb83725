#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/LifeRef.h"
#include "battlefield/TriggerCounter.h"
#include "engine/time/Sequence.h"
#include "records/AilmentDetail.h"
#include "records/EnemySpawn.h"
#include "records/StatInfo.h"

class AnimEventTargetController;
class EnemyController;
class PlayerController;
class WaveLineController;

/// The state of an enemy, mostly used as `EnemyController::State`. None: a sequence is running that will set the next
/// state, such as a fight. Preparing, Trapping and CoolingDown are for traps.
ENUM(EnemyState, None, Idle, WaitThenFindTarget, MoveToTarget, MoveToBattlePoint, Retreat, Chaser, MoveToObstacle,
     FindTargetAtObstacle, WaitAtObstacle, Preparing, Trapping, CoolingDown, Wait, Stun)

/// All that an enemy remembers of its present life. The next life begins with a new record.
struct EnemyLife {
    LifeNumber number;
    EnemyState state = EnemyState::None;

    // ---- group
    std::shared_ptr<EnemySpawn> spawn;           // the enemy's own copy of the group's record
    std::shared_ptr<EnemySpawn> prevEnemySpawn;  // the group's record before it turned into another group
    std::shared_ptr<EnemySpawn> convertToSpawn;  // the record of the group into which this one will turn
    bool spawnIsConvert = false;                 // true while the group turns into another one
    int targetLocId = -1;                        // the enemy's number in its group, which decides where it stands
    int totalEnemyAmt = 0;
    bool isCaptain = false;
    Ref<EnemyController> captain;
    bool hasFoundComrades = false;
    std::vector<Ref<EnemyController>> comrades;
    ItemToCarry itemToCarry;
    float attackMultiplier = 1, speedMultiplier = 1, attackRangeMultiplier = 1;
    std::vector<std::vector<std::string>> multiTriggers;    // for each set of triggers, those that have fired
    std::shared_ptr<TriggerCounter> enemySpawnTriggerSets;  // the triggers that the captain fires for the group

    // ---- hiding and activation
    bool isActivated = false;
    bool isInvisibleUntilActivated = false;  // otherwise the enemy is visible before its activation clip, too
    Flag isActivatingEnemy, isDelayingActivation, isRevealing, isRevealDelaying, isWakingUp;
    bool isFadedIn = false;
    Ref<AnimEventTargetController> animEventTargetComp;
    bool alreadyReveal = false;
    static constexpr int NOT_TAPPED = -2;
    int nudgeHp = NOT_TAPPED;
    Ref<Object> showTapGO, nudgeBar;   // hints above a disguise
    Ref<WaveLineController> waveLine;  // the ring that counts down while a group waits
    float waitTimer = 0, waveTimer = 0;
    bool delayIsCancelled = false;
    Flag isInitEnemyWaveTut;
    float intervalTimer = 0;     // seconds since the last call for reinforcements
    int reinforcementCount = 0;  // number of groups that this reinforcer has called

    // ---- movement
    bool canMove = false;
    vec3 moveTarget{0}, offsetPos{0};
    Flag isChangingMoveToTarget, isChangingTerrain;
    SequenceHandle terrainChange;
    TerrainType terrainType = TerrainType::Land;
    WanderType wanderType = WanderType::Pos;
    float wanderingTimer = 0;
    std::string currentWanderIdle = "Idle";
    std::vector<vec3> patrolPoints;
    int patrolPointIndex = 0, pingPongDir = 1;
    float patrolTimer = 0;
    std::vector<vec3> chaserPoints;
    int chaserPointsIndex = 0;
    vec3 retreatPoint{0};
    std::string retreatAnim;  // the clip that plays at the retreat point
    bool retreatAnimPlayed = false;
    Flag isPlayingRetreatAnim, isDelaying;

    // ---- in a fight
    Ref<Object> curTarget;
    Ref<PlayerController> target;           // curTarget, if it is on the player's side
    Ref<PlayerController> potentialTarget;  // the next target while an obstacle is in the way
    BattlePointHold battlePoint, targetSurroundPos;
    Ref<BattlePoint> novakCachedBP;  // where a boss stands while he is stunned: he has taken this point from a unit
    std::vector<Ref<BattlePoint>> surroundPoints;
    SequenceHandle battle, customAnimation;
    Flag isBattling, isCastingSpell, isPlayingCustomAnimation, isHurtFace, isFindingTarget, isLosingTarget;
    Flag engaging;              // an attack or a skill is running
    bool inRangeCheck = false;  // the enemy stands near its target and waits for a free battle point
    Flag isRangeCheckScheduled;
    int hurtFaceCount = 0;

    // ---- health
    bool isDead = false, isDefeated = false;
    bool immortal = false;
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0;
    int stunCount = 0;
    std::vector<StatInfo> buffs;  // active buffs
    float buffSpeedMultiplier = 1;
    bool modIsUnitAttackAble = true;
    bool pauseAnimator = false;
    std::string currentAnimName;
    std::string requestedClip;  // the idle or walk clip that was requested in the previous frame
};
