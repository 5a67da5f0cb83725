#include "units/UnitController.h"

#include <algorithm>

#include "battlefield/AnimEventTargetController.h"
#include "battlefield/GameController.h"
#include "battlefield/RangeLineController.h"
#include "enemies/EnemyController.h"
#include "spells/BaseSpellBook.h"
#include "things/SwitchController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UnitController);

namespace {
/// A unit that becomes busy on its way gives up the move order after a second. A unit that was already busy when the
/// order came does not give it up.
constexpr float MOVE_ORDER_TIMEOUT_SECONDS = 1, NO_MOVE_ORDER_TIMEOUT = 9999;
}  // namespace

// ---- life cycle

void UnitController::OnEnabled() {
    PlayerController::OnEnabled();
    GameController::AddCharacter(object);
}

void UnitController::OnStarted() {
    CheckContainAnimations();
    PlayerController::OnStarted();
}

void UnitController::OnDisabled() {
    ClearObstacleBattlePoint();
    PlayerController::OnDisabled();
    GameController::RemoveCharacter(object);
    RemoveThisNPC();
    if (npc.animEventTarget) npc.animEventTarget->Destroy();
    npc = {};
    activeSwitch = nullptr;
    isFigurePaused = false;
}

void UnitController::OnFrame() {
    UpdateStatusDisplay();
    PlayBasicAnimation();
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner || summoner->IsDead()) return CurrentState(State::WalkWithSummoner);

    life.idleTimer = std::max(life.idleTimer - Time::Delta(), 0.0f);
    // After a move order the unit holds its position for some seconds.
    if (!IsMovingAway()) ManualMoveTimer(IsWalkingWithSummoner() ? 0 : ManualMoveTimer() - Time::Delta());
    if (SkipEnabled()) return;  // the unit must not act now

    const StateFunctions& functions = FunctionsOf(CurrentState());
    if (const auto updateState = IsNPC() ? functions.updateNPC : functions.updateFollower) (this->*updateState)();
    if (!IsNPC()) PostFollowerState();
    CheckOnHoldEnemies();  // enemies that the unit ignores for a moment
    CheckSwitch();
    RunCommonChecks();
}

/// Updates how much a follower attracts enemies, and shows its attack range while it is selected.
void UnitController::PostFollowerState() {
    life.readyTimer = std::max(life.readyTimer - Time::Delta(), 0.0f);
    aggroLevel = IsMovingAway() || life.readyTimer > 0 ? 0 : initialValues.aggroLevel;
    if (ChosenUnit() == this) RangeLine()->DrawEllipse(ActiveAttackRadius());
}

/// Counts a unit that steps onto a switch. It counts only once until it has left the switch.
void UnitController::CheckSwitch() {
    const vec3 unitPosition = object->Position();
    if (activeSwitch) {
        if (!activeSwitch->Enabled() || activeSwitch->CurrentState() == SwitchController::State::Triggered ||
            !activeSwitch->CanInteract(unitPosition))
            activeSwitch = nullptr;
        return;
    }
    activeSwitch = SwitchController::CheckInteraction(unitPosition, SwitchSpawn::TapType::UnitCollision);
    if (activeSwitch) activeSwitch->TapCount(activeSwitch->TapCount() - 1);
}

// ---- states

