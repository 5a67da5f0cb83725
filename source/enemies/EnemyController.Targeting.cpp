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
constexpr float UNIT_SEARCH_DISTANCE = 64;                      // to the summoner; further away, idle enemies wait
constexpr float PAUSE_WITHOUT_TARGET_SECONDS[] = {0.3f, 0.8f};  // the shortest and the longest pause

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

/// Whether the enemy has or can get a battle point next to the unit. In a crowd all points may be taken. Also true for
/// a walking unit, which has no such points.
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
    Hold finding(this, life.isFindingTarget);  // calls by comrades do nothing until this function ends

    PlayerController* summoner = SummonerController::summoner;
    PlayerController* unit = IsTowering() ? FindTargetAlgorithm_Tower() : FindTargetAlgorithm();
    if (!unit && !IsTowering()) unit = FindNPCTarget();
    const bool nowAttacksUnit = unit && unit != summoner && ChangeTarget(unit);
    if (!nowAttacksUnit && summoner && life.curTarget != summoner->object) ChangeTarget(summoner);

    // In these groups, the first member that finds a target lets all others attack.
    const bool wakesComrades = life.curTarget && (IsBlockage() || IsTowering());
    if (wakesComrades)
        for (EnemyController* comrade : Comrades())
            if (comrade->life.state == State::Idle) comrade->FindTarget();

    const bool hasSetOut = life.state == State::MoveToTarget;
    if (!hasSetOut) CastReadiedSkillThenMoveToTarget();
    ShowTapHints();  // if the enemy is still in its disguise
}

/// Lets the enemy look for a target. If the enemy is a captain, his comrades follow one after another within a second.
void EnemyController::FindTargetDelay() {
    FindTarget();
    if (!IsCaptain()) return;
    const Enemies comrades = Comrades();
    float memberNumber = 0;
    for (EnemyController* comrade : comrades) {
        const float delay = ++memberNumber / static_cast<float>(comrades.size() + 1);  // less than a second
        comrade->Start(comrade->DelayFindTarget(delay));
    }
}

/// Lets the enemy wait, and then look for a target.
Sequence EnemyController::DelayFindTarget(float delay) {
    CurrentState(State::Wait);
    co_await Seconds(delay);
    FindTarget();
}

/// Casts a spell if one is ready. Otherwise, sends the enemy to its target at once.
///
/// During the cast, the enemy has the state None. When the cast is over, `OnFrame` finds an enemy that has no state and
/// is not busy, and sends it to its target.
void EnemyController::CastReadiedSkillThenMoveToTarget() {
    SpellBooks readySpellBooks;
    CastSpellInfo info;
    const bool canCast =
        life.curTarget && !IsCastingSpell() && ReadyToUseNewSkill(life.curTarget, readySpellBooks, info);
    CurrentState(canCast ? State::None : State::MoveToTarget);
    if (canCast) components.spellStaff->Start(DoNewSkill(readySpellBooks, info));
}

/// Whether the enemy may leave what it is doing and attack this target.
bool EnemyController::CanChangeTarget(PlayerController* target) {
    if (!target || life.curTarget == target->object || target->IsMovingAway()) return false;
    if (IsDead() || life.isDefeated) return false;
    const bool neverHasTarget = combatType == CombatType::Trap || combatType == CombatType::Static;
    if (neverHasTarget) return false;
    const bool isOccupied = ActorIsActing() || life.isActivatingEnemy || IsWandering() || life.state == State::Stun;
    if (isOccupied) return false;

    if (!target->IsSummoner()) {
        if (blowsItselfUp) return false;  // such an enemy only attacks the summoner
        const bool fightsEnoughOthers = target->DontHaveSpaceAndNotHandlingEnemy(this);
        if (fightsEnoughOthers) return false;
    }
    // All enemies except these must be activated before they can have a target.
    const bool choosesTargetBeforeActivation = ComesDisguised() || HasSpawnMode(EnemySpawnMode::Chaser) || IsTowering();
    return life.isActivated || choosesTargetBeforeActivation;
}

/// Makes the enemy attack this target. Returns false if the enemy cannot change its target now.
bool EnemyController::ChangeTarget(PlayerController* target) {
    if (!CanChangeTarget(target)) return false;
    StopBattle();
    Helper::SetActive(hitEffect, false);  // the effect of the last hit
    LeaveTarget();
    // Free the enemy's place beside the old target. A place at an obstacle belongs to no target, so the enemy keeps it.
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    const bool isPointAtObstacle =
        obstacle && obstacle->HasSuchBattlePoint(life.targetSurroundPos, /*forPlayerUnit=*/false);
    if (!isPointAtObstacle) TargetSurroundPos(nullptr);

    CurTarget(target->object);
    const bool canTargetFightBack = !IsToweringHideFromTarget(target);  // melee units cannot reach some enemies
    if (canTargetFightBack) target->AddToHandlingEnemies(this);
    CurrentState(State::MoveToTarget);
    CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);  // fires triggers that wait for the group's first fight
    return true;
}

