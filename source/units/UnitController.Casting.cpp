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

/// Returns the first spell that the unit can cast now, or null. Spells against enemies need a target in `info`, unless
/// `isTargetOptional` is true. Some spells choose another target, and store it in `info`.
BaseSpellBook* UnitController::FindReadySpellBook(CastSpellInfo& info, bool isTargetOptional) {
    BaseStaff* staff = PlayerStaff();  // contains the unit's spells, each described by a spell book
    // Often all spells are still cooling down. Then it is not necessary to check their other conditions.
    const auto isCooledDown = [](const BaseSpellBook* book) { return book && !book->isCoolDowning; };
    const bool hasCooledDownBook = staff && std::ranges::any_of(staff->SpellBooks(), isCooledDown);
    if (!hasCooledDownBook) return nullptr;
    info.caster = object;
    info.animator = figure;
    const auto books = staff->GetReadiedSpellBooks(info, isTargetOptional);
    return books.empty() ? nullptr : books.front();
}

/// Runs while the unit waits. Casts a spell whenever one is ready.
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
    BaseSpellBook* book = FindReadySpellBook(info, /*isTargetOptional=*/true);
    if (!book) return;
    const bool affectsEnemies = book->spellRespondLayer == Layer("Enemy");
    if (affectsEnemies) {
        const EnemyController* nearestEnemy =
            GetNearestEnemy(EnemyController::GetEnabledEnemies(object->Position(), book->preBattleCastingRange));
        if (!nearestEnemy) return;
        info.target = nearestEnemy->object;
    }
    Start(CoCastSpell(book, info));
}

/// Casts a spell at an enemy while the unit walks to it, if one is ready and the enemy is near enough.
void UnitController::PreBattleCastSpell(EnemyController* enemy) {
    CastSpellInfo info;
    info.target = enemy->object;
    BaseSpellBook* book = FindReadySpellBook(info, /*isTargetOptional=*/false);
    if (book && EnemyIsInRange(enemy, book->preBattleCastingRange)) Start(CoCastSpell(book, info));
}

/// Casts a spell outside a fight. Meanwhile the unit counts as fighting, so that nothing else changes its state.
Sequence UnitController::CoCastSpell(Ref<BaseSpellBook> book, CastSpellInfo info) {
    Hold battling(this, life.isBattling);  // life.isBattling is true until this sequence ends
    CurrentState(State::None);
    co_await DoCastSpellSimple(book, info);
    LeaveBattleState();
}

// ---- healers

/// Called in each frame while a healer has nothing to do. Sends it to a place in the summoner's fight, where it will
/// heal. If the summoner has walked on, the healer follows her.
void UnitController::State_Idle_Healer() {
    if (isHealing) return;
    if (CanIdleToWalk()) return CurrentState(State::WalkWithSummoner);
    if (!SummonerController::IsEngaged() || !CanMoveWithAilment()) return;
    const vec3 unitPosition = object->Position();
    const float moveRadius = SummonerController::MoveRangeRadius();
    // Take the nearest free place, or keep the present one if that is nearer.
    constexpr int ANY_SIDE = 0;
    BattlePoint* battlePoint = GameController::GetNearestBattlePoint(unitPosition, moveRadius, ANY_SIDE, ANY_SIDE,
                                                                     /*alsoAllowedPoint=*/CurBattlePoint());
    // If that place is beyond the obstacle in the summoner's way, take the nearest free one in front of the obstacle.
    const bool isBeyondObstacle =
        battlePoint && SummonerController::TargetIsAtObstacleDirection(battlePoint->globalPos);
    if (isBeyondObstacle)
        battlePoint = GameController::GetNearestBattlePoint_CheckObstacle(
            unitPosition, /*maxObstacleDistance=*/UNLIMITED_RADIUS, /*maxSummonerDistance=*/moveRadius);
    CurBattlePoint(battlePoint);
    if (CurBattlePoint()) CurrentState(State::MoveToBattlePoint);
}

/// Called in each frame on the way to the healer's place. Starts to heal when it has arrived.
void UnitController::StateSwitch_Healer_MoveToBattlePoint() {
    if (!CanMoveWithAilment()) {  // for example while it is stunned
        // When the fight is over, the healer gives up its place, and follows the summoner as soon as it can move.
        if (!SummonerController::IsEngaged()) CurrentState(State::WalkWithSummoner);
        return;
    }
    if (!HasArrived()) return;
    healing.Stop();
    healing = Start(Heal());
}

/// Called in each frame while a healer carries out a move order. Ends the order when the healer has arrived.
void UnitController::StateSwitch_Healer_MoveToMoveTarget() {
    const bool hasArrived = !CurTarget() || IsAt(CurTarget()->Position());
    if (!CanMoveWithAilment() || !hasArrived) return;
    EnableMoveTargetSprite(false);
    CurrentState(State::WalkWithSummoner);
}

/// Heals again and again, until the summoner walks on or the healer falls.
Sequence UnitController::Heal() {
    Hold healingNow(this, isHealing);  // isHealing is true until this sequence ends
    Face(SummonerController::summoner->object->Position());
    CurrentState(State::Idle);
    while (SummonerController::IsEngaged() && !IsDead()) {
        // In a stalemate nobody may heal, because the fight would never end.
        const bool mustPause = Stalemate::HasBegun() || life.isShowingLevelUp;
        if (mustPause) {
            co_await NextFrame();
            continue;
        }

        CastSpellInfo info;
        info.target = object;
        if (const Ref<BaseSpellBook> book = FindReadySpellBook(info, /*isTargetOptional=*/false))
            co_await DoCastSpellSimple(book, info);

        // Enemies attack the healer from places around it. If no places have been chosen yet, choose them now.
        if (SurroundPoints().empty()) ArrangeSurroundPoints();

        // Heal, and report each healed unit to the healer's abilities.
        for (const PlayerController* healedUnit : HealSkill()->UseSkill(this)) OnAttackOpponent(healedUnit->object);
        if (figure->Play(HealSkill()->healAnim)) co_await Seconds(figure->ClipLength(HealSkill()->healAnim));
        co_await Seconds(characterDetail.CoolDownSpeed());
    }
    if (CurrentState() == State::Idle) CurrentState(State::WalkWithSummoner);
}