/// Returns the functions of a state: one that runs when the state begins, and one each for followers and NPCs that runs
/// in each frame.
const UnitController::StateFunctions& UnitController::FunctionsOf(State state) {
    using Me = UnitController;
    static const StateFunctions STATE_FUNCTIONS[] = {
        {nullptr, &Me::UpdateFollower_None, &Me::UpdateNPC_None},  // None
        {&Me::BeginWalkWithSummoner, &Me::UpdateFollower_WalkWithSummoner,
         &Me::State_WalkWithSummoner},                                                     // WalkWithSummoner
        {&Me::BeginIdle, &Me::UpdateFollower_Idle, &Me::UpdateNPC_Idle},                   // Idle
        {&Me::BeginMoveToEnemy, &Me::UpdateFollower_MoveToEnemy, &Me::State_MoveToEnemy},  // MoveToEnemy
        {&Me::BeginMoveToMoveTarget, &Me::UpdateFollower_MoveToMoveTarget,
         &Me::State_MoveToMoveTarget},  // MoveToMoveTarget
        {&Me::ClearSurroundPoints, &Me::UpdateFollower_MoveToBattlePoint,
         &Me::UpdateNPC_MoveToBattlePoint},  // MoveToBattlePoint
    };
    static const StateFunctions NO_FUNCTIONS;
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(STATE_FUNCTIONS) ? STATE_FUNCTIONS[index] : NO_FUNCTIONS;
}

void UnitController::CurrentState(State state) {
    if (life.state == state || (state == State::MoveToEnemy && !CanMoveToEnemy())) return;
    idleCasting.Stop();
    life.state = state;
    if (const auto beginState = FunctionsOf(state).onBegin) (this->*beginState)();
}

/// The unit returns to its slot beside the summoner.
void UnitController::BeginWalkWithSummoner() {
    life.unreachableTowers.Clear();
    if (life.summonSlot) CurTarget(life.summonSlot->transform);
    DisableAllStateSprites();
    // While the summoner walks, the player can send the selected unit to another slot.
    const bool summonerIsWalking =
        SummonerController::summoner && SummonerController::summoner->IsWalkingWithSummoner();
    if (ChosenUnit() == this && summonerIsWalking && !IsDead()) SummonerController::CanReposition(/*openWheel=*/true);
    ClearSurroundPoints();
    // A unit that is summoned into a fight keeps the place at which it was summoned.
    if (!SummonerController::IsEngaged() || life.justSummonedTimer <= 0) CurBattlePoint(nullptr);
    if (!SummonerController::IsEngaged()) life.queuedMovePoint = nullptr;  // the order was meant for the last fight
    ClearObstacleBattlePoint();
    attackType = life.initAttackType;
}

void UnitController::BeginIdle() {
    if (ChosenUnit() == this && CanTakeOrders()) {
        HideRepositionHints();
        SummonerController::ShowMoveRange(SummonerController::MOVE_RANGE_ALPHA_FOR_ORDERS);
    }
    StopBattleSequence();
    if (!isHealing && HandlingEnemies().Empty()) ClearSurroundPoints();
    idleCasting = Start(IdleCastSpell());
}

/// Whether the unit has an enemy to walk to, and the unit or that enemy is inside the summoner's move range.
bool UnitController::CanMoveToEnemy() const {
    const auto isInsideMoveRange = [](vec3 position, float margin) {
        const float radius = SummonerController::MoveRangeRadius();
        return radius > margin && SummonerController::InMoveRange(position, (radius - margin) / radius);
    };
    return CanMoveWithAilment() && GetNearestEnemy(HandlingEnemyList()) &&
           (isInsideMoveRange(object->Position(), MOVE_RANGE_MARGIN) ||
            (CurTarget() && isInsideMoveRange(CurTarget()->Position(), 0)));
}

void UnitController::BeginMoveToEnemy() {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
}

void UnitController::BeginMoveToMoveTarget() {
    mtmtTimer = life.isLevelUp || IsCastingSpell() ? NO_MOVE_ORDER_TIMEOUT : MOVE_ORDER_TIMEOUT_SECONDS;
    healing.Stop();
    ClearSurroundPoints();
    ClearObstacleBattlePoint();
}

// ---- followers in each state

/// Called in each frame before a follower may change its state. Returns true if the state must stay, for example
/// because the unit is dead or has just been summoned.
bool UnitController::InitFollowerStateSwitch(bool allowDeadUnit) {
    if (!GameController::GameStarted() || life.isDisablingUnit) return true;
    RecalculateSpeed();
    if (!CanMoveWithAilment()) speed = 0;
    if (!enabledFollowers.Has(this)) IsDead(true);
    if (IsDead() && !allowDeadUnit) {
        if (!life.isTurningToGhost) IsGhost(true);
        return true;
    }
    if (life.justSummonedTimer <= 0) return false;
    life.justSummonedTimer -= Time::Delta();
    return life.justSummonedTimer > 0;
}

