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

/// Returns how far from the summoner this unit can hit an enemy: the unit can walk almost to the edge of her move
/// range, and attacks from there.
float ReachFromSummoner(const PlayerController* unit) {
    return SummonerController::MoveRangeRadius() + unit->ActiveAttackRadius() - PlayerController::MOVE_RANGE_MARGIN;
}
vec3 SummonerPosition() { return SummonerController::summoner->object->Position(); }

/// Returns those of the enemies that the unit can fight now. Leaves out enemies that cannot be attacked or reached, and
/// for melee units also those around which all places are taken.
Enemies FightableBy(const PlayerController* unit, Enemies enemies) {
    std::erase_if(enemies, [unit](EnemyController* enemy) {
        // An enemy that has stopped to fight has places around it. A melee unit needs one of them.
        const bool hasStopped = !enemy->SurroundPoints().empty();
        const bool isCrowded =
            unit->attackType == AttackType::Melee && hasStopped && !unit->GetNearestEnemySurroundPoint(enemy);
        return isCrowded || !enemy->IsAttackable() || unit->EnemyIsUnreachable(enemy);
    });
    return enemies;
}

/// Returns those of the enemies that are within the radius around `center`.
Enemies WithinRadius(Enemies enemies, vec3 center, float radius) {
    std::erase_if(enemies, [center, radius](const EnemyController* enemy) {
        return !PlayerController::TargetIsInRange(enemy->object->Position(), center, radius);
    });
    return enemies;
}
}  // namespace

/// Sets what the unit attacks or walks to: an enemy, an obstacle, its slot or the destination of a move order.
void PlayerController::CurTarget(Object* target) {
    if (life.curTarget == target) return;
    life.curTarget = target;
    life.curEnemy = target ? target->Get<EnemyController>() : nullptr;
    attackType = life.initAttackType;  // some units switch to melee against a single enemy
}

// ---- choosing an enemy

/// Chooses an enemy by the rules of the unit's category. If there is none, returns the nearest tower, or null.
EnemyController* PlayerController::FindEnemy() {
    EnemyController* enemy = unitCategory == UnitCategory::Warrior   ? FindEnemyAlgorithm_Warrior()
                             : unitCategory == UnitCategory::Stealth ? FindEnemyAlgorithm_Stealth()
                                                                     : FindEnemyAlgorithm_Ranged();
    return enemy ? enemy : FindEnemyAlgorithm_Sub();
}

/// Returns the enemy with the most health, or null. Searches in melee range first, then within `aggroRadius`, and
/// finally around the summoner.
EnemyController* PlayerController::FindEnemyAlgorithm_Warrior() {
    const vec3 unitPosition = object->Position();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach =
        EnemyController::GetActiveEnemiesExceptTrap(unitPosition, std::max(meleeRange, aggroRadius));
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));
    if (enemies.empty()) enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));
    // After a move order the unit holds its position for a while, and ignores distant enemies.
    if (enemies.empty() && !ManuallyMoved())
        enemies = FightableBy(this, EnemyController::GetActiveEnemies(SummonerPosition(), ReachFromSummoner(this)));
    return GetHighestHpEnemy(enemies);
}

/// Returns the weakest of the enemies that the unit should fight first, or null.
EnemyController* PlayerController::FindEnemyAlgorithm_Stealth() {
    const vec3 unitPosition = object->Position();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach = EnemyController::GetActiveEnemies(unitPosition, std::max(meleeRange, aggroRadius));

    // First choice: enemies in melee range.
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));

    // Second choice: enemies that attack the summoner.
    if (enemies.empty()) {
        const PlayerController* summoner = SummonerController::summoner;
        const Enemies summonersAttackers = summoner->GetHandlingAttackSelfEnemies(ReachFromSummoner(this));
        enemies = FightableBy(this, summonersAttackers);
    }

    // Third choice: other enemies near the unit.
    if (enemies.empty()) enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));

    // Last choice: enemies around the summoner, unless the unit holds its position after a move order.
    if (enemies.empty() && !ManuallyMoved()) {
        enemies = FightableBy(this, EnemyController::GetActiveEnemies(SummonerPosition(), ReachFromSummoner(this)));
        std::erase_if(enemies, [this](const EnemyController* enemy) { return life.unreachableTowers.Has(enemy); });
    }
    return GetLowestHpEnemy(enemies);
}

