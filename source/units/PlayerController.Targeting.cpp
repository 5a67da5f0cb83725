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

/// Chooses an enemy for a stealth unit. There are four groups of enemies. The unit takes the first group in which it
/// can fight somebody, and there the enemy with the least health. Returns null if there is no such group.
EnemyController* PlayerController::FindEnemyAlgorithm_Stealth() {
    const vec3 unitPosition = object->Position();
    const float meleeRange = ActiveMeleeRadius();
    const Enemies nearbyEnemies = EnemyController::GetActiveEnemies(unitPosition, std::max(meleeRange, aggroRadius));

    // Group 1: enemies in melee range.
    Enemies enemies = FightableBy(this, WithinRadius(nearbyEnemies, unitPosition, meleeRange));

    // Group 2: enemies that attack the summoner.
    if (enemies.empty()) {
        const PlayerController* summoner = SummonerController::summoner;
        const Enemies summonersAttackers = summoner->GetHandlingAttackSelfEnemies(ReachFromSummoner(this));
        enemies = FightableBy(this, summonersAttackers);
    }

    // Group 3: enemies within `aggroRadius`.
    if (enemies.empty()) enemies = FightableBy(this, WithinRadius(nearbyEnemies, unitPosition, aggroRadius));

    // Group 4: enemies around the summoner, except towers that the unit cannot reach. After a move order, the unit
    // holds its position for some seconds, and ignores this group.
    if (enemies.empty() && !ManuallyMoved()) {
        enemies = FightableBy(this, EnemyController::GetActiveEnemies(SummonerPosition(), ReachFromSummoner(this)));
        const auto isUnreachableTower = [this](const EnemyController* enemy) {
            return life.unreachableTowers.Has(enemy);
        };
        std::erase_if(enemies, isUnreachableTower);
    }
    return GetLowestHpEnemy(enemies);
}

