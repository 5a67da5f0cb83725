#include "units/PlayerController.h"
#include "core/AddMaths.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "enemies/EnemyTrapController.h"
#include "engine/input/Collider.h"
#include "things/ObstacleController.h"
#include "units/PassiveSkill_Detection.h"
#include "units/SummonerController.h"

namespace {
using Enemies = PlayerController::Enemies;

/// Returns how far from the summoner an enemy may be to be chosen by this unit.
float MaxTargetDistance(const PlayerController* unit) {
    return SummonerController::MoveRangeRadius() + unit->ActiveAttackRadius() - PlayerController::MOVE_RANGE_MARGIN;
}
vec3 SummonerPosition() { return SummonerController::summoner->object->Position(); }

/// Removes the enemies that the unit cannot fight now, because they are surrounded, cannot be attacked or cannot be
/// reached.
Enemies FightableBy(const PlayerController* unit, Enemies enemies) {
    std::erase_if(enemies, [unit](EnemyController* enemy) {
        const bool hasNoFreePlace = unit->attackType == AttackType::Melee && !enemy->SurroundPoints().empty() &&
                                    !unit->GetNearestEnemySurroundPoint(enemy);
        return hasNoFreePlace || !enemy->IsAttackable() || unit->EnemyIsUnreachable(enemy);
    });
    return enemies;
}

/// Returns the enemies within the radius.
Enemies WithinRadius(Enemies enemies, vec3 center, float radius) {
    std::erase_if(enemies, [center, radius](const EnemyController* enemy) {
        return !PlayerController::TargetIsInRange(enemy->object->Position(), center, radius);
    });
    return enemies;
}
}  // namespace

void PlayerController::CurTarget(Object* target) {
    if (life.curTarget == target) return;
    life.curTarget = target;
    life.curEnemy = target ? target->Get<EnemyController>() : nullptr;
    attackType = life.initAttackType;  // it may have changed for the former target
}

// ---- choosing an enemy

EnemyController* PlayerController::FindEnemy() {
    EnemyController* enemy = unitCategory == UnitCategory::Warrior   ? FindEnemyAlgorithm_Warrior()
                             : unitCategory == UnitCategory::Stealth ? FindEnemyAlgorithm_Stealth()
                                                                     : FindEnemyAlgorithm_Ranged();
    return enemy ? enemy : FindEnemyAlgorithm_Sub();
}

/// Returns the strongest enemy. Searches in melee range first, then further away.
EnemyController* PlayerController::FindEnemyAlgorithm_Warrior() {
    const vec3 unitPosition = object->Position();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach =
        EnemyController::GetActiveEnemiesExceptTrap(unitPosition, std::max(meleeRange, aggroRadius));
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));
    if (enemies.empty()) enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));
    if (enemies.empty() && !ManuallyMoved())
        enemies = FightableBy(this, EnemyController::GetActiveEnemies(SummonerPosition(), MaxTargetDistance(this)));
    return GetHighestHpEnemy(enemies);
}

/// Returns the weakest enemy. Searches in melee range first, then among the summoner's attackers, then further away.
EnemyController* PlayerController::FindEnemyAlgorithm_Stealth() {
    const vec3 unitPosition = object->Position();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach = EnemyController::GetActiveEnemies(unitPosition, std::max(meleeRange, aggroRadius));
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));
    if (enemies.empty())
        enemies =
            FightableBy(this, SummonerController::summoner->GetHandlingAttackSelfEnemies(MaxTargetDistance(this)));
    if (enemies.empty()) enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));
    if (enemies.empty() && !ManuallyMoved()) {
        enemies = FightableBy(this, EnemyController::GetActiveEnemies(SummonerPosition(), MaxTargetDistance(this)));
        std::erase_if(enemies, [this](const EnemyController* enemy) { return life.unreachableTowers.Has(enemy); });
    }
    return GetLowestHpEnemy(enemies);
}

