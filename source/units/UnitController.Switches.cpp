#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// The state changes of followers that look for a fight or are on their way to one.

namespace {
constexpr float NEXT_TO_RADIUS = 2 * Const::ColRadius;
constexpr float SLOW_ENEMY_MAX_SPEED = 5;
constexpr int FRAMES_BETWEEN_FIGHT_CHECKS = 5;

/// Returns the obstacle in the summoner's way if it must still be destroyed, otherwise null.
ObstacleController* ObstacleToBreak() {
    ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && obstacle->HasToBeBroken() ? obstacle : nullptr;
}
}  // namespace

// ---- Idle

/// Decides what a waiting follower does next: fight an enemy, attack the obstacle in the way, or follow the summoner.
void UnitController::StateSwitch_Unit_Idle() {
    if (!HandlingEnemies().Empty()) {  // the enemies that the unit has taken on
        if (EnemyController* enemy = ChooseNextEnemy()) {
            CurTarget(enemy->object);
            const bool hasPlaceToFight =
                attackType == AttackType::Range ? TakeBattlePoint_Ranged(enemy) : TakeBattlePoint_Melee(enemy);
            if (hasPlaceToFight) StateSwitch_Unit_Idle_MoveToBattlePointOrBattle();
            return;
        }
        // The unit can fight none of these enemies now. It drops them, and will look for others.
        CurTarget(nullptr);
        ClearHandlingEnemies();
    }
    const bool goesToObstacle = AttackOnObstacle();
    if (!goesToObstacle && CanIdleToWalk()) CurrentState(State::WalkWithSummoner);
}

/// Returns the enemy to fight next, or null. Melee units prefer enemies that do not attack another unit.
EnemyController* UnitController::ChooseNextEnemy() const {
    const Enemies handlingEnemies = HandlingEnemyList();
    if (attackType == AttackType::Range) return GetNearestEnemy(handlingEnemies);
    const Enemies freeEnemies = FilteredHandlingEnemies();
    return GetNearestEnemy(freeEnemies.empty() ? handlingEnemies : freeEnemies, UNLIMITED_RADIUS,
                           /*skipEnemiesWithoutRoom=*/true);
}

/// Returns the enemies that the unit has taken on, without those that attack another unit. Attackers of the summoner
/// stay in the list.
PlayerController::Enemies UnitController::FilteredHandlingEnemies() const {
    Enemies enemies = HandlingEnemyList();
    std::erase_if(enemies, [this](const EnemyController* enemy) {
        const Object* target = enemy->CurTarget();
        return target && target != object && target != SummonerController::summoner->object;
    });
    return enemies;
}

/// Drops an enemy that is retreating, if the unit has taken on other enemies, too. Returns whether the enemy was
/// dropped.
bool UnitController::DropRetreatingEnemy(EnemyController* enemy) {
    if (HandlingEnemies().Count() < 2 || enemy->CurrentState() != EnemyController::State::Retreat) return false;
    RemoveFromHandlingEnemies(enemy);
    return true;
}

/// Takes a place from which the unit can shoot at the enemy. Returns false if the unit drops the enemy instead, because
/// the enemy is out of range and retreats.
bool UnitController::TakeBattlePoint_Ranged(EnemyController* enemy) {
    const vec3 enemyPosition = enemy->object->Position();
    if (!EnemyIsInRange(enemy, ActiveAttackRadius())) {
        const bool wasDropped = DropRetreatingEnemy(enemy);
        if (wasDropped) return false;
    }
    const bool hasSuitablePlace =
        CurBattlePoint() && TargetIsInRange(enemyPosition, CurBattlePoint()->globalPos, ActiveAttackRadius());
    if (hasSuitablePlace) return true;

    // A ranged unit also fights in melee when an enemy is close. For this it takes a place next to the enemy.
    const bool isAttackedInMelee = enemy->CurTarget() == object && EnemyIsInRange(enemy, ActiveMeleeRadius());
    BattlePoint* newPlace = isAttackedInMelee ? GetNearestEnemySurroundPoint(enemy) : nullptr;
    if (!newPlace) newPlace = FindBattlePointAlgorithm(enemyPosition);
    CheckAndReplaceBattlePoint(newPlace);  // null: the unit keeps its present place
    return true;
}