void UnitController::UpdateFollower_None() {
    if (InitFollowerStateSwitch()) return;  // the state must not change now
    if (IsBattling()) FollowSummonerAfterFight();
    HideRepositionHints();
}

/// A follower walks in its slot. It draws its weapon when the summoner has stopped to fight.
void UnitController::UpdateFollower_WalkWithSummoner() {
    State_WalkWithSummoner();
    if (InitFollowerStateSwitch()) return;  // the state must not change now
    if (SummonerController::IsEngaged() && !IsBusy())
        Start(SwordPlay(raiseWeaponAnim, State::Idle));
    else
        OnFindEnemyAndAttackEvent();  // some units attack while they walk
}

/// A follower waits for something to do: a move order, an enemy, an obstacle, or the summoner walking on.
void UnitController::UpdateFollower_Idle() {
    if (HealSkill()) return State_Idle_Healer();
    // HasChosenToMoveQueue starts a waiting move order.
    if (life.stunCount <= 0 && SummonerController::IsEngaged() && HasChosenToMoveQueue()) return;
    FollowSummonerAfterFight();
    if (CanIdleToWalk()) return CurrentState(State::WalkWithSummoner);
    if (CurrentState() != State::Idle) return;
    State_Idle();
    if (InitFollowerStateSwitch()) return;  // the state must not change now
    StateSwitch_Unit_Idle();
    HideRepositionHints();
}

void UnitController::UpdateFollower_MoveToEnemy() {
    State_MoveToEnemy();
    if (InitFollowerStateSwitch()) return;  // the state must not change now
    StateSwitch_Unit_MoveToEnemy();
    HideRepositionHints();
}

/// A follower carries out a move order.
void UnitController::UpdateFollower_MoveToMoveTarget() {
    State_MoveToMoveTarget();
    if (InitFollowerStateSwitch(/*allowDeadUnit=*/true)) return;  // the state must not change now
    if (HealSkill())
        StateSwitch_Healer_MoveToMoveTarget();
    else
        StateSwitch_Unit_MoveToMoveTarget();
    HideRepositionHints();
}

/// A follower walks to its place in the fight.
void UnitController::UpdateFollower_MoveToBattlePoint() {
    State_MoveToBattlePoint();
    if (InitFollowerStateSwitch()) return;  // the state must not change now
    if (HealSkill())
        StateSwitch_Healer_MoveToBattlePoint();
    else if (!CurTarget())
        CurrentState(State::Idle);
    else if (attackType == AttackType::Melee && IsObstacle(CurTarget()))
        StateSwitch_Unit_MoveToObstacle();
    else
        StateSwitch_Unit_MoveToBattlePoint();
    HideRepositionHints();
}

/// If the summoner has left the fight, the unit puts its weapon away and follows her.
void UnitController::FollowSummonerAfterFight() {
    if (SummonerController::IsEngaged() || life.isLevelUp || !life.summonSlot || DetectionUnitDetectedTarget()) return;
    CurTarget(life.summonSlot->transform);
    SetMoveToPoint(life.summonSlot->transform->Position());
    if (life.isSwordPlaying || IsCastingSpell()) return;
    StopBattleSequence();
    Start(SwordPlay(lowerWeaponAnim, State::WalkWithSummoner));
}

bool UnitController::CanIdleToWalk() const {
    return !SummonerController::IsEngaged() && !life.isSwordPlaying && !SummonerController::IsSummoning();
}

/// Hides the marked slots. During a fight the selected unit can be sent to any place.
void UnitController::HideRepositionHints() {
    if (ChosenUnit() == this && SummonerController::CanReposition())
        SummonerController::CanReposition(/*openWheel=*/false);
}