/// Forgets the target. The target no longer counts this enemy among those that it fights.
void EnemyController::LeaveTarget() {
    PlayerController* target = Target();
    if (target) target->RemoveFromHandlingEnemies(this);
    CurTarget(nullptr);
}

/// Gives up the target, and lets the enemy look for another one. If the enemy already stands next to the target, it
/// pauses for a moment first.
void EnemyController::ResetTarget() {
    if (life.isDefeated) return;
    const bool isNextToTarget = life.targetSurroundPos && IsAt(life.targetSurroundPos);
    if (isNextToTarget) {
        if (life.isLosingTarget) return;  // the pause has already begun
        const auto [shortestPause, longestPause] = PAUSE_WITHOUT_TARGET_SECONDS;
        Start(PauseWithoutTarget(Chance::Between(shortestPause, longestPause)));
        return;
    }
    CurTarget(nullptr);
    CurBattlePoint(nullptr);     // releases the battle point on which the enemy stands
    TargetSurroundPos(nullptr);  // releases the one next to the target
    IsBattling(false);
    if (life.state != State::Stun) CurrentState(State::MoveToTarget);  // looks for the next target
}

/// Gives up the target. After the pause the enemy looks for another one, unless it has begun something else meanwhile.
Sequence EnemyController::PauseWithoutTarget(float duration) {
    Hold losing(this, life.isLosingTarget);  // isLosingTarget is true until this sequence ends
    CurTarget(nullptr);
    TargetSurroundPos(nullptr);  // releases the battle point next to the target
    IsBattling(false);
    CurrentState(State::None);
    co_await Seconds(duration);
    const bool isStillPausing = life.state == State::None && !life.battle.IsRunning();
    if (isStillPausing) CurrentState(State::MoveToTarget);
}

// ---- choosing a target

/// Chooses a target among the characters on the player's side, or returns null if there is none.
PlayerController* EnemyController::FindTargetAlgorithm() {
    // Some enemies go straight to the summoner, unless an obstacle is in between.
    const vec3 here = object->Position();
    SummonerController* summoner = SummonerController::summoner;
    const bool isFarFromSummoner = !SummonerController::InVisionRange(here);
    const bool walksInDisguise = IsHidden() && HasSpawnMode(EnemySpawnMode::Disguised_Move);
    const bool prefersSummoner = isFarFromSummoner || blowsItselfUp || walksInDisguise;
    if (summoner && prefersSummoner) {
        const bool isObstacleBetween = summoner->AtObstacleDirection(here);
        if (!isObstacleBetween) return summoner;
    }

    // Hidden enemies and towers take the nearest unit.
    if (IsHidden() || IsTowering())
        if (PlayerController* unit = FindNearestAvailableUnit()) return unit;

    // Melee enemies prefer units with a high `aggroLevel`, a value that draws enemies to a unit.
    if (attackType == AttackType::Melee) {
        const Players reachableUnits = Filter(PlayersWithAggro(/*availableOnly=*/true), [this](PlayerController* unit) {
            return HasBattlePointNextTo(this, unit);
        });
        return FindNearestUnit(FindHighestAggroUnits(reachableUnits));
    }
    // Ranged enemies first defend themselves against units in melee range. Then they prefer units in attack range.
    if (PlayerController* unit = FindNearestUnit(WithinRangePlayers(meleeRadius, /*availableOnly=*/true))) return unit;
    if (PlayerController* unit = FindNearestUnit(WithinRangePlayers(ActiveAttackRadius(), /*availableOnly=*/true)))
        return unit;
    return FindNearestAvailableUnit();
}

PlayerController* EnemyController::FindTargetAlgorithm_Tower() {
    PlayerController* unit = FindNearestUnit(PlayerController::EnabledPlayers());
    return unit && TargetInRadius(unit->object->Position(), ActiveAttackRadius()) ? unit : nullptr;
}

/// Returns the nearest NPC if the enemy sees it and the summoner is far away, otherwise null.
PlayerController* EnemyController::FindNPCTarget() {
    if (SummonerController::InVisionRange(object->Position())) return nullptr;
    const auto npcs = UnitController::GetNPCs(/*withoutTowers=*/true);
    PlayerController* npc = FindNearestUnit({npcs.begin(), npcs.end()});
    return npc && TargetInRadius(npc->object->Position(), visionRadius) ? npc : nullptr;
}

/// Lets a ranged enemy, whose target is far away, turn against a unit that has come into melee range.
void EnemyController::AttackUnitInMeleeRange() {
    const bool isTargetFar = life.curTarget && !TargetInRadius(life.curTarget->Position(), ActiveMeleeRadius());
    if (!isTargetFar) return;
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (life.curTarget == unit->object || !TargetInRadius(unit->object->Position(), ActiveMeleeRadius())) continue;
        LeaveTarget();
        CurTarget(unit->object);
        return IsBattling(false);  // ends the present fight; the next one begins with the new target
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