/// Chooses the place for a melee fight: next to an enemy that has stopped, or where the unit can wait for an enemy that
/// is coming. Returns false if the unit first has to walk to the enemy, or no longer fights it.
bool UnitController::TakeBattlePoint_Melee(EnemyController* enemy) {
    const vec3 enemyPosition = enemy->object->Position();
    const float sightRadius = std::max(visionRadius, ActiveAttackRadius());
    const bool isInSight = EnemyIsInRange(enemy, sightRadius);
    // An enemy that has stopped to fight has places around it, one for each attacker.
    const bool enemyHasStopped = !enemy->SurroundPoints().empty();
    const bool canWaitAtPresentPlace =
        CurBattlePoint() && TargetIsInRange(enemyPosition, CurBattlePoint()->globalPos, sightRadius);
    BattlePoint* newPlace = nullptr;  // null: the unit keeps its present place
    if (enemyHasStopped) {
        newPlace = GetNearestEnemySurroundPoint(enemy);
        if (!newPlace) {       // all places around the enemy are taken
            HoldEnemy(enemy);  // the unit ignores this enemy for a moment
            return false;
        }
    } else if (!isInSight) {
        const bool wasDropped = DropRetreatingEnemy(enemy);
        if (!wasDropped) CurrentState(State::MoveToEnemy);
        return false;
    } else if (!canWaitAtPresentPlace) {
        // The enemy is coming. The unit waits for it at the nearest free place in the enemy's direction.
        newPlace = FindBattlePointAlgorithm_v2(enemyPosition);
    }
    CheckAndReplaceBattlePoint(newPlace);
    return true;
}

/// Takes a new place. If `point` is null, the unit keeps its present place.
void UnitController::CheckAndReplaceBattlePoint(BattlePoint* point) {
    if (point && point != CurBattlePoint()) CurBattlePoint(point);
}

/// Sends the unit to its place. Starts the fight if the unit already stands there.
void UnitController::StateSwitch_Unit_Idle_MoveToBattlePointOrBattle() {
    const BattlePoint* battlePoint = CurBattlePoint();
    if (!battlePoint) return;
    if (CanMoveWithAilment()) {
        const bool hasArrived = TargetIsInRange(battlePoint->globalPos, object->Position(), NEXT_TO_RADIUS);
        if (!hasArrived) return CurrentState(State::MoveToBattlePoint);
        const bool canBegin = CheckCanBattleExtra();  // a melee unit waits until an enemy is in reach
        if (!canBegin) {
            if (SurroundPoints().empty()) ArrangeSurroundPoints();  // places for the enemies that will come
            return;
        }
    } else {  // the unit cannot move, and fights only an enemy that is near enough
        const bool canReachTarget = TargetIsInRange(CurTarget()->Position(), object->Position(), ActiveAttackRadius());
        if (!canReachTarget) return;
    }
    if (!CanBattle()) return;   // it is already fighting, or an ailment keeps it from attacking
    CurrentState(State::None);  // the fight sets the next state when it ends
    StartBattleSequence();
}

/// Whether the unit can start to fight from the place where it stands. A melee unit waits until one of its enemies is
/// in reach, and makes this enemy its target.
bool UnitController::CheckCanBattleExtra() {
    if (!Instant::FrameCountReached(FRAMES_BETWEEN_FIGHT_CHECKS)) return false;  // one check in five frames is enough
    // Surround points are the places next to a character, where its opponents stand. A melee unit that has such places
    // waits until an enemy comes.
    const bool waitsForEnemy = attackType != AttackType::Range && !SurroundPoints().empty();
    if (!waitsForEnemy) return true;
    const auto isInMeleeReach = [this](const EnemyController* enemy) {
        const bool enemyStandsStill = enemy->IsBattling() || enemy->CurrentState() == EnemyController::State::Stun;
        if (enemyStandsStill) return enemy->HasSurroundPoint(CurBattlePoint());  // the unit must be next to the enemy
        // The enemy is coming. It must have arrived at a place next to the unit.
        const BattlePoint* enemysPlace = enemy->TargetSurroundPos();
        if (!enemysPlace) return EnemyIsInRange(enemy, ActiveAttackRadius());
        return HasSurroundPoint(enemysPlace) &&
               TargetIsInRange(enemy->object->Position(), enemysPlace->globalPos, NEXT_TO_RADIUS);
    };
    if (CurEnemy() && isInMeleeReach(CurEnemy())) return true;
    // The unit's target is out of reach. Another enemy that the unit has taken on may be near enough.
    for (const EnemyController* enemy : HandlingEnemies().All()) {
        if (!isInMeleeReach(enemy)) continue;
        CurTarget(enemy->object);
        return true;
    }
    return false;
}