/// Returns the weakest enemy in melee range. If there is none, returns the nearest other enemy, or null.
EnemyController* PlayerController::FindEnemyAlgorithm_Ranged() {
    const vec3 unitPosition = object->Position();
    const bool activeOnly = !IsTowerNPC();  // towers also shoot at enemies that do not fight yet
    const float meleeRange = ActiveMeleeRadius();
    const Enemies enemiesInReach =
        EnemyController::GetEnemies(unitPosition, std::max(meleeRange, aggroRadius), activeOnly);
    Enemies enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, meleeRange));
    if (!enemies.empty()) return GetLowestHpEnemy(enemies);

    enemies = FightableBy(this, WithinRadius(enemiesInReach, unitPosition, aggroRadius));

    // After a move order, or when the summoner has just stopped, the unit ignores distant enemies.
    const bool ignoresDistantEnemies = ManuallyMoved() || SummonerController::EnterIdleTimer() > 0;
    // This search also finds enemies that the unit cannot reach. CanAddToHandlingEnemies rejects them later.
    if (enemies.empty() && !ignoresDistantEnemies)
        enemies = EnemyController::GetEnemies(SummonerPosition(), ReachFromSummoner(this), activeOnly);
    return GetNearestEnemy(enemies);
}

/// Returns the nearest tower that this unit can attack, or null. Towers are enemies that fight without moving.
EnemyController* PlayerController::FindEnemyAlgorithm_Sub() {
    return GetNearestEnemy(EnemyController::TowerEnemies(this, SummonerPosition(), ReachFromSummoner(this)));
}

/// Called while the unit walks to its place in the fight. A ranged or magic unit may change to a better enemy now.
/// Returns that enemy, or else the given one.
EnemyController* PlayerController::State_MoveToEnemy_Retarget(EnemyController* enemy) {
    if (unitCategory != UnitCategory::Ranged && unitCategory != UnitCategory::Magic) return enemy;
    EnemyController* betterEnemy = FindEnemyAlgorithm_Ranged();
    if (!betterEnemy || betterEnemy == enemy) return enemy;
    AddToHandlingEnemiesForce(betterEnemy);  // does not add an enemy that the unit cannot fight
    const bool canFightBetterEnemy = IsHandlingEnemy(betterEnemy);
    if (!canFightBetterEnemy) return enemy;
    CurTarget(betterEnemy->object);
    return betterEnemy;
}

// ---- the enemies that the unit has taken on: it fights one of them after the other

Enemies PlayerController::HandlingEnemyList() const { return life.handlingEnemies.List(); }

/// Whether the unit can take on this enemy. Remembers an enemy that the unit cannot reach.
bool PlayerController::CanAddToHandlingEnemies(EnemyController* enemy) {
    if (IsHandlingEnemy(enemy) || !enemy->IsAttackable() || EnemyIsUnreachable(enemy)) return false;
    const vec3 enemyPosition = enemy->object->Position();

    // When the summoner has just stopped, ranged units ignore distant enemies.
    const bool isRangedUnit = unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic;
    const bool ignoresDistantEnemies = isRangedUnit && SummonerController::EnterIdleTimer() > 0;
    if (ignoresDistantEnemies && !EnemyIsInRange(enemy, ActiveAttackRadius())) return false;

    // The unit can only fight a distant enemy beyond the obstacle if its attacks reach the enemy from a free place.
    const bool isBeyondObstacle =
        SummonerController::ActiveObstacle() && SummonerController::TargetIsAtObstacleDirection(enemyPosition);
    if (isBeyondObstacle && !SummonerController::InMoveRange(enemyPosition)) {
        const BattlePoint* place = attackType == AttackType::Range
                                       ? FindBattlePointAlgorithm(enemyPosition, /*searchSteps=*/2)
                                       : FindBattlePointAlgorithm_v2(enemyPosition);
        const bool canReachEnemy = place && TargetIsInRange(enemyPosition, place->globalPos, ActiveAttackRadius());
        if (!canReachEnemy) {
            AddToUnreachable(enemy);
            return false;
        }
    }
    if (attackType == AttackType::Range) return true;

    // The stage can forbid melee units to fight a trap. Other enemies must be in front of the obstacle.
    const bool isTrap = enemy->combatType == CombatType::Trap;
    return isTrap ? !enemy->AssignedEnemySpawn()->hideFromMelee : !AtObstacleDirection(enemyPosition);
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

/// Whether the unit is free to take on another enemy: no close melee enemy keeps the unit busy.
bool PlayerController::HandlingMeleeEnemiesAreCleared() const {
    const float meleeRange = attackType == AttackType::Melee ? attackRadius : meleeRadius;
    for (EnemyController* enemy : life.handlingEnemies.All()) {
        const bool isCloseMeleeEnemy = enemy->attackType == AttackType::Melee && EnemyIsInRange(enemy, meleeRange);
        if (!isCloseMeleeEnemy) continue;
        const bool hasPlaceNextToUnit = HasSurroundPoint(enemy->TargetSurroundPos());
        const bool keepsUnitBusy = IsBattling() || hasPlaceNextToUnit;
        if (keepsUnitBusy) return false;
    }
    return true;
}

/// Returns the enemies that are attacking this unit, if the unit has taken them on and they are within the radius.
Enemies PlayerController::GetHandlingAttackSelfEnemies(float radius) const {
    Enemies attackers;
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->CurTarget() == object && enemy->IsBattling() && EnemyIsInRange(enemy, radius))
            attackers.push_back(enemy);
    return attackers;
}