/// Chooses an enemy for a ranged or magic unit, or returns null. Prefers enemies in melee range, then enemies within
/// `aggroRadius`, then enemies around the summoner.
///
/// An enemy around the summoner can be out of the unit's reach. The callers check this before the unit attacks.
EnemyController* PlayerController::FindEnemyAlgorithm_Ranged() {
    const vec3 unitPosition = object->Position();
    const bool activeOnly = !IsTowerNPC();  // towers also shoot at enemies that do not fight yet
    const float meleeRange = ActiveMeleeRadius();
    const Enemies nearbyEnemies =
        EnemyController::GetEnemies(unitPosition, std::max(meleeRange, aggroRadius), activeOnly);
    const auto enemiesWithin = [&](float radius) {
        return FightableBy(this, WithinRadius(nearbyEnemies, unitPosition, radius));
    };

    const Enemies enemiesInMeleeRange = enemiesWithin(meleeRange);
    if (!enemiesInMeleeRange.empty()) return GetLowestHpEnemy(enemiesInMeleeRange);

    const Enemies otherEnemies = enemiesWithin(aggroRadius);
    if (!otherEnemies.empty()) return GetNearestEnemy(otherEnemies);

    // The unit ignores distant enemies for some seconds after a move order, and until the summoner has stood still for
    // a moment.
    const bool ignoresDistantEnemies = ManuallyMoved() || SummonerController::EnterIdleTimer() > 0;
    if (ignoresDistantEnemies) return nullptr;
    return GetNearestEnemy(EnemyController::GetEnemies(SummonerPosition(), ReachFromSummoner(this), activeOnly));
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

/// Whether the unit can add this enemy to the list of enemies that it fights. Also remembers the enemy as unreachable
/// if the unit cannot reach it.
bool PlayerController::CanAddToHandlingEnemies(EnemyController* enemy) {
    if (IsHandlingEnemy(enemy) || !enemy->IsAttackable() || EnemyIsUnreachable(enemy)) return false;
    const vec3 enemyPosition = enemy->object->Position();

    // Until the summoner has stood still for a moment, ranged and magic units only fight enemies in attack range.
    // This depends on the kind of unit. The rules further below depend on how the unit attacks at present.
    const bool isRangedOrMagic = unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic;
    const bool ignoresDistantEnemies = isRangedOrMagic && SummonerController::EnterIdleTimer() > 0;
    if (ignoresDistantEnemies && !EnemyIsInRange(enemy, ActiveAttackRadius())) return false;

    // An obstacle can block the summoner's way. If the enemy is beyond the obstacle and too far away to walk to, the
    // unit needs a place from which its attacks reach the enemy.
    const bool isOutsideMoveRange = !SummonerController::InMoveRange(enemyPosition);
    const bool isRangedAttacker = attackType == AttackType::Range;
    if (isOutsideMoveRange && SummonerController::TargetIsAtObstacleDirection(enemyPosition)) {
        // Ranged and melee attackers choose their places in different ways.
        const BattlePoint* place = isRangedAttacker ? FindBattlePointAlgorithm(enemyPosition, /*searchSteps=*/2)
                                                    : FindBattlePointAlgorithm_v2(enemyPosition);
        const bool canReachEnemy = place && TargetIsInRange(enemyPosition, place->globalPos, ActiveAttackRadius());
        if (!canReachEnemy) {
            AddToUnreachable(enemy);
            return false;
        }
    }
    if (isRangedAttacker) return true;

    // Melee attackers do not fight enemies beyond the obstacle. For traps, the stage decides instead.
    const bool isTrap = enemy->combatType == CombatType::Trap;
    if (isTrap) return !enemy->AssignedEnemySpawn()->hideFromMelee;
    return !AtObstacleDirection(enemyPosition);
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

/// Called in each frame. Updates the list of enemies that the unit fights. Removes those that are not involved in its
/// fight, and those that cannot be fought now.
void PlayerController::CheckHandlingEnemies() {
    if (life.handlingEnemies.Empty()) return;

    // Active enemies fight or are on their way to a fight. If there are none, all enemies only wait or hide. Three
    // kinds of units attack even such enemies: units that can shoot while they walk, towers, and, if there are traps,
    // units that can detect them. All other units clear their list.
    if (EnemyController::activeEnemies.Empty()) {
        const bool canDetectTraps = !EnemyTrapController::activeEnemyTraps.Empty() && DetectionSkill();
        const bool canShootWhileWalking = MobileAttack();
        const bool attacksWaitingEnemies = canShootWhileWalking || IsTowerNPC() || canDetectTraps;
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

/// Whether the point is beyond the obstacle in the summoner's way: on the other side than the player's units.
bool PlayerController::AtObstacleDirection(vec3 point) const {
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    if (!obstacle) return false;
    // The obstacle may be slanted. What counts is its part at the same height on the screen as the point.
    const auto* nearestMark = Helper::WithLowest<const Object>(
        obstacle->SurroundMarks(), [point](const Object* mark) { return std::abs(mark->Position().z - point.z); });
    if (!nearestMark) return false;
    const bool playerIsOnLeft = obstacle->PlayerIsSide1();
    const bool pointIsOnLeft = Helper::ViewDirectionXZ(nearestMark->Position(), point) == -1;  // 1 means right
    return pointIsOnLeft != playerIsOnLeft;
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

/// Returns the nearest enemy within the radius that can be attacked, or null.
///
/// In a crowd, all places next to a fighting enemy may be taken. With `skipEnemiesWithoutRoom`, leaves out such an
/// enemy if the unit has already looked for a place there in vain, and there still is none.
EnemyController* PlayerController::GetNearestEnemy(const Enemies& list, float radius,
                                                   bool skipEnemiesWithoutRoom) const {
    const auto hasRoomForUnit = [this](const EnemyController* enemy) {
        const bool hasSearchedInVain = IsHoldingEnemy(enemy);  // HoldEnemy has remembered the enemy
        if (!hasSearchedInVain || !enemy->IsBattling()) return true;
        const bool hasFreePlace = enemy->HaveSpaceToAttack();
        const bool unitStandsThere = enemy->HasSurroundPoint(life.battlePoint);  // next to the enemy
        return hasFreePlace || unitStandsThere;
    };
    return Helper::Nearest<EnemyController>(list, object->Position(), [&](const EnemyController* enemy) {
        if (!enemy->IsAttackable() || !EnemyIsInRange(enemy, radius)) return false;
        return !skipEnemiesWithoutRoom || hasRoomForUnit(enemy);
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

/// Whether the enemy's body reaches into the range around `center`. Checks the point at the edge of the body that faces
/// `center`.
bool PlayerController::EnemyColliderIsInRange(EnemyController* enemy, vec3 center, float radius) {
    vec3 checkedPoint = enemy->object->Position();  // at the enemy's feet
    if (const BoxCollider* body = enemy->CachedBoxCollider()) {
        // The x of this direction goes from -1 (left) to 1 (right), and the z from -1 (down) to 1 (up).
        const vec3 direction = Helper::DirectionXZ(checkedPoint, center);
        const float halfWidth = body->size.x / 2;
        const float halfHeight = body->center.z;  // from the feet to the middle of the body

        // If `center` is straight below the enemy on the screen, checks its feet. If `center` is straight above, checks
        // the top of its head.
        const float halvesAboveFeet = 1 + direction.z;  // 0: at the feet, 1: in the middle of the body, 2: at the top
        checkedPoint += vec3(direction.x * halfWidth, 0, halfHeight * halvesAboveFeet);
    }
    return TargetIsInRange(checkedPoint, center, radius);
}