/// Returns the weakest enemy in melee range. If there is none, returns the nearest enemy.
EnemyController* PlayerController::FindEnemyAlgorithm_Ranged() {
    const vec3 unitPosition = object->Position();
    const bool activeOnly = !IsTowerNPC();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach =
        EnemyController::GetEnemies(unitPosition, std::max(meleeRange, aggroRadius), activeOnly);
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));
    if (!enemies.empty()) return GetLowestHpEnemy(enemies);
    enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));
    // While the summoner walks, and for a moment after that, the unit ignores distant enemies (EnterIdleTimer).
    if (enemies.empty() && !ManuallyMoved() && SummonerController::EnterIdleTimer() <= 0)
        enemies = EnemyController::GetEnemies(SummonerPosition(), MaxTargetDistance(this), activeOnly);
    return GetNearestEnemy(enemies);
}

EnemyController* PlayerController::FindEnemyAlgorithm_Sub() {
    return GetNearestEnemy(EnemyController::TowerEnemies(this, SummonerPosition(), MaxTargetDistance(this)));
}

/// Returns a better enemy to fight, or the given one. Only ranged and magic units change their target on the way.
EnemyController* PlayerController::State_MoveToEnemy_Retarget(EnemyController* enemy) {
    if (unitCategory != UnitCategory::Ranged && unitCategory != UnitCategory::Magic) return enemy;
    EnemyController* betterEnemy = FindEnemyAlgorithm_Ranged();
    if (!betterEnemy || betterEnemy == enemy) return enemy;
    AddToHandlingEnemiesForce(betterEnemy);
    if (!IsHandlingEnemy(betterEnemy)) return enemy;  // the unit cannot take it on
    CurTarget(betterEnemy->object);
    return betterEnemy;
}

// ---- enemies taken on

Enemies PlayerController::HandlingEnemyList() const { return life.handlingEnemies.List(); }

/// Whether the unit can take on this enemy. Remembers an enemy as unreachable if it stands beyond the obstacle and
/// there is no place from which the unit can reach it.
bool PlayerController::CanAddToHandlingEnemies(EnemyController* enemy) {
    if (IsHandlingEnemy(enemy) || !enemy->IsAttackable() || EnemyIsUnreachable(enemy)) return false;
    const vec3 enemyPosition = enemy->object->Position();
    const bool isRangedUnit = unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic;
    // While the summoner walks, and for a moment after that, ranged units ignore distant enemies (EnterIdleTimer).
    if (isRangedUnit && SummonerController::EnterIdleTimer() > 0 && !EnemyIsInRange(enemy, ActiveAttackRadius()))
        return false;

    if (!SummonerController::InMoveRange(enemyPosition) && SummonerController::ActiveObstacle() &&
        SummonerController::TargetIsAtObstacleDirection(enemyPosition)) {
        const BattlePoint* battlePoint = attackType == AttackType::Range
                                             ? FindBattlePointAlgorithm(enemyPosition, 2)
                                             : FindBattlePointAlgorithm_v2(enemyPosition, 3);
        if (!battlePoint || !TargetIsInRange(enemyPosition, battlePoint->globalPos, ActiveAttackRadius())) {
            AddToUnreachable(enemy);
            return false;
        }
    }
    if (attackType == AttackType::Range) return true;
    // In melee the unit can attack traps, unless they are hidden from it, and enemies on its own side of the obstacle.
    return enemy->combatType == CombatType::Trap ? !enemy->AssignedEnemySpawn()->hideFromMelee
                                                 : !AtObstacleDirection(enemyPosition);
}

void PlayerController::AddToHandlingEnemies(EnemyController* enemy) {
    if (HaveSpaceToAttack() && CanAddToHandlingEnemies(enemy)) life.handlingEnemies.Add(enemy);
}

void PlayerController::AddToHandlingEnemiesForce(EnemyController* enemy) {
    if (!CanAddToHandlingEnemies(enemy)) return;
    if (!HaveSpaceToAttack()) RemoveFromHandlingEnemies(GetFurthestEnemy(HandlingEnemyList()));
    life.handlingEnemies.Add(enemy);
}

void PlayerController::AddToHandlingEnemies_MobileAttacker(EnemyController* enemy) {
    if (HaveSpaceToAttack()) life.handlingEnemies.Add(enemy);
}

void PlayerController::ResetHandlingEnemiesTarget() {
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->CurTarget() == object) enemy->ResetTarget();
    ClearHandlingEnemies();
}

bool PlayerController::HaveSpaceToAttack() const {
    return static_cast<int>(life.handlingEnemies.Count()) < tankability;
}

