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
float MaxDetectRadius(const PlayerController* unit) {
    return SummonerController::MoveRangeRadius() + unit->ActiveAttackRadius() - PlayerController::moveRangeBound_inner;
}
vec3 SummonersPlace() { return SummonerController::summoner->object->Position(); }

/// Removes the enemies that the unit cannot fight now, because they are surrounded, cannot be attacked or cannot be
/// reached.
Enemies WithRoomFor(const PlayerController* unit, Enemies enemies) {
    std::erase_if(enemies, [unit](EnemyController* enemy) {
        const bool isFull = unit->attackType == AttackType::Melee && !enemy->SurroundPoints().empty() &&
                            !unit->GetNearestEnemySurroundPoint(enemy);
        return isFull || !enemy->IsAttackable() || unit->EnemyIsUnreachable(enemy);
    });
    return enemies;
}

/// Returns the enemies within the radius.
Enemies Within(Enemies enemies, vec3 middle, float radius) {
    std::erase_if(enemies, [middle, radius](const EnemyController* enemy) {
        return !PlayerController::TargetIsInRange(enemy->object->Position(), middle, radius);
    });
    return enemies;
}
}  // namespace

void PlayerController::CurTarget(Object* target) {
    if (life.curTarget == target) return;
    life.curTarget = target;
    life.curEnemy = target ? target->Get<EnemyController>() : nullptr;
    attackType = life.initAttackType;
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
    const vec3 here = object->Position();
    const float melee = ActiveMeleeRadius();
    const Enemies around = EnemyController::GetActiveEnemiesExceptTrap(here, std::max(melee, aggroRadius));
    Enemies enemies = WithRoomFor(this, Within(around, here, melee));
    if (enemies.empty()) enemies = WithRoomFor(this, Within(around, here, aggroRadius));
    if (enemies.empty() && !ManuallyMoved())
        enemies = WithRoomFor(this, EnemyController::GetActiveEnemies(SummonersPlace(), MaxDetectRadius(this)));
    return GetHighestHpEnemy(enemies);
}

/// Returns the weakest enemy. Searches in melee range first, then among the summoner's attackers, then further away.
EnemyController* PlayerController::FindEnemyAlgorithm_Stealth() {
    const vec3 here = object->Position();
    const float melee = ActiveMeleeRadius();
    const Enemies around = EnemyController::GetActiveEnemies(here, std::max(melee, aggroRadius));
    Enemies enemies = WithRoomFor(this, Within(around, here, melee));
    if (enemies.empty())
        enemies = WithRoomFor(this, SummonerController::summoner->GetHandlingAttackSelfEnemies(MaxDetectRadius(this)));
    if (enemies.empty()) enemies = WithRoomFor(this, Within(around, here, aggroRadius));
    if (enemies.empty() && !ManuallyMoved()) {
        enemies = WithRoomFor(this, EnemyController::GetActiveEnemies(SummonersPlace(), MaxDetectRadius(this)));
        std::erase_if(enemies, [this](const EnemyController* enemy) { return life.unreachableTowers.Has(enemy); });
    }
    return GetLowestHpEnemy(enemies);
}

/// Returns the weakest enemy in melee range. If there is none, returns the nearest enemy.
EnemyController* PlayerController::FindEnemyAlgorithm_Ranged() {
    const vec3 here = object->Position();
    const bool activeOnly = !IsTowerNPC();
    const float melee = ActiveMeleeRadius();
    const Enemies around = EnemyController::GetEnemies(here, std::max(melee, aggroRadius), activeOnly);
    Enemies enemies = WithRoomFor(this, Within(around, here, melee));
    if (!enemies.empty()) return GetLowestHpEnemy(enemies);
    enemies = WithRoomFor(this, Within(around, here, aggroRadius));
    if (enemies.empty() && !ManuallyMoved() && SummonerController::EnterIdleTimer() <= 0)
        enemies = EnemyController::GetEnemies(SummonersPlace(), MaxDetectRadius(this), activeOnly);
    return GetNearestEnemy(enemies);
}