/// Called in each frame. Drops enemies that are not involved in the unit's fight, or cannot be fought now.
void PlayerController::CheckHandlingEnemies() {
    if (life.handlingEnemies.Empty()) return;

    // If no enemy is active, all enemies are still waiting, such as hidden traps. Most units do not attack these.
    if (EnemyController::activeEnemies.Empty()) {
        const bool canFightTraps = !EnemyTrapController::activeEnemyTraps.Empty() && DetectionSkill();
        const bool attacksWaitingEnemies = MobileAttack() || IsTowerNPC() || canFightTraps;
        if (!attacksWaitingEnemies) return ClearHandlingEnemies();
    }

    for (EnemyController* enemy : life.handlingEnemies.All()) {
        const bool isInvolved = enemy == life.curEnemy || enemy->CurTarget() == object;
        const bool canBeFought = !enemy->IsDead() && !enemy->IsInvisible() && enemy->IsAttackable();
        if (!isInvolved || !canBeFought) RemoveFromHandlingEnemies(enemy);
    }
}

/// Called when an enemy leaves the battle. Removes it from all that this unit remembers.
void PlayerController::ForgetEnemy(EnemyController* enemy) {
    for (auto* enemyList : {&life.handlingEnemies, &life.unreachableEnemies, &life.unreachableTowers})
        enemyList->Remove(enemy);
    std::erase_if(life.onHoldEnemies, [enemy](const EnemyHolder& ignored) { return ignored.enemy == enemy; });
    if (life.curEnemy == enemy) CurTarget(nullptr);
}

// ---- unreachable enemies

/// Called in each frame. Updates the lists of enemies that the unit cannot reach. When the obstacle in the way is gone,
/// the unit can reach them again. Only towers, which are enemies that do not move, stay unreachable until the unit
/// walks on with the summoner.
void PlayerController::CheckUnreachableEnemies() {
    const bool obstacleIsGone = !SummonerController::ActiveObstacle();
    for (EnemyController* enemy : life.unreachableEnemies.All())
        if (obstacleIsGone || enemy->IsDead()) life.unreachableEnemies.Remove(enemy);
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
    // The obstacle may be slanted. What counts is its part at the same height on the screen as the point.
    const auto* nearestMark = Helper::WithLowest<const Object>(
        obstacle->SurroundMarks(), [point](const Object* mark) { return std::abs(mark->Position().z - point.z); });
    if (!nearestMark) return false;
    const bool playerIsOnLeft = obstacle->PlayerIsSide1();
    const int playerSide = playerIsOnLeft ? -1 : 1;
    const int pointSide = Helper::ViewDirectionXZ(nearestMark->Position(), point);  // -1: left, 1: right
    return pointSide != playerSide;
}

/// Drops an enemy next to which there is no free place. The unit ignores this enemy until CheckOnHoldEnemies releases
/// it.
void PlayerController::HoldEnemy(EnemyController* enemy) {
    if (!IsHoldingEnemy(enemy)) life.onHoldEnemies.push_back({enemy});
    RemoveFromHandlingEnemies(enemy);
}

