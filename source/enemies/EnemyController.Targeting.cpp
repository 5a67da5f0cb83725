#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseStaff.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// How an enemy chooses and changes its target.

namespace {
constexpr float UNIT_SEARCH_DISTANCE = 64;  // from the summoner; no unit is ever further away
constexpr float PAUSE_WITHOUT_TARGET_SECONDS[] = {0.3f, 0.8f};

template <class Condition>
EnemyController::Players Filter(EnemyController::Players list, Condition condition) {
    std::erase_if(list, [&](PlayerController* unit) { return !condition(unit); });
    return list;
}

/// Returns the characters that the enemy can attack. NPCs only count if the enemy sees them, so that no enemy crosses
/// the map to reach one.
EnemyController::Players AttackableOpponentsOf(const EnemyController* enemy) {
    return Filter(PlayerController::EnabledPlayers(), [enemy](const PlayerController* unit) {
        if (unit->CurrentHealth() < 1) return false;  // fallen units stay in the list until they have disappeared
        return !unit->IsNPC() || enemy->TargetInRadius(unit->object->Position(), enemy->visionRadius);
    });
}

/// Whether the enemy has or can get a battle point next to the unit. In a crowd all points may be taken.
bool HasBattlePointNextTo(const EnemyController* enemy, PlayerController* unit) {
    return unit->SurroundPoints().empty() || unit->HasSurroundPoint(enemy->TargetSurroundPos()) ||
           unit->GetNearestSurroundPos(enemy->object->Position());
}
}  // namespace

// ---- taking a target

void EnemyController::CurTarget(Object* target) {
    if (target == life.curTarget) return;
    life.curTarget = target;
    life.target = target ? target->Get<PlayerController>() : nullptr;
}

/// Chooses a target and attacks it: a unit if possible, otherwise the summoner.
void EnemyController::FindTarget() {
    if (!life.spawn || combatType == CombatType::Trap || life.isFindingTarget) return;
    Hold finding(this, life.isFindingTarget);  // its comrades call this function again

    PlayerController* summoner = SummonerController::summoner;
    PlayerController* candidate = IsTowering() ? FindTargetAlgorithm_Tower() : FindTargetAlgorithm();
    if (!candidate && !IsTowering()) candidate = FindNPCTarget();
    const bool isCandidateAccepted = candidate && candidate != summoner && ChangeTarget(candidate);
    if (!isCandidateAccepted && summoner && life.curTarget != summoner->object) ChangeTarget(summoner);

    if (life.curTarget && (IsBlockage() || IsTowering()))
        for (EnemyController* comrade : Comrades())
            if (comrade->life.state == State::Idle) comrade->FindTarget();
    if (life.state != State::MoveToTarget) CastReadiedSkillThenMoveToTarget();
    ShowTapHints();
}

/// Lets the whole group look for targets, one member after another.
void EnemyController::FindTargetDelay() {
    FindTarget();
    if (!IsCaptain()) return;
    const Enemies comrades = Comrades();
    float memberNumber = 0;
    for (EnemyController* comrade : comrades)
        comrade->Start(comrade->DelayFindTarget(++memberNumber / static_cast<float>(comrades.size() + 1)));
}

Sequence EnemyController::DelayFindTarget(float delay) {
    CurrentState(State::Wait);
    co_await Seconds(delay);
    FindTarget();
}

/// Walks to the target. If a spell is ready, casts it first.
void EnemyController::CastReadiedSkillThenMoveToTarget() {
    SpellBooks readySpellBooks;
    CastSpellInfo info;
    const bool canCast =
        life.curTarget && !IsCastingSpell() && ReadyToUseNewSkill(life.curTarget, readySpellBooks, info);
    CurrentState(canCast ? State::None : State::MoveToTarget);  // after the cast it walks on automatically
    if (canCast) components.spellStaff->Start(DoNewSkill(readySpellBooks, info));
}