EnemyController* PlayerController::FindEnemyAlgorithm_Sub() {
    return GetNearestEnemy(EnemyController::TowerEnemies(this, SummonersPlace(), MaxDetectRadius(this)));
}

EnemyController* PlayerController::State_MoveToEnemy_Retarget(EnemyController* enemy) {
    if (unitCategory != UnitCategory::Ranged && unitCategory != UnitCategory::Magic) return enemy;
    EnemyController* better = FindEnemyAlgorithm_Ranged();
    if (!better || better == enemy) return enemy;
    AddToHandlingEnemiesForce(better);
    if (!IsHandlingEnemy(better)) return enemy;
    CurTarget(better->object);
    return better;
}

// ---- enemies taken on

Enemies PlayerController::HandledEnemies() const { return life.handlingEnemies.List(); }

bool PlayerController::CanAddToHandlingEnemies(EnemyController* enemy) {
    if (IsHandlingEnemy(enemy) || !enemy->IsAttackable() || EnemyIsUnreachable(enemy)) return false;
    const vec3 there = enemy->object->Position();
    const bool shoots = unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic;
    if (shoots && SummonerController::EnterIdleTimer() > 0 && !EnemyIsInRange(enemy, ActiveAttackRadius()))
        return false;

    if (!SummonerController::InMoveRange(there) && SummonerController::ActiveObstacle() &&
        SummonerController::TargetIsAtObstacleDirection(there)) {
        const BattlePoint* place = attackType == AttackType::Range ? FindBattlePointAlgorithm(there, 2)
                                                                   : FindBattlePointAlgorithm_v2(there, 3);
        if (!place || !TargetIsInRange(there, place->globalPos, ActiveAttackRadius())) {
            AddToUnreachable(enemy);
            return false;
        }
    }
    if (attackType == AttackType::Range) return true;
    return enemy->combatType == CombatType::Trap ? !enemy->AssignedEnemySpawn()->hideFromMelee
                                                 : !AtObstacleDirection(there);
}

void PlayerController::AddToHandlingEnemies(EnemyController* enemy) {
    if (HaveSpaceToAttack() && CanAddToHandlingEnemies(enemy)) life.handlingEnemies.Add(enemy);
}

void PlayerController::AddToHandlingEnemiesForce(EnemyController* enemy) {
    if (!CanAddToHandlingEnemies(enemy)) return;
    if (!HaveSpaceToAttack()) RemoveFromHandlingEnemies(GetFurthestEnemy(HandledEnemies()));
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

bool PlayerController::HandlingMeleeEnemiesAreCleared() const {
    const float reach = attackType == AttackType::Melee ? attackRadius : meleeRadius;
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->attackType == AttackType::Melee && EnemyIsInRange(enemy, reach) &&
            (IsBattling() || HasSurroundPoint(enemy->TargetSurroundPos())))
            return false;
    return true;
}

Enemies PlayerController::GetHandlingAttackSelfEnemies(float radius) const {
    Enemies attackers;
    for (EnemyController* enemy : life.handlingEnemies.All())
        if (enemy->CurTarget() == object && enemy->IsBattling() && EnemyIsInRange(enemy, radius))
            attackers.push_back(enemy);
    return attackers;
}

void PlayerController::CheckHandlingEnemies() {
    if (life.handlingEnemies.Empty()) return;
    const bool findsTraps = !EnemyTrapController::activeEnemyTraps.Empty() && DetectionSkill();
    if (EnemyController::activeEnemies.Empty() && !MobileAttack() && !IsTowerNPC() && !findsTraps)
        return ClearHandlingEnemies();
    for (EnemyController* enemy : life.handlingEnemies.All()) {
        const bool concernsIt = enemy == life.curEnemy || enemy->CurTarget() == object;
        if (!concernsIt || enemy->IsDead() || enemy->IsInvisible() || !enemy->IsAttackable())
            RemoveFromHandlingEnemies(enemy);
    }
}