// ---- MoveToEnemy

/// Called in each frame on the way to an enemy. Stops when the enemy is near enough or gone, or when the unit reaches
/// the edge of the summoner's move range.
void UnitController::StateSwitch_Unit_MoveToEnemy() {
    EnemyController* enemy = CurEnemy();
    if (enemy && CanMoveWithAilment()) {
        // An enemy that has stopped to fight has places around it. A melee unit takes one of them in the state Idle.
        const bool enemyHasStopped = !enemy->SurroundPoints().empty();
        if (enemy->IsDead() || enemy->IsInvisible()) {
            CurTarget(nullptr);
            RemoveFromHandlingEnemies(enemy);
        } else if (attackType == AttackType::Range || !enemyHasStopped) {
            // A melee unit stops early and waits for the enemy to come. For a fast enemy it stops even earlier.
            const bool isFastEnemy = enemy->speed > SLOW_ENEMY_MAX_SPEED;
            const float waitingRadius = isFastEnemy ? visionRadius : visionRadiusSmall;
            const bool waitsForEnemy = attackType == AttackType::Melee && waitingRadius > attackRadius;
            const float stopRadius = waitsForEnemy ? waitingRadius : ActiveAttackRadius();
            const vec3 summonerPosition = SummonerController::summoner->object->Position();
            const bool isInsideMoveRange = TargetIsInRange(object->Position(), summonerPosition,
                                                           SummonerController::MoveRangeRadius() - MOVE_RANGE_MARGIN);
            if (!isInsideMoveRange)
                RemoveFromHandlingEnemies(enemy);  // the unit would get too far away from the summoner
            else if (!EnemyIsInRange(enemy, stopRadius))
                return PreBattleCastSpell(enemy);  // the unit walks on, and may cast a spell on the way
        }
    }
    // In all other cases the unit stops. In the state Idle it starts to fight, or looks for another enemy.
    CurrentState(State::Idle);
}

// ---- MoveToMoveTarget

/// Called in each frame while the unit carries out a move order. Ends the order when the unit has arrived, when the
/// order no longer counts, or when the unit has been busy with a level-up or a spell for too long.
void UnitController::StateSwitch_Unit_MoveToMoveTarget() {
    const bool isBusy = life.isLevelUp || IsCastingSpell();
    const bool hasDestination = CurTarget() && CurTarget() == moveToPointGo;
    const bool isOrderCancelled = ForceStopMoveToTarget();
    if (isBusy) {
        mtmtTimer -= Time::Delta();  // the time after which a busy unit gives up the order
        const bool givesUpOrder = mtmtTimer <= 0;
        if (!givesUpOrder) return;
    } else if (SummonerController::IsEngaged() && hasDestination && !isOrderCancelled) {
        const bool hasArrived = IsAt(CurTarget()->Position());
        if (!hasArrived) return;
    } else {  // the order no longer counts, for example because the summoner has walked on
        CurTarget(nullptr);
        ForceStopMoveToTarget(false);  // forgets that the order was cancelled
        CurBattlePoint(nullptr);
    }
    // The order has ended.
    EnableMoveTargetSprite(false);  // hides the mark at the destination
    CurrentState(IsGhost() ? State::WalkWithSummoner : State::Idle);
}

// ---- MoveToBattlePoint

/// Whether the unit has reached its place. Also true if it has lost its place.
bool UnitController::HasArrived() const { return !CurBattlePoint() || IsAt(CurBattlePoint()->globalPos); }