/// Whether the enemy may attack this target now, instead of what it is doing.
bool EnemyController::CanChangeTarget(PlayerController* target) {
    if (!target || IsDead() || life.isDefeated || life.curTarget == target->object || target->IsMovingAway())
        return false;
    if (combatType == CombatType::Trap || combatType == CombatType::Static) return false;
    if (ActorIsActing() || life.isActivatingEnemy || IsWandering() || life.state == State::Stun) return false;
    // Some enemies only attack the summoner. A unit may already fight enough other enemies.
    if (!target->IsSummoner() && (blowsItselfUp || target->DontHaveSpaceAndNotHandlingEnemy(this))) return false;
    return life.isActivated || ComesDisguised() || HasSpawnMode(EnemySpawnMode::Chaser) || IsTowering();
}

/// Makes the enemy attack this target. Returns false if the enemy cannot change its target now.
bool EnemyController::ChangeTarget(PlayerController* target) {
    if (!CanChangeTarget(target)) return false;
    StopBattle();
    Helper::SetActive(hitEffect, false);
    LeaveTarget();
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    if (!obstacle || !obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false))
        TargetSurroundPos(nullptr);

    CurTarget(target->object);
    if (!IsToweringHideFromTarget(target)) target->AddToHandlingEnemies(this);
    CurrentState(State::MoveToTarget);
    CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);
    return true;
}

void EnemyController::LeaveTarget() {
    PlayerController* target = Target();
    if (target) target->RemoveFromHandlingEnemies(this);
    CurTarget(nullptr);
}

/// Gives up the target. An enemy that already stands at its battle point pauses for a moment before it looks for
/// another one.
void EnemyController::ResetTarget() {
    if (life.isDefeated) return;
    if (life.targetSurroundPos && IsAt(life.targetSurroundPos)) {
        if (!life.isLosingTarget)
            Start(
                PauseWithoutTarget(Chance::Between(PAUSE_WITHOUT_TARGET_SECONDS[0], PAUSE_WITHOUT_TARGET_SECONDS[1])));
        return;
    }
    CurTarget(nullptr);
    CurBattlePoint(nullptr);
    TargetSurroundPos(nullptr);
    IsBattling(false);
    if (life.state != State::Stun) CurrentState(State::MoveToTarget);
}

Sequence EnemyController::PauseWithoutTarget(float duration) {
    Hold losing(this, life.isLosingTarget);
    CurTarget(nullptr);
    TargetSurroundPos(nullptr);
    IsBattling(false);
    CurrentState(State::None);
    co_await Seconds(duration);
    if (life.state == State::None && !life.battle.IsRunning()) CurrentState(State::MoveToTarget);
}

// ---- choosing a target

/// Chooses among the characters on the player's side: for a melee enemy the nearest of those with the highest aggro
/// level, for a ranged enemy the nearest in range.
PlayerController* EnemyController::FindTargetAlgorithm() {
    const vec3 here = object->Position();
    SummonerController* summoner = SummonerController::summoner;
    const bool prefersSummoner = !SummonerController::InVisionRange(here) || blowsItselfUp ||
                                 (IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised_Move));
    if (summoner && prefersSummoner && !summoner->AtObstacleDirection(here)) return summoner;
    if (IsHidden() || IsTowering())
        if (PlayerController* unit = FindNearestAvailableUnit()) return unit;

    if (attackType == AttackType::Melee)
        return FindNearestUnit(
            FindHighestAggroUnits(Filter(PlayersWithAggro(/*availableOnly=*/true),
                                         [this](PlayerController* unit) { return HasBattlePointNextTo(this, unit); })));
    if (PlayerController* unit = FindNearestUnit(WithinRangePlayers(meleeRadius, /*availableOnly=*/true))) return unit;
    if (PlayerController* unit = FindNearestUnit(WithinRangePlayers(ActiveAttackRadius(), /*availableOnly=*/true)))
        return unit;
    return FindNearestAvailableUnit();
}

