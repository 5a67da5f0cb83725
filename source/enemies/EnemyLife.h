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

/// What an enemy does at the moment. None means that the enemy is busy, for example with a fight. Traps are enemies,
/// too, and only they can be Preparing, Trapping or CoolingDown.
ENUM(EnemyState, None, Idle, WaitThenFindTarget, MoveToTarget, MoveToBattlePoint, Retreat, Chaser, MoveToObstacle,
     FindTargetAtObstacle, WaitAtObstacle, Preparing, Trapping, CoolingDown, Wait, Stun)

/// All that an enemy remembers of its present life. It is reset when the enemy leaves the battle.
struct EnemyLife {
    LifeNumber number;
    EnemyState state = EnemyState::None;

    // ---- group
    std::shared_ptr<EnemySpawn> spawn;           // the record of the enemy's group; each enemy has its own copy
    std::shared_ptr<EnemySpawn> prevEnemySpawn;  // the record of the group to which the enemy belonged before, or null
    std::shared_ptr<EnemySpawn> convertToSpawn;  // the record that will replace `spawn` soon, or null
    bool spawnIsConvert = false;                 // true only while the enemy changes to its next group
    /// The enemy's number in its group, from 0, or -1 if it has none. At some points of the group's route, each number
    /// has its own position.
    int targetLocId = -1;
    int totalEnemyAmt = 0;
    bool isCaptain = false;
    Ref<EnemyController> captain;
    bool hasFoundComrades = false;
    std::vector<Ref<EnemyController>> comrades;
    ItemToCarry itemToCarry;
    float attackMultiplier = 1, speedMultiplier = 1, attackRangeMultiplier = 1;
    /// A group can wait for several sets of triggers (events of the stage). The group acts as soon as all triggers of
    /// one set have fired. For each set, this is the list of triggers that have fired so far.
    std::vector<std::vector<std::string>> multiTriggers;
    /// Counts what happens to the group to which the enemy belongs, such as hits and deaths. When a count is high
    /// enough, a trigger (a named event of the stage) fires.
    std::shared_ptr<TriggerCounter> enemySpawnTriggerSets;

    // ---- hiding and activation
    bool isActivated = false;
    bool isInvisibleUntilActivated = false;  // true: the enemy appears only when its activation clip starts
    Flag isActivatingEnemy, isDelayingActivation, isRevealing, isRevealDelaying, isWakingUp;
    bool isFadedIn = false;
    Ref<AnimEventTargetController> animEventTargetComp;
    bool alreadyReveal = false;
    static constexpr int NOT_TAPPED = -2;
    int nudgeHp = NOT_TAPPED;
    Ref<Object> showTapGO;             // a picture of a finger, which asks the player to tap the enemy
    Ref<Object> nudgeBar;              // shows how many more taps are needed
    Ref<WaveLineController> waveLine;  // the ring that counts down until the enemy's group attacks
    float waitTimer = 0, waveTimer = 0;
    bool delayIsCancelled = false;
    Flag isInitEnemyWaveTut;
    float intervalTimer = 0;     // seconds since the enemy has last called reinforcements
    int reinforcementCount = 0;  // how many groups of reinforcements the enemy has called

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
    std::string retreatAnim;  // the clip that the enemy plays when it has reached the retreat point
    bool retreatAnimPlayed = false;
    Flag isPlayingRetreatAnim, isDelaying;

    // ---- in a fight
    Ref<Object> curTarget;
    Ref<PlayerController> target;  // the character that is the enemy's target, or null
    /// The character that the enemy wants to attack, but cannot reach yet because of an obstacle. Null if there is
    /// none.
    Ref<PlayerController> potentialTarget;
    BattlePointHold ownBattlePoint, targetSurroundPos;
    /// The battle point (BP), a place for a fighter, that this boss has taken from a unit with a spell, or null. If the
    /// boss is stunned near this point, he occupies it.
    Ref<BattlePoint> novakCachedBP;
    std::vector<Ref<BattlePoint>> surroundPoints;
    SequenceHandle battle, customAnimation;
    Flag isBattling, isCastingSpell, isPlayingCustomAnimation, isHurtFace, isFindingTarget, isLosingTarget;
    Flag engaging;  // an attack or a skill is running
    /// True while the enemy waits near its target, because all places around the target are taken. If the target walks
    /// away, the enemy follows.
    bool inRangeCheck = false;
    Flag isPursuitScheduled;
    int hurtFaceCount = 0;

    // ---- health
    bool isDead = false, isDefeated = false;
    bool immortal = false;
    AilmentDetail ailment = NoAilment();
    float ailmentTimer = 0;
    int stunCount = 0;
    std::vector<StatInfo> buffs;
    float buffSpeedMultiplier = 1;
    bool modIsUnitAttackAble = true;
    bool pauseAnimator = false;
    std::string currentAnimName;
    std::string requestedClip;  // the idle or walk clip that was requested in the previous frame
};
