#include <algorithm>

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// The state changes of followers that look for a fight or are on their way to one.

namespace {
constexpr float BESIDE = 2 * Const::ColRadius;
constexpr float SLOW_ENEMY = 5;
constexpr int EXTRA_CHECK_FRAMES = 5;

/// Returns the obstacle in the summoner's way if it must still be destroyed, otherwise null.
ObstacleController* ObstacleToBreak() {
    ObstacleController* obstacle = SummonerController::ActiveObstacle();
    return obstacle && obstacle->HasToBeBroken() ? obstacle : nullptr;
}
}  // namespace

// ---- Idle

void UnitController::StateSwitch_Unit_Idle() {
    if (!HandlingEnemies().Empty()) {
        if (EnemyController* enemy = ChooseHandledEnemy()) {
            CurTarget(enemy->object);
            const bool hasPlace = attackType == AttackType::Range ? TakePlace_Ranged(enemy) : TakePlace_Melee(enemy);
            if (hasPlace) StateSwitch_Unit_Idle_MoveToBattlePointOrBattle();
            return;
        }
        CurTarget(nullptr);
        ClearHandlingEnemies();
    }
    if (!AttackOnObstacle() && CanIdleToWalk()) CurrentState(State::WalkWithSummoner);
}

/// Returns the enemy to fight next, or null. Melee units prefer enemies that do not attack another unit.
EnemyController* UnitController::ChooseHandledEnemy() const {
    const Enemies handled = HandledEnemies();
    if (attackType == AttackType::Range) return GetNearestEnemy(handled);
    const Enemies filtered = FilteredHandlingEnemies();
    return GetNearestEnemy(filtered.empty() ? handled : filtered, ANYWHERE, true);
}

PlayerController::Enemies UnitController::FilteredHandlingEnemies() const {
    Enemies enemies = HandledEnemies();
    std::erase_if(enemies, [this](const EnemyController* enemy) {
        const Object* target = enemy->CurTarget();
        return target && target != object && target != SummonerController::summoner->object;
    });
    return enemies;
}

bool UnitController::DropsRetreatingEnemy(EnemyController* enemy) {
    if (HandlingEnemies().Count() < 2 || enemy->CurrentState() != EnemyController::State::Retreat) return false;
    RemoveFromHandlingEnemies(enemy);
    return true;
}

bool UnitController::TakePlace_Ranged(EnemyController* enemy) {
    const vec3 there = enemy->object->Position();
    if (!EnemyIsInRange(enemy, ActiveAttackRadius()) && DropsRetreatingEnemy(enemy)) return false;
    if (CurBattlePoint() && TargetIsInRange(there, CurBattlePoint()->globalPos, ActiveAttackRadius())) return true;

    const bool isAttackedByIt = enemy->CurTarget() == object && EnemyIsInRange(enemy, ActiveMeleeRadius());
    BattlePoint* place = isAttackedByIt ? GetNearestEnemySurroundPoint(enemy) : nullptr;
    if (!place) place = FindBattlePointAlgorithm(there);
    CheckAndReplaceBattlePoint(place);
    return true;
}

bool UnitController::TakePlace_Melee(EnemyController* enemy) {
    const vec3 there = enemy->object->Position();
    const float sight = std::max(visionRadius, ActiveAttackRadius());
    const bool isSeen = EnemyIsInRange(enemy, sight);
    BattlePoint* place = nullptr;
    if (!enemy->SurroundPoints().empty()) {
        place = GetNearestEnemySurroundPoint(enemy);
        if (!place) {
            HoldEnemy(enemy);
            return false;
        }
    } else if (!isSeen) {
        if (!DropsRetreatingEnemy(enemy)) CurrentState(State::MoveToEnemy);
        return false;
    } else if (!CurBattlePoint() || !TargetIsInRange(there, CurBattlePoint()->globalPos, sight)) {
        place = FindBattlePointAlgorithm_v2(there);
    }
    CheckAndReplaceBattlePoint(place);
    return true;
}

/// Takes a new place. If `point` is null, the unit keeps its present place.
void UnitController::CheckAndReplaceBattlePoint(BattlePoint* point) {
    if (point && point != CurBattlePoint()) CurBattlePoint(point);
}

void UnitController::StateSwitch_Unit_Idle_MoveToBattlePointOrBattle() {
    const BattlePoint* place = CurBattlePoint();
    if (!place) return;
    if (!CanMoveWithAilment()) {
        if (!TargetIsInRange(CurTarget()->Position(), object->Position(), ActiveAttackRadius())) return;
    } else if (!TargetIsInRange(place->globalPos, object->Position(), BESIDE)) {
        return CurrentState(State::MoveToBattlePoint);
    } else if (!CheckCanBattleExtra()) {
        if (SurroundPoints().empty()) ArrangeSurroundPoints();
        return;
    }
    if (!CanBattle()) return;
    CurrentState(State::None);
    StartBattleSequence();
}