/// Called in each frame on the way to the unit's place. A ranged unit may choose another enemy or a better place
/// meanwhile. On arrival the unit attacks the obstacle, or continues in the state Idle, which starts the fight.
void UnitController::StateSwitch_Unit_MoveToBattlePoint() {
    EnemyController* enemy = CurEnemy();
    const bool hasArrived = HasArrived();
    if (enemy && Instant::FrameCountReachedHalf()) {  // twice a second
        enemy = State_MoveToEnemy_Retarget(enemy);    // returns the same enemy or a better one
        const bool seesEnemy = EnemyIsInRange(enemy, std::max(ActiveAttackRadius(), visionRadius));
        if (attackType == AttackType::Range && !hasArrived && seesEnemy) {
            BattlePoint* betterPoint = FindBattlePointAlgorithm(enemy->object->Position());  // from there it can shoot
            if (betterPoint && betterPoint != CurBattlePoint()) return CurBattlePoint(betterPoint);
        }
    }
    const bool enemyIsDead = enemy && enemy->IsDead();
    const bool walksOn = !enemyIsDead && !hasArrived && CanMoveWithAilment();
    if (walksOn) return;

    // The unit has arrived, its enemy is dead, or the unit cannot move and must fight where it stands.
    if (!enemyIsDead) Face(FigureSpacing::PointToFace(object, CurTarget()));  // turns to its target
    if (IsObstacle(CurTarget()))
        StartBattleObstacleSequence();
    else
        CurrentState(State::Idle);
}

// ---- the obstacle in the summoner's way

bool UnitController::IsObstacle(const Object* target) const {
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && target && obstacle->IsObstacle(target);
}

/// Chooses a place from which the unit can attack the obstacle that blocks the summoner's way. Returns false if there
/// is no such obstacle or no free place.
bool UnitController::SetObstacleAsTarget() {
    ObstacleController* obstacle = ObstacleToBreak();
    if (!obstacle) {
        ClearObstacleBattlePoint();
        return false;
    }
    // The unit may have left this place, and another character may have taken it.
    const Object* occupier = obstacleBattlePoint ? obstacleBattlePoint->occupier.Get() : nullptr;
    const bool isTakenByOther = occupier && occupier != object;
    if (!obstacleBattlePoint || isTakenByOther) {
        const vec3 unitPosition = object->Position();
        // Ranged units shoot at the obstacle. Melee units stand in one of the two rows of places next to it.
        obstacleBattlePoint =
            attackType == AttackType::Range
                ? GameController::GetNearestBattlePoint_CheckObstacle(
                      unitPosition, /*maxObstacleDistance=*/ActiveAttackRadius(),
                      /*maxSummonerDistance=*/SummonerController::MoveRangeRadius() - MOVE_RANGE_MARGIN)
                : obstacle->GetNearestBattlePoint(unitPosition, /*forPlayerUnit=*/true, ObstacleController::Row::Both);
    }
    return obstacleBattlePoint;
}

/// Sends the unit to a place from which it can attack the obstacle in the summoner's way. Returns false if there is no
/// obstacle or no free place.
bool UnitController::AttackOnObstacle() {
    const bool hasPlace = SetObstacleAsTarget();
    if (!hasPlace) return false;
    ClearSurroundPoints();
    CurBattlePoint(obstacleBattlePoint);
    CurTarget(SummonerController::ActiveObstacle()->object);
    CurrentState(State::MoveToBattlePoint);
    return true;
}

/// Forgets the place from which the unit has attacked the obstacle.
void UnitController::ClearObstacleBattlePoint() { obstacleBattlePoint = nullptr; }

/// Called in each frame of the state MoveToBattlePoint while a melee unit walks to the obstacle. Attacks the obstacle
/// on arrival. If there are enemies to fight, or the obstacle is broken, the unit looks for something else to do.
void UnitController::StateSwitch_Unit_MoveToObstacle() {
    if (!ObstacleToBreak() || !HandlingEnemies().Empty()) {
        CurTarget(nullptr);
        return CurrentState(State::Idle);
    }
    if (!HasArrived() && CanMoveWithAilment()) return;
    Face(CurTarget()->Position());
    StartBattleObstacleSequence();
}