/// Whether the unit ignores this enemy now, because it has found no free place next to it.
bool PlayerController::IsHoldingEnemy(const EnemyController* enemy) const {
    return std::ranges::any_of(life.onHoldEnemies,
                               [enemy](const EnemyHolder& ignored) { return ignored.enemy == enemy; });
}

/// Called in each frame. Releases an enemy that the unit ignores, when its timer has run out. At present the timer
/// starts at 0, so the enemy is released in the same frame in which HoldEnemy was called.
void PlayerController::CheckOnHoldEnemies() {
    if (IsWalkingWithSummoner() || IsBattling()) return life.onHoldEnemies.clear();
    const auto timerHasEnded = [](EnemyHolder& ignored) { return (ignored.timer -= Time::Delta()) <= 0; };
    const auto releasedEnemy = std::ranges::find_if(life.onHoldEnemies, timerHasEnded);
    if (releasedEnemy != life.onHoldEnemies.end()) life.onHoldEnemies.erase(releasedEnemy);
}

// ---- choosing from a list

/// Returns the enemy with the most health. Enemies that the unit ignores now come last.
EnemyController* PlayerController::GetHighestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? 0 : -static_cast<float>(enemy->enemyDetail.health);
    });
}

/// Returns the enemy with the least health. Enemies that the unit ignores now come last.
EnemyController* PlayerController::GetLowestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? std::numeric_limits<float>::infinity()
                                     : static_cast<float>(enemy->enemyDetail.health);
    });
}

/// Returns the nearest enemy within the radius that can be attacked, or null. With `skipEnemiesWithoutRoom`, leaves out
/// enemies next to which the unit finds no free place.
EnemyController* PlayerController::GetNearestEnemy(const Enemies& list, float radius,
                                                   bool skipEnemiesWithoutRoom) const {
    const auto isStillCrowded = [this](const EnemyController* enemy) {
        const bool wasCrowded = IsHoldingEnemy(enemy);  // when the unit last looked for a place there
        if (!enemy->IsBattling() || !wasCrowded) return false;
        const bool isCrowdedNow = !enemy->HaveSpaceToAttack();
        const bool unitStandsElsewhere = !enemy->HasSurroundPoint(life.battlePoint);
        return isCrowdedNow && unitStandsElsewhere;
    };
    return Helper::Nearest<EnemyController>(list, object->Position(), [&](const EnemyController* enemy) {
        if (!enemy->IsAttackable() || !EnemyIsInRange(enemy, radius)) return false;
        return !skipEnemiesWithoutRoom || !isStillCrowded(enemy);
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

/// Whether this unit has the detection skill and still has something to do when the summoner's fight is over: it is
/// busy, or there is a trap or an invisible enemy near it.
bool PlayerController::DetectionUnitDetectedTarget() {
    const PassiveSkill_Detection* detection = DetectionSkill();
    if (!detection) return false;
    const bool isWaiting = IsWalkingWithSummoner() || life.state == State::Idle;
    const bool isOccupied = life.state == State::None ? IsBattling() : !isWaiting;
    return isOccupied || detection->EnemyIsNear_Trap() || detection->EnemyIsNear_Invisible();
}

// ---- ranges

/// Returns the attack range for the way in which the unit attacks now.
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

/// Whether the edge of the enemy's body is within the radius around `center`.
bool PlayerController::EnemyColliderIsInRange(EnemyController* enemy, vec3 center, float radius) {
    vec3 nearestPosition = enemy->object->Position();  // at the enemy's feet
    if (const BoxCollider* body = enemy->CachedBoxCollider()) {
        // Moves the position to the edge of the body that faces `center`.
        const vec3 direction = Helper::DirectionXZ(nearestPosition, center);  // z: from -1 (down) to 1 (up)
        const float halfWidth = body->size.x / 2;
        const float halfHeight = body->center.z;  // the body stands on the ground
        const float heightAboveFeet = halfHeight * (1 + direction.z);
        nearestPosition += vec3(direction.x * halfWidth, 0, heightAboveFeet);
    }
    return TargetIsInRange(nearestPosition, center, radius);
}