/// Whether the unit can start to fight. Melee units wait until an enemy is in reach. If it is not the chosen enemy,
/// they fight it anyway, so that they are not attacked while they wait.
bool UnitController::CheckCanBattleExtra() {
    if (!Instant::FrameCountReached(EXTRA_CHECK_FRAMES)) return false;
    if (attackType == AttackType::Range || SurroundPoints().empty()) return true;
    const auto isAtHand = [this](const EnemyController* enemy) {
        const bool staysWhereItIs = enemy->IsBattling() || enemy->CurrentState() == EnemyController::State::Stun;
        if (staysWhereItIs) return enemy->HasSurroundPoint(CurBattlePoint());
        const BattlePoint* goal = enemy->TargetSurroundPos();
        if (!goal) return EnemyIsInRange(enemy, ActiveAttackRadius());  // it has found no free place
        return HasSurroundPoint(goal) && TargetIsInRange(enemy->object->Position(), goal->globalPos, BESIDE);
    };
    if (CurEnemy() && isAtHand(CurEnemy())) return true;
    for (const EnemyController* enemy : HandlingEnemies().All()) {
        if (!isAtHand(enemy)) continue;
        CurTarget(enemy->object);
        return true;
    }
    return false;
}

// ---- MoveToEnemy

void UnitController::StateSwitch_Unit_MoveToEnemy() {
    EnemyController* enemy = CurEnemy();
    if (enemy && CanMoveWithAilment()) {
        if (enemy->IsDead() || enemy->IsInvisible()) {
            CurTarget(nullptr);
            RemoveFromHandlingEnemies(enemy);
        } else if (attackType == AttackType::Range || enemy->SurroundPoints().empty()) {
            const float sight = enemy->speed > SLOW_ENEMY ? visionRadius : visionRadiusSmall;
            const bool seesFurther = attackType == AttackType::Melee && sight > attackRadius;
            const vec3 summoner = SummonerController::summoner->object->Position();
            if (!TargetIsInRange(object->Position(), summoner,
                                 SummonerController::MoveRangeRadius() - moveRangeBound_inner))
                RemoveFromHandlingEnemies(enemy);
            else if (!EnemyIsInRange(enemy, seesFurther ? sight : ActiveAttackRadius()))
                return PreBattleCastSpell(enemy);
        }
    }
    CurrentState(State::Idle);
}

// ---- MoveToMoveTarget

void UnitController::StateSwitch_Unit_MoveToMoveTarget() {
    if (life.isLevelUp || IsCastingSpell()) {
        mtmtTimer -= Time::Delta();
        if (mtmtTimer > 0) return;
    } else if (SummonerController::IsEngaged() && CurTarget() && CurTarget() == moveToPointGo &&
               !ForceStopMoveToTarget()) {
        if (!IsAt(CurTarget()->Position())) return;
    } else {
        CurTarget(nullptr);
        ForceStopMoveToTarget(false);
        CurBattlePoint(nullptr);
    }
    EnableMoveTargetSprite(false);
    CurrentState(IsGhost() ? State::WalkWithSummoner : State::Idle);
}

// ---- MoveToBattlePoint

/// Whether the unit has reached its place. Also true if it has lost its place.
bool UnitController::HasArrived() const { return !CurBattlePoint() || IsAt(CurBattlePoint()->globalPos); }

void UnitController::StateSwitch_Unit_MoveToBattlePoint() {
    EnemyController* enemy = CurEnemy();
    const bool hasArrived = HasArrived();
    if (enemy && Instant::FrameCountReachedHalf()) {
        enemy = State_MoveToEnemy_Retarget(enemy);
        if (attackType == AttackType::Range && !hasArrived &&
            EnemyIsInRange(enemy, std::max(ActiveAttackRadius(), visionRadius))) {
            BattlePoint* place = FindBattlePointAlgorithm(enemy->object->Position());
            if (place && place != CurBattlePoint()) return CurBattlePoint(place);
        }
    }
    const bool isGone = enemy && enemy->IsDead();
    if (!isGone && !hasArrived && CanMoveWithAilment()) return;

    if (!isGone) Face(FigureSpacing::PointToFace(object, CurTarget()));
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

/// Finds a place from which the unit can attack the obstacle. Returns false if there is no obstacle to destroy, or no
/// free place.
bool UnitController::SetObstacleAsTarget() {
    ObstacleController* obstacle = ObstacleToBreak();
    if (!obstacle) {
        ClearObstacleBattlePoint();
        return false;
    }
    // The unit may have left this place, and another character may have taken it.
    const Object* occupier = obstacleBattlePoint ? obstacleBattlePoint->occupier.Get() : nullptr;
    if (!obstacleBattlePoint || (occupier && occupier != object)) {
        const vec3 here = object->Position();
        obstacleBattlePoint =
            attackType == AttackType::Range
                ? GameController::GetNearestBattlePoint_CheckObstacle(
                      here, ActiveAttackRadius(), SummonerController::MoveRangeRadius() - moveRangeBound_inner)
                : obstacle->GetNearestBattlePoint(here, true, ObstacleController::Row::Both);
    }
    return obstacleBattlePoint;
}

bool UnitController::AttackOnObstacle() {
    if (!SetObstacleAsTarget()) return false;
    ClearSurroundPoints();
    CurBattlePoint(obstacleBattlePoint);
    CurTarget(SummonerController::ActiveObstacle()->object);
    CurrentState(State::MoveToBattlePoint);
    return true;
}

void UnitController::ClearObstacleBattlePoint() { obstacleBattlePoint = nullptr; }

void UnitController::StateSwitch_Unit_MoveToObstacle() {
    if (!ObstacleToBreak() || !HandlingEnemies().Empty()) {
        CurTarget(nullptr);
        return CurrentState(State::Idle);
    }
    if (!HasArrived() && CanMoveWithAilment()) return;
    Face(CurTarget()->Position());
    StartBattleObstacleSequence();
}
