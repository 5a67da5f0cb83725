#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/Stalemate.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "units/ActiveSkill_Heal.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// Spells that units cast outside a fight, and the behaviour of healers.

/// Returns the first spell book that can be cast now, or null. Fills `info` for the cast.
BaseSpellBook* UnitController::FindReadySpellBook(CastSpellInfo& info, bool allowWithoutTarget) {
    BaseStaff* staff = PlayerStaff();
    const auto isCooledDown = [](const BaseSpellBook* book) { return book && !book->isCoolDowning; };
    if (!staff || std::ranges::none_of(staff->SpellBooks(), isCooledDown)) return nullptr;
    info.caster = object;
    info.animator = figure;
    const auto books = staff->GetReadiedSpellBooks(info, allowWithoutTarget);
    return books.empty() ? nullptr : books.front();
}

Sequence UnitController::IdleCastSpell() {
    while (true) {
        co_await NextFrame();
        TryCastWhileIdle();
    }
}

/// Casts a spell while the unit waits, if one is ready. A spell against enemies needs an enemy in casting range.
void UnitController::TryCastWhileIdle() {
    if (IsCastingSpell() || isHealing) return;
    CastSpellInfo info;
    BaseSpellBook* book = FindReadySpellBook(info, /*allowWithoutTarget=*/true);
    if (!book) return;
    if (book->spellRespondLayer == Layer("Enemy")) {
        const EnemyController* nearestEnemy =
            GetNearestEnemy(EnemyController::GetEnabledEnemies(object->Position(), book->preBattleCastingRange));
        if (!nearestEnemy) return;
        info.target = nearestEnemy->object;
    }
    Start(CoCastSpell(book, info));
}

void UnitController::PreBattleCastSpell(EnemyController* enemy) {
    CastSpellInfo info;
    info.target = enemy->object;
    BaseSpellBook* book = FindReadySpellBook(info, /*allowWithoutTarget=*/false);
    if (book && EnemyIsInRange(enemy, book->preBattleCastingRange)) Start(CoCastSpell(book, info));
}

Sequence UnitController::CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info) {
    Hold battling(this, life.isBattling);
    CurrentState(State::None);
    co_await DoCastSpellSimple(book, info);
    LeaveBattleState();
}

// ---- healers

/// Lets a healer take a place in the summoner's fight, or follow her when she walks on.
void UnitController::State_Idle_Healer() {
    if (isHealing) return;
    if (CanIdleToWalk()) return CurrentState(State::WalkWithSummoner);
    if (!SummonerController::IsEngaged() || !CanMoveWithAilment()) return;
    const vec3 unitPosition = object->Position();
    const float moveRadius = SummonerController::MoveRangeRadius();
    BattlePoint* battlePoint = GameController::GetNearestBattlePoint(unitPosition, moveRadius, 0, 0, CurBattlePoint());
    if (battlePoint && SummonerController::TargetIsAtObstacleDirection(battlePoint->globalPos))
        battlePoint = GameController::GetNearestBattlePoint_CheckObstacle(unitPosition, UNLIMITED_RADIUS, moveRadius);
    CurBattlePoint(battlePoint);
    if (CurBattlePoint()) CurrentState(State::MoveToBattlePoint);
}

/// Called in each frame on the way to the healer's place. Starts to heal when it has arrived.
void UnitController::StateSwitch_Healer_MoveToBattlePoint() {
    if (!CanMoveWithAilment()) {
        if (!SummonerController::IsEngaged()) CurrentState(State::WalkWithSummoner);
        return;
    }
    if (!HasArrived()) return;
    healing.Stop();
    healing = Start(Heal());
}

void UnitController::StateSwitch_Healer_MoveToMoveTarget() {
    if (!CanMoveWithAilment() || (CurTarget() && !IsAt(CurTarget()->Position()))) return;
    EnableMoveTargetSprite(false);
    CurrentState(State::WalkWithSummoner);
}

/// Heals again and again until the summoner walks on or the healer falls.
Sequence UnitController::Heal() {
    Hold healingNow(this, isHealing);
    Face(SummonerController::summoner->object->Position());
    CurrentState(State::Idle);
    while (SummonerController::IsEngaged() && !IsDead()) {
        if (Stalemate::HasBegun() || life.isShowingLevelUp) {  // no healing during a stalemate
            co_await NextFrame();
            continue;
        }
        CastSpellInfo info;
        info.target = object;
        if (const Ref<BaseSpellBook> book = FindReadySpellBook(info, /*allowWithoutTarget=*/false))
            co_await DoCastSpellSimple(book, info);
        if (SurroundPoints().empty()) ArrangeSurroundPoints();

        for (const PlayerController* healedUnit : HealSkill()->UseSkill(this)) OnAttackOpponent(healedUnit->object);
        if (figure->Play(HealSkill()->healAnim)) co_await Seconds(figure->ClipLength(HealSkill()->healAnim));
        co_await Seconds(characterDetail.CoolDownSpeed());
    }
    if (CurrentState() == State::Idle) CurrentState(State::WalkWithSummoner);
}
