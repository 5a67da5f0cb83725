#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/Standstill.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "units/ActiveSkill_Heal.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// Spells that units cast outside a fight, and the behaviour of healers.

/// Returns the first spell book that can be cast now, or null.
BaseSpellBook* UnitController::ReadiedSpellBook(CastSpellInfo& info, bool byPassTargetCheck) {
    BaseStaff* staff = PlayerStaff();
    const auto isCooled = [](const BaseSpellBook* book) { return book && !book->isCoolDowning; };
    if (!staff || std::ranges::none_of(staff->SpellBooks(), isCooled)) return nullptr;
    info.caster = object;
    info.animator = figure;
    const auto books = staff->GetReadiedSpellBooks(info, byPassTargetCheck);
    return books.empty() ? nullptr : books.front();
}

Sequence UnitController::IdleCastSpell() {
    while (true) {
        co_await NextFrame();
        CastFromIdle();
    }
}

void UnitController::CastFromIdle() {
    if (IsCastingSpell() || isHealing) return;
    CastSpellInfo info;
    BaseSpellBook* book = ReadiedSpellBook(info, true);
    if (!book) return;
    if (book->spellRespondLayer == Layer("Enemy")) {
        const EnemyController* nearest =
            GetNearestEnemy(EnemyController::GetEnabledEnemies(object->Position(), book->preBattleCastingRange));
        if (!nearest) return;
        info.target = nearest->object;
    }
    Start(CoCastSpell(book, info));
}

void UnitController::PreBattleCastSpell(EnemyController* enemy) {
    CastSpellInfo info;
    info.target = enemy->object;
    BaseSpellBook* book = ReadiedSpellBook(info, false);
    if (book && EnemyIsInRange(enemy, book->preBattleCastingRange)) Start(CoCastSpell(book, info));
}

Sequence UnitController::CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info) {
    Hold battling(this, life.isBattling);
    CurrentState(State::None);
    co_await DoCastSpellSimple(book, info);
    LeaveBattleState();
}

// ---- healers

void UnitController::State_Idle_Healer() {
    if (isHealing) return;
    if (CanIdleToWalk()) return CurrentState(State::WalkWithSummoner);
    if (!SummonerController::IsEngaged() || !CanMoveWithAilment()) return;
    const vec3 here = object->Position();
    const float reach = SummonerController::MoveRangeRadius();
    BattlePoint* place = GameController::GetNearestBattlePoint(here, reach, 0, 0, CurBattlePoint());
    if (place && SummonerController::TargetIsAtObstacleDirection(place->globalPos))
        place = GameController::GetNearestBattlePoint_CheckObstacle(here, ANYWHERE, reach);
    CurBattlePoint(place);
    if (CurBattlePoint()) CurrentState(State::MoveToBattlePoint);
}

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

Sequence UnitController::Heal() {
    Hold healingNow(this, isHealing);
    Face(SummonerController::summoner->object->Position());
    CurrentState(State::Idle);
    while (SummonerController::IsEngaged() && !IsDead()) {
        if (Stalemate::HasBegun() || life.isShowingLevelUp) {
            co_await NextFrame();
            continue;
        }
        CastSpellInfo info;
        info.target = object;
        if (const Ref<BaseSpellBook> book = ReadiedSpellBook(info, false)) co_await DoCastSpellSimple(book, info);
        if (SurroundPoints().empty()) ArrangeSurroundPoints();

        for (const PlayerController* healed : HealSkill()->UseSkill(this)) OnAttackOpponent(healed->object);
        if (figure->Play(HealSkill()->healAnim)) co_await Seconds(figure->ClipLength(HealSkill()->healAnim));
        co_await Seconds(characterDetail.CoolDownSpeed());
    }
    if (CurrentState() == State::Idle) CurrentState(State::WalkWithSummoner);
}