bool PlayerController::DontHaveSpaceAndNotHandlingEnemy(const EnemyController* enemy) const {
    return !HaveSpaceToAttack() && !IsHandlingEnemy(enemy);
}

/// Whether none of the melee enemies that the unit has taken on is close to it and fights it.
bool PlayerController::HandlingMeleeEnemiesAreCleared() const {
    const float meleeRange = attackType == AttackType::Melee ? attackRadius : meleeRadius;
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->attackType == AttackType::Melee && EnemyIsInRange(enemy, meleeRange) &&
            (IsBattling() || HasSurroundPoint(enemy->TargetSurroundPos())))
            return false;
    return true;
}

/// Returns the enemies within the radius that this unit has taken on and that are attacking it.
Enemies PlayerController::GetHandlingAttackSelfEnemies(float radius) const {
    Enemies attackers;
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->CurTarget() == object && enemy->IsBattling() && EnemyIsInRange(enemy, radius))
            attackers.push_back(enemy);
    return attackers;
}

/// Called in each frame. Drops the enemies that the unit cannot fight now, or that have nothing to do with it any more.
void PlayerController::CheckHandlingEnemies() {
    if (life.handlingEnemies.Empty()) return;
    const bool canFightTraps = !EnemyTrapController::activeEnemyTraps.Empty() && DetectionSkill();
    if (EnemyController::activeEnemies.Empty() && !MobileAttack() && !IsTowerNPC() && !canFightTraps)
        return ClearHandlingEnemies();
    for (EnemyController* enemy : life.handlingEnemies.All()) {
        const bool isInvolved = enemy == life.curEnemy || enemy->CurTarget() == object;
        if (!isInvolved || enemy->IsDead() || enemy->IsInvisible() || !enemy->IsAttackable())
            RemoveFromHandlingEnemies(enemy);
    }
}

void PlayerController::ForgetEnemy(EnemyController* enemy) {
    for (auto* enemyList : {&life.handlingEnemies, &life.unreachableEnemies, &life.unreachableTowers})
        enemyList->Remove(enemy);
    std::erase_if(life.onHoldEnemies, [enemy](const EnemyHolder& ignored) { return ignored.enemy == enemy; });
    if (life.curEnemy == enemy) CurTarget(nullptr);
}

// ---- unreachable enemies

/// Called in each frame. The unit can reach its unreachable enemies again when the obstacle is gone.
void PlayerController::CheckUnreachableEnemies() {
    const bool wayIsFree = !SummonerController::ActiveObstacle();
    for (EnemyController* enemy : life.unreachableEnemies.All())
        if (wayIsFree || enemy->IsDead()) life.unreachableEnemies.Remove(enemy);
    for (EnemyController* enemy : life.unreachableTowers.All())
        if (enemy->IsDead() || !enemy->IsTowering()) life.unreachableTowers.Remove(enemy);
}

bool PlayerController::EnemyIsUnreachable(const EnemyController* enemy) const {
    return !IsSummoner() && (life.unreachableEnemies.Has(enemy) || life.unreachableTowers.Has(enemy));
}

void PlayerController::AddToUnreachable(EnemyController* enemy) {
    life.unreachableEnemies.Add(enemy);
    if (enemy->IsTowering()) life.unreachableTowers.Add(enemy);
    RemoveFromHandlingEnemies(enemy);
}

/// Whether the point is beyond the obstacle in the summoner's way.
bool PlayerController::AtObstacleDirection(vec3 point) const {
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    if (!obstacle) return false;
    const auto* nearestMark = Helper::WithLowest<const Object>(
        obstacle->SurroundMarks(), [point](const Object* mark) { return std::abs(mark->Position().z - point.z); });
    const int playerSide = obstacle->PlayerIsSide1() ? -1 : 1;  // left or right of the obstacle
    return nearestMark && Helper::ViewDirectionXZ(nearestMark->Position(), point) != playerSide;
}

/// Ignores an enemy for a moment, because there is no free place next to it.
void PlayerController::HoldEnemy(EnemyController* enemy) {
    if (!IsHoldingEnemy(enemy)) life.onHoldEnemies.push_back({enemy});
    RemoveFromHandlingEnemies(enemy);
}