PlayerController* EnemyController::FindTargetAlgorithm_Tower() {
    PlayerController* unit = FindNearestUnit(PlayerController::EnabledPlayers());
    return unit && TargetInRadius(unit->object->Position(), ActiveAttackRadius()) ? unit : nullptr;
}

PlayerController* EnemyController::FindNPCTarget() {
    if (SummonerController::InVisionRange(object->Position())) return nullptr;
    const auto npcs = UnitController::GetNPCs(/*withoutTowers=*/true);
    PlayerController* npc = FindNearestUnit({npcs.begin(), npcs.end()});
    return npc && TargetInRadius(npc->object->Position(), visionRadius) ? npc : nullptr;
}

/// Lets a ranged enemy attack a unit in melee range, unless its target is already that near.
void EnemyController::AttackUnitInMeleeRange() {
    if (!life.curTarget || TargetInRadius(life.curTarget->Position(), ActiveMeleeRadius())) return;
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (life.curTarget == unit->object || !TargetInRadius(unit->object->Position(), ActiveMeleeRadius())) continue;
        LeaveTarget();
        CurTarget(unit->object);
        return IsBattling(false);
    }
}

EnemyController::Players EnemyController::PlayersWithAggro(bool availableOnly) const {
    return Filter(AttackableOpponentsOf(this), [&](const PlayerController* unit) {
        return unit->aggroLevel > 0 && !(availableOnly && unit->DontHaveSpaceAndNotHandlingEnemy(this));
    });
}

EnemyController::Players EnemyController::WithinRangePlayers(float rangeRadius, bool availableOnly) const {
    if (rangeRadius <= 0) return {};
    return Filter(PlayersWithAggro(availableOnly),
                  [&](const PlayerController* unit) { return TargetInRadius(unit->object->Position(), rangeRadius); });
}

EnemyController::Players EnemyController::FindHighestAggroUnits(const Players& list) {
    const PlayerController* highest = FindHighestAggroUnit(list);
    return Filter(list, [&](const PlayerController* unit) { return unit->aggroLevel == highest->aggroLevel; });
}

PlayerController* EnemyController::FindHighestAggroUnit(const Players& list) {
    const auto highest = std::ranges::max_element(list, {}, &PlayerController::aggroLevel);
    return highest == list.end() ? nullptr : *highest;
}

PlayerController* EnemyController::FindNearestUnit(const Players& list) const {
    return Helper::Nearest<PlayerController>(list, object->Position(),
                                             [](const PlayerController* unit) { return unit->IsAttackAble(); });
}

PlayerController* EnemyController::FindNearestAvailableUnit() const {
    return FindNearestAvailableUnit(AttackableOpponentsOf(this));
}

PlayerController* EnemyController::FindNearestAvailableUnit(const Players& list) const {
    return Helper::Nearest<PlayerController>(list, object->Position(), [](const PlayerController* unit) {
        return unit->IsAttackAble() && unit->HaveSpaceToAttack();
    });
}

PlayerController* EnemyController::FindNearestAvailableUnit(const Players& list, float radius) const {
    return Helper::Nearest<PlayerController>(list, object->Position(), [&](const PlayerController* unit) {
        return unit->HaveSpaceToAttack() && TargetInRadius(unit->object->Position(), radius);
    });
}

bool EnemyController::NeedFindNearestAvailableUnit(const PlayerController* unit) const {
    return unit && glm::distance(unit->object->Position(), object->Position()) <= UNIT_SEARCH_DISTANCE;
}

// ---- whether units can attack the enemy

bool EnemyController::IsAttackable() const {
    return life.modIsUnitAttackAble && !IsHidden() && !IsInvisible() && !IsFadeOut() && !IsAmbushing() &&
           !ActorIsActing();
}

void EnemyController::ModIsUnitAttackAble(bool isAttackable) {
    life.modIsUnitAttackAble = isAttackable;
    if (!isAttackable) ClearSurroundPoints();
}

bool EnemyController::IsToweringHideFromTarget(const PlayerController* target) const {
    return IsToweringHideFromMelee() && target && target->attackType == AttackType::Melee;
}
