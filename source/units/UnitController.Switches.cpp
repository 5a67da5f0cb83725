#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// The state changes of followers that wait, walk to a fight, or carry out a move order.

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

/// Chooses the place for a melee fight: next to an enemy that has stopped, or where the unit can wait for a coming
/// enemy. Returns false if the unit first has to walk to the enemy, or drops this enemy.
bool UnitController::TakeBattlePoint_Melee(EnemyController* enemy) {
    const vec3 enemyPosition = enemy->object->Position();
    const float sightRadius = std::max(visionRadius, ActiveAttackRadius());
    const bool isOutOfSight = !EnemyIsInRange(enemy, sightRadius);
    const bool enemyHasStopped = !enemy->SurroundPoints().empty();  // then the enemy has places for attackers
    const bool needsNewPlace =
        !CurBattlePoint() || !TargetIsInRange(enemyPosition, CurBattlePoint()->globalPos, sightRadius);

    BattlePoint* newPlace = nullptr;  // null: the unit keeps its present place
    if (enemyHasStopped) {
        newPlace = GetNearestEnemySurroundPoint(enemy);
        const bool isEnemySurrounded = !newPlace;
        if (isEnemySurrounded) {
            HoldEnemy(enemy);  // the unit drops this enemy, because it can reach no free place next to the enemy
            return false;
        }
    } else if (isOutOfSight) {
        const bool isStillOpponent = !DropRetreatingEnemy(enemy);
        if (isStillOpponent) CurrentState(State::MoveToEnemy);
        return false;
    } else if (needsNewPlace) {
        newPlace = FindBattlePointAlgorithm_v2(enemyPosition);  // the nearest free place towards the enemy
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

/// Called when the unit has reached its place. Returns whether it can start to fight. A ranged unit can start at once.
/// A melee unit waits until an enemy is next to it, and makes this enemy its target.
///
/// Each fighter can have SurroundPoints: places around it where its opponents stand.
bool UnitController::CheckCanBattleExtra() {
    const bool isCheckDue = Instant::FrameCountReached(FRAMES_BETWEEN_FIGHT_CHECKS);
    if (!isCheckDue) return false;
    if (attackType == AttackType::Range) return true;
    const bool hasNoPlacesForEnemies = SurroundPoints().empty();
    if (hasNoPlacesForEnemies) return true;  // the fight chooses them when it starts

    const auto isNextToUnit = [this](const EnemyController* enemy) {
        // If the enemy stands still, the unit must stand at one of the places around the enemy.
        const bool enemyStandsStill = enemy->IsBattling() || enemy->CurrentState() == EnemyController::State::Stun;
        if (enemyStandsStill) {
            const BattlePoint* unitsPlace = CurBattlePoint();
            return enemy->HasSurroundPoint(unitsPlace);
        }

        // If the enemy walks, it must have come to one of the places around the unit.
        const BattlePoint* enemysDestination = enemy->TargetSurroundPos();
        if (!enemysDestination) return EnemyIsInRange(enemy, ActiveAttackRadius());  // the enemy has no place yet
        const bool isEnemyComingToUnit = HasSurroundPoint(enemysDestination);
        return isEnemyComingToUnit &&
               TargetIsInRange(enemy->object->Position(), enemysDestination->globalPos, NEXT_TO_RADIUS);
    };
    if (CurEnemy() && isNextToUnit(CurEnemy())) return true;

    // Perhaps another of the enemies that the unit has taken on is next to it.
    for (const EnemyController* enemy : HandlingEnemies().All()) {
        if (!isNextToUnit(enemy)) continue;
        CurTarget(enemy->object);
        return true;
    }
    return false;
}

// ---- MoveToEnemy

/// Called in each frame while the unit walks to an enemy. Decides whether the unit stops. A unit that stops changes to
/// the state Idle. There it takes a place for the fight, or chooses another enemy.
void UnitController::StateSwitch_Unit_MoveToEnemy() {
    EnemyController* enemy = CurEnemy();
    if (!enemy || !CanMoveWithAilment()) return CurrentState(State::Idle);

    const bool isEnemyGone = enemy->IsDead() || enemy->IsInvisible();
    if (isEnemyGone) {
        CurTarget(nullptr);
        RemoveFromHandlingEnemies(enemy);  // the unit gives up this enemy
        return CurrentState(State::Idle);
    }

    // When an enemy stops, it gets places around it for its attackers. A melee unit then takes one of them.
    const bool enemyHasStopped = !enemy->SurroundPoints().empty();
    if (attackType != AttackType::Range && enemyHasStopped) return CurrentState(State::Idle);

    const vec3 summonerPosition = SummonerController::summoner->object->Position();
    const bool isTooFarFromSummoner = !TargetIsInRange(object->Position(), summonerPosition,
                                                       SummonerController::MoveRangeRadius() - MOVE_RANGE_MARGIN);
    if (isTooFarFromSummoner) {
        RemoveFromHandlingEnemies(enemy);
        return CurrentState(State::Idle);
    }

    // A melee unit does not walk all the way. It waits for the enemy at some distance, which is larger if the enemy is
    // fast. All other units walk until the enemy is in their attack range.
    const bool isFastEnemy = enemy->speed > SLOW_ENEMY_MAX_SPEED;
    const float waitingDistance = isFastEnemy ? visionRadius : visionRadiusSmall;
    const bool waitsForEnemy = attackType == AttackType::Melee && attackRadius < waitingDistance;
    const float stopDistance = waitsForEnemy ? waitingDistance : ActiveAttackRadius();
    if (EnemyIsInRange(enemy, stopDistance)) return CurrentState(State::Idle);

    PreBattleCastSpell(enemy);  // the unit walks on, and casts a spell if one is ready
}

// ---- MoveToMoveTarget

/// Called in each frame while the unit carries out a move order of the player. Decides whether the order ends:
///
/// - While the unit is busy, for example with a spell, the order waits. But it only waits for a short time.
/// - Otherwise the order ends when the unit has arrived, or when the order is no longer valid. For example, the player
///   has cancelled the order, or the summoner has left the fight.
void UnitController::StateSwitch_Unit_MoveToMoveTarget() {
    const bool isBusy = life.isLevelUp || IsCastingSpell();
    if (isBusy) {
        mtmtTimer -= Time::Delta();  // the seconds for which the order can still wait
        const bool canOrderWait = mtmtTimer > 0;
        if (canOrderWait) return;
    } else {
        const bool hasDestination = CurTarget() && CurTarget() == moveToPointGo;
        const bool isCancelledByPlayer = ForceStopMoveToTarget();
        const bool isValid = SummonerController::IsEngaged() && hasDestination && !isCancelledByPlayer;
        const bool isOnTheWay = isValid && !IsAt(CurTarget()->Position());
        if (isOnTheWay) return;
        if (!isValid) {  // the unit forgets its destination
            CurTarget(nullptr);
            ForceStopMoveToTarget(/*stop=*/false);  // resets `isCancelledByPlayer` for the next order
            CurBattlePoint(nullptr);
        }
    }

    // The order ends.
    EnableMoveTargetSprite(false);  // hides the mark at the destination
    const bool canFight = !IsGhost();
    CurrentState(canFight ? State::Idle : State::WalkWithSummoner);
}

// ---- MoveToBattlePoint

/// Whether the unit has reached its place. Also true if it has lost its place.
bool UnitController::HasArrived() const { return !CurBattlePoint() || IsAt(CurBattlePoint()->globalPos); }

/// Called in each frame on the way to the unit's place. On arrival the unit attacks the obstacle, or changes to the
/// state Idle, which starts the fight.
void UnitController::StateSwitch_Unit_MoveToBattlePoint() {
    EnemyController* enemy = CurEnemy();
    const bool hasArrived = HasArrived();

    // Twice a second, a ranged unit looks for a better enemy and a better place.
    if (enemy && Instant::FrameCountReachedHalf()) {
        enemy = State_MoveToEnemy_Retarget(enemy);
        const float sightRadius = std::max(ActiveAttackRadius(), visionRadius);
        if (attackType == AttackType::Range && !hasArrived && EnemyIsInRange(enemy, sightRadius)) {
            BattlePoint* betterPoint = FindBattlePointAlgorithm(enemy->object->Position());
            if (betterPoint && betterPoint != CurBattlePoint()) return CurBattlePoint(betterPoint);
        }
    }

    const bool enemyIsDead = enemy && enemy->IsDead();
    // The unit stops if its enemy is dead, if it has arrived, or if an ailment keeps it from walking.
    const bool walksOn = !enemyIsDead && !hasArrived && CanMoveWithAilment();
    if (walksOn) return;

    if (!enemyIsDead) Face(FigureSpacing::PointToFace(object, CurTarget()));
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
        // Ranged units stand where the obstacle is in their attack range. Melee units stand in one of the two rows of
        // places next to the obstacle.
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

void UnitController::ClearObstacleBattlePoint() { obstacleBattlePoint = nullptr; }

/// Called in each frame while a melee unit walks to the obstacle that blocks the summoner's way. On arrival, the unit
/// attacks the obstacle. If there are enemies to fight, or no obstacle is left, the unit gives up this target.
void UnitController::StateSwitch_Unit_MoveToObstacle() {
    if (!ObstacleToBreak() || !HandlingEnemies().Empty()) {
        CurTarget(nullptr);
        return CurrentState(State::Idle);
    }

    // A unit that cannot move now does not wait until it has arrived. It tries to attack from where it stands.
    const bool isStillWalking = !HasArrived() && CanMoveWithAilment();
    if (isStillWalking) return;
    Face(CurTarget()->Position());
    StartBattleObstacleSequence();
}