void PlayerController::Forget(EnemyController* enemy) {
    for (auto* known : {&life.handlingEnemies, &life.unreachableEnemies, &life.unreachableTowers}) known->Remove(enemy);
    std::erase_if(life.onHoldEnemies, [enemy](const EnemyHolder& held) { return held.enemy == enemy; });
    if (life.curEnemy == enemy) CurTarget(nullptr);
}

// ---- unreachable enemies

void PlayerController::CheckUnreachableEnemies() {
    const bool isFree = !SummonerController::ActiveObstacle();
    for (EnemyController* enemy : life.unreachableEnemies.All())
        if (isFree || enemy->IsDead()) life.unreachableEnemies.Remove(enemy);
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

bool PlayerController::AtObstacleDirection(vec3 point) const {
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    if (!obstacle) return false;
    const auto* nearest = Helper::WithLowest<const Object>(
        obstacle->SurroundMarks(), [point](const Object* mark) { return std::abs(mark->Position().z - point.z); });
    const int playerSide = obstacle->PlayerIsSide1() ? -1 : 1;
    return nearest && Helper::ViewDirectionXZ(nearest->Position(), point) != playerSide;
}

void PlayerController::HoldEnemy(EnemyController* enemy) {
    if (!IsHoldingEnemy(enemy)) life.onHoldEnemies.push_back({enemy});
    RemoveFromHandlingEnemies(enemy);
}

bool PlayerController::IsHoldingEnemy(const EnemyController* enemy) const {
    return std::ranges::any_of(life.onHoldEnemies, [enemy](const EnemyHolder& held) { return held.enemy == enemy; });
}

void PlayerController::CheckOnHoldEnemies() {
    if (IsWalkingWithSummoner() || IsBattling()) return life.onHoldEnemies.clear();
    // Releases at most one enemy per frame.
    const auto isOver = [](EnemyHolder& held) { return (held.timer -= Time::Delta()) <= 0; };
    const auto first = std::ranges::find_if(life.onHoldEnemies, isOver);
    if (first != life.onHoldEnemies.end()) life.onHoldEnemies.erase(first);
}

// ---- choosing from a list

EnemyController* PlayerController::GetHighestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? 0 : -static_cast<float>(enemy->enemyDetail.health);
    });
}

EnemyController* PlayerController::GetLowestHpEnemy(const Enemies& list) const {
    return Helper::WithLowest<EnemyController>(list, [this](const EnemyController* enemy) {
        return IsHoldingEnemy(enemy) ? ANYWHERE : static_cast<float>(enemy->enemyDetail.health);
    });
}

EnemyController* PlayerController::GetNearestEnemy(const Enemies& list, float radius, bool checkSurroundPoints) const {
    const auto hasNoRoom = [this](const EnemyController* enemy) {
        return enemy->IsBattling() && IsHoldingEnemy(enemy) && !enemy->HaveSpaceToAttack() &&
               !enemy->HasSurroundPoint(life.battlePoint);
    };
    return Helper::Nearest<EnemyController>(list, object->Position(), [&](const EnemyController* enemy) {
        return enemy->IsAttackable() && EnemyIsInRange(enemy, radius) && !(checkSurroundPoints && hasNoRoom(enemy));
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

bool PlayerController::TargetIsInRange(vec3 target, vec3 middle, float range) {
    return range == ANYWHERE || AddMaths::IsInRange(target, middle, range);
}

bool PlayerController::EnemyIsInRange(const EnemyController* enemy, float range) const {
    return TargetIsInRange(enemy->object->Position(), object->Position(), range);
}

bool PlayerController::EnemyColliderIsInRange(EnemyController* enemy, vec3 middle, float radius) {
    vec3 place = enemy->object->Position();
    if (const BoxCollider* body = enemy->CachedBoxCollider()) {
        const vec3 towards = Helper::DirectionXZ(place, middle);
        place += vec3(towards.x * body->size.x / 2, 0, body->center.z * (1 + towards.z));
    }
    return TargetIsInRange(place, middle, radius);
}
