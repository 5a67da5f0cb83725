#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battlefield/BattlePoint.h"
#include "battlefield/OneLife.h"
#include "battlefield/TriggerTally.h"
#include "engine/time/Sequence.h"
#include "records/AilmentDetail.h"
#include "records/EnemySpawn.h"
#include "records/StatInfo.h"

class AnimEventTargetController;
class EnemyController;
class PlayerController;
class WaveLineController;

/// What an enemy is about; `EnemyController::State` to most. None: something goes on that will set the next state, such
/// as a fight. Preparing, Trapping and CoolingDown are for traps.
ENUM(EnemyState, None, Idle, WaitThenFindTarget, MoveToTarget, MoveToBattlePoint, Retreat, Chaser, MoveToObstacle,
     FindTargetAtObstacle, WaitAtObstacle, Preparing, Trapping, CoolingDown, Wait, Stun)

/// All that an enemy remembers of its present life. The next one begins with a new record.
struct EnemyLife {
    LifeNumber number;
    EnemyState state = EnemyState::None;

    // ---- its group
    std::shared_ptr<EnemySpawn> spawn;           // its own copy
    std::shared_ptr<EnemySpawn> prevEnemySpawn;  // what it was before it turned into another group
    std::shared_ptr<EnemySpawn> convertToSpawn;  // what it is about to turn into
    bool spawnIsConvert = false;
    int targetLocId = -1;  // its number in the group
    int totalEnemyAmt = 0;
    bool isCaptain = false;
    Ref<EnemyController> captain;
    bool knowsComrades = false;
    std::vector<Ref<EnemyController>> comrades;
    ItemToCarry itemToCarry;
    float attackMultiplier = 1, speedMultiplier = 1, attackRangeMultiplier = 1;
    std::vector<std::vector<std::string>> multiTriggers;  // that have fired, of each set
    std::shared_ptr<TriggerTally> enemySpawnTriggerSets;  // what the group fires; its captain counts, even as he falls

    // ---- from hiding to hunting
    bool isActivated = false;
    bool comesFromNowhere = false;  // else it lies in sight until it is activated
    Flag isActivatingEnemy, isDelayingActivation, isRevealing, isRevealDelaying, isWakingUp;
    bool isFadedIn = false;
    Ref<AnimEventTargetController> animEventTargetComp;
    bool alreadyReveal = false;
    static constexpr int NOT_TAPPED = -2;
    int nudgeHp = NOT_TAPPED;
    Ref<Object> showTapGO, nudgeBar;   // hints over a disguise
    Ref<WaveLineController> waveLine;  // counts down where a group waits
    float waitTimer = 0, waveTimer = 0;
    bool delayIsCancelled = false;
    Flag isInitEnemyWaveTut;
    float intervalTimer = 0;  // of one who calls others
    int reinforcementCount = 0;

    // ---- on its way
    bool canMove = false;
    vec3 moveTarget{0}, offsetPos{0};
    Flag isChangingMoveToTarget, isChangingTerrain;
    Running terrainChange;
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
    std::string retreatAnim;  // while it rests there
    bool retreatAnimPlayed = false;
    Flag isPlayingRetreatAnim, isDelaying;

    // ---- in a fight
    Ref<Object> curTarget;
    Ref<PlayerController> target;           // the same, if it is a unit
    Ref<PlayerController> potentialTarget;  // while an obstacle is in the way
    PlaceHold battlePoint, targetSurroundPos;
    Ref<BattlePoint> novakCachedBP;  // where a boss stands when it is stunned
    std::vector<Ref<BattlePoint>> surroundPoints;
    Running battle, customAnimation;
    Flag isBattling, isCastingSpell, isPlayingCustomAnimation, isHurtFace, isFindingTarget, isLosingTarget;
    Flag engaging;  // a blow or a skill is being shown
    bool inRangeCheck = false;
    Flag isWaitThenRangeCheck;
    int hurtFaceCount = 0;

    // ---- health
    bool isDead = false, isDefeated = false;
    bool immortal = false;
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0;
    int stunCount = 0;
    std::vector<StatInfo> buffs;  // that it has been given, and will have to give back
    float buffSpeedMultiplier = 1;
    bool modIsUnitAttackAble = true;
    bool pauseAnimator = false;
    std::string currentAnimName;
    std::string wantedClip;  // in the frame before, while nothing special happened
};