bool PlayerController::IsHoldingEnemy(const EnemyController* enemy) const {
    return std::ranges::any_of(life.onHoldEnemies,
                               [enemy](const EnemyHolder& ignored) { return ignored.enemy == enemy; });
}

/// Called in each frame. Ends the time in which the unit ignores an enemy. Releases at most one enemy per frame.
void PlayerController::CheckOnHoldEnemies() {
    if (IsWalkingWithSummoner() || IsBattling()) return life.onHoldEnemies.clear();
    const auto timerHasEnded = [](EnemyHolder& ignored) { return (ignored.timer -= Time::Delta()) <= 0; };
    const auto releasedEnemy = std::ranges::find_if(life.onHoldEnemies, timerHasEnded);
    if (releasedEnemy != life.onHoldEnemies.end()) life.onHoldEnemies.erase(releasedEnemy);
}

// ---- choosing from a list

/// Returns the enemy with the most health. Enemies that the unit ignores for a moment come last.
EnemyController* PlayerController::GetHighestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? 0 : -static_cast<float>(enemy->enemyDetail.health);
    });
}

/// Returns the enemy with the least health. Enemies that the unit ignores for a moment come last.
EnemyController* PlayerController::GetLowestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? std::numeric_limits<float>::infinity()
                                     : static_cast<float>(enemy->enemyDetail.health);
    });
}

/// Returns the nearest enemy within the radius that can be attacked, or null. With `skipEnemiesWithoutRoom`, leaves out
/// enemies whose surrounding places are all taken.
EnemyController* PlayerController::GetNearestEnemy(const Enemies& list, float radius,
                                                   bool skipEnemiesWithoutRoom) const {
    const auto hasNoRoom = [this](const EnemyController* enemy) {
        return enemy->IsBattling() && IsHoldingEnemy(enemy) && !enemy->HaveSpaceToAttack() &&
               !enemy->HasSurroundPoint(life.battlePoint);
    };
    return Helper::Nearest<EnemyController>(list, object->Position(), [&](const EnemyController* enemy) {
        return enemy->IsAttackable() && EnemyIsInRange(enemy, radius) && !(skipEnemiesWithoutRoom && hasNoRoom(enemy));
    });
}

EnemyController* PlayerController::GetEnemyInRange(const Enemies& list) const {
    for (EnemyController* enemy : list)
        if (EnemyIsInRange(enemy, ActiveAttackRadius())) return enemy;
    return nullptr;
}

EnemyController* PlayerController::GetFurthestEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return -glm::distance(object->Position(), enemy->object->Position());
    });
}

/// Whether a unit with the detection skill is busy, or a trap or an invisible enemy is near it.
bool PlayerController::DetectionUnitDetectedTarget() {
    const PassiveSkill_Detection* detection = DetectionSkill();
    if (!detection) return false;
    const bool isOccupied =
        life.state == State::None ? IsBattling() : !IsWalkingWithSummoner() && life.state != State::Idle;
    return isOccupied || detection->EnemyIsNear_Trap() || detection->EnemyIsNear_Invisible();
}

// ---- ranges

float PlayerController::ActiveAttackRadius() const {
    return dropsItsBow && attackType == AttackType::Melee ? meleeRadius : AttackRadius();
}

float PlayerController::ActiveMeleeRadius() const {
    return attackType == AttackType::Range ? meleeRadius : AttackRadius();
}

bool PlayerController::TargetIsInRange(vec3 target, vec3 center, float radius) {
    return radius == UNLIMITED_RADIUS || AddMaths::IsInRange(target, center, radius);
}

bool PlayerController::EnemyIsInRange(const EnemyController* enemy, float radius) const {
    return TargetIsInRange(enemy->object->Position(), object->Position(), radius);
}

/// Whether the edge of the enemy's body is within the radius.
bool PlayerController::EnemyColliderIsInRange(EnemyController* enemy, vec3 center, float radius) {
    vec3 nearestPosition = enemy->object->Position();
    // The body is `size.x` wide and reaches from the feet up to twice the height of its centre.
    if (const BoxCollider* body = enemy->CachedBoxCollider()) {
        const vec3 direction = Helper::DirectionXZ(nearestPosition, center);
        nearestPosition += vec3(direction.x * body->size.x / 2, 0, body->center.z * (1 + direction.z));
    }
    return TargetIsInRange(nearestPosition, center, radius);
}
