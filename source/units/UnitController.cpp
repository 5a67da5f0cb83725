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
constexpr float GIVES_UP_SECONDS = 1, NEVER_GIVES_UP = 9999;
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
    isHeldStill = false;
}

void UnitController::OnFrame() {
    ShowItself();
    PlayBasicAnimation();
    const SummonerController* summoner = SummonerController::Get();
    if (!summoner || summoner->IsDead()) return CurrentState(State::WalkWithSummoner);

    life.idleTimer = std::max(life.idleTimer - Time::Delta(), 0.0f);
    if (!IsMovingAway()) ManualMoveTimer(IsWalkingWithSummoner() ? 0 : ManualMoveTimer() - Time::Delta());
    if (SkipEnabled()) return;

    const StateSteps& steps = StepsOf(CurrentState());
    if (const auto step = IsNPC() ? steps.asNPC : steps.asFollower) (this->*step)();
    if (!IsNPC()) PostFollowerState();
    CheckOnHoldEnemies();
    CheckSwitch();
    LookAfterItself();
}

void UnitController::PostFollowerState() {
    life.readyTimer = std::max(life.readyTimer - Time::Delta(), 0.0f);
    aggroLevel = IsMovingAway() || life.readyTimer > 0 ? 0 : born.aggroLevel;
    if (ChosenUnit() == this) RangeLine()->DrawEllipse(ActiveAttackRadius());
}

/// Counts a unit that steps onto a switch. It counts only once until it has left the switch.
void UnitController::CheckSwitch() {
    const vec3 here = object->Position();
    if (activeSwitch) {
        if (!activeSwitch->Enabled() || activeSwitch->CurrentState() == SwitchController::State::Triggered ||
            !activeSwitch->CanInteract(here))
            activeSwitch = nullptr;
        return;
    }
    activeSwitch = SwitchController::CheckInteraction(here, SwitchSpawn::TapType::UnitCollision);
    if (activeSwitch) activeSwitch->TapCount(activeSwitch->TapCount() - 1);
}

// ---- states

const UnitController::StateSteps& UnitController::StepsOf(State state) {
    using Me = UnitController;
    static const StateSteps STEPS[] = {
        {nullptr, &Me::FollowNone, &Me::StandNone},                                              // None
        {&Me::BeginWalkWithSummoner, &Me::FollowWalkWithSummoner, &Me::State_WalkWithSummoner},  // WalkWithSummoner
        {&Me::BeginIdle, &Me::FollowIdle, &Me::StandIdle},                                       // Idle
        {&Me::BeginMoveToEnemy, &Me::FollowMoveToEnemy, &Me::State_MoveToEnemy},                 // MoveToEnemy
        {&Me::BeginMoveToMoveTarget, &Me::FollowMoveToMoveTarget, &Me::State_MoveToMoveTarget},  // MoveToMoveTarget
        {&Me::ClearSurroundPoints, &Me::FollowMoveToBattlePoint, &Me::StandMoveToBattlePoint},   // MoveToBattlePoint
    };
    static const StateSteps NOTHING;
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(STEPS) ? STEPS[index] : NOTHING;
}

void UnitController::CurrentState(State state) {
    if (life.state == state || (state == State::MoveToEnemy && !CanMoveToEnemy())) return;
    idleCast.Stop();
    life.state = state;
    if (const auto begin = StepsOf(state).begin) (this->*begin)();
}

void UnitController::BeginWalkWithSummoner() {
    life.unreachableTowers.Clear();
    if (life.summonSlot) CurTarget(life.summonSlot->transform);
    DisableAllStateSprites();
    const bool summonerWalks = SummonerController::summoner && SummonerController::summoner->IsWalkingWithSummoner();
    if (ChosenUnit() == this && summonerWalks && !IsDead()) SummonerController::CanReposition(true);
    ClearSurroundPoints();
    // A unit that is summoned into a fight keeps the place at which it was summoned.
    if (!SummonerController::IsEngaged() || life.justSummonedTimer <= 0) CurBattlePoint(nullptr);
    if (!SummonerController::IsEngaged()) life.queuedMove = nullptr;  // the order was meant for the last fight
    ClearObstacleBattlePoint();
    attackType = life.initAttackType;
}

void UnitController::BeginIdle() {
    if (ChosenUnit() == this && TakesOrders()) {
        HideReposPoints();
        SummonerController::ShowMoveRange(SummonerController::RANGE_ALPHA_FOR_ORDERS);
    }
    StopBattleSequence();
    if (!isHealing && HandlingEnemies().Empty()) ClearSurroundPoints();
    idleCast = Start(IdleCastSpell());
}

bool UnitController::CanMoveToEnemy() const {
    const auto isInside = [](vec3 place, float less) {
        const float radius = SummonerController::MoveRangeRadius();
        return radius > less && SummonerController::InMoveRange(place, (radius - less) / radius);
    };
    return CanMoveWithAilment() && GetNearestEnemy(HandledEnemies()) &&
           (isInside(object->Position(), moveRangeBound_inner) ||
            (CurTarget() && isInside(CurTarget()->Position(), 0)));
}

void UnitController::BeginMoveToEnemy() {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
}

void UnitController::BeginMoveToMoveTarget() {
    mtmtTimer = life.isLevelUp || IsCastingSpell() ? NEVER_GIVES_UP : GIVES_UP_SECONDS;
    healing.Stop();
    ClearSurroundPoints();
    ClearObstacleBattlePoint();
}

// ---- followers in each state

/// Returns true if the state must not change in this frame.
bool UnitController::InitFollowerStateSwitch(bool pardonDeadUnit) {
    if (!GameController::GameStarted() || life.isDisablingUnit) return true;
    ResetSpeed();
    if (!CanMoveWithAilment()) speed = 0;
    if (!enabledFollowers.Has(this)) IsDead(true);
    if (IsDead() && !pardonDeadUnit) {
        if (!life.isTurningToGhost) IsGhost(true);
        return true;
    }
    if (life.justSummonedTimer <= 0) return false;
    life.justSummonedTimer -= Time::Delta();
    return life.justSummonedTimer > 0;
}

void UnitController::FollowNone() {
    if (InitFollowerStateSwitch()) return;
    if (IsBattling()) CheckEngaged();
    HideReposPoints();
}

void UnitController::FollowWalkWithSummoner() {
    State_WalkWithSummoner();
    if (InitFollowerStateSwitch()) return;
    if (SummonerController::IsEngaged() && !IsBusy())
        Start(SwordPlay(raiseWeaponAnim, State::Idle));
    else
        OnFindEnemyAndAttackEvent();
}

void UnitController::FollowIdle() {
    if (HealSkill()) return State_Idle_Healer();
    if (life.stunCount <= 0 && SummonerController::IsEngaged() && HasChosenToMoveQueue()) return;
    CheckEngaged();
    if (CanIdleToWalk()) return CurrentState(State::WalkWithSummoner);
    if (CurrentState() != State::Idle) return;
    State_Idle();
    if (InitFollowerStateSwitch()) return;
    StateSwitch_Unit_Idle();
    HideReposPoints();
}

void UnitController::FollowMoveToEnemy() {
    State_MoveToEnemy();
    if (InitFollowerStateSwitch()) return;
    StateSwitch_Unit_MoveToEnemy();
    HideReposPoints();
}

void UnitController::FollowMoveToMoveTarget() {
    State_MoveToMoveTarget();
    if (InitFollowerStateSwitch(true)) return;
    if (HealSkill())
        StateSwitch_Healer_MoveToMoveTarget();
    else
        StateSwitch_Unit_MoveToMoveTarget();
    HideReposPoints();
}

void UnitController::FollowMoveToBattlePoint() {
    State_MoveToBattlePoint();
    if (InitFollowerStateSwitch()) return;
    if (HealSkill())
        StateSwitch_Healer_MoveToBattlePoint();
    else if (!CurTarget())
        CurrentState(State::Idle);
    else if (attackType == AttackType::Melee && IsObstacle(CurTarget()))
        StateSwitch_Unit_MoveToObstacle();
    else
        StateSwitch_Unit_MoveToBattlePoint();
    HideReposPoints();
}

/// If the summoner has left the fight, the unit puts its weapon away and follows her.
void UnitController::CheckEngaged() {
    if (SummonerController::IsEngaged() || life.isLevelUp || !life.summonSlot || DetectionUnitDetectedTarget()) return;
    CurTarget(life.summonSlot->transform);
    PlaceMoveToPoint(life.summonSlot->transform->Position());
    if (life.isSwordPlaying || IsCastingSpell()) return;
    StopBattleSequence();
    Start(SwordPlay(keepWeaponAnim, State::WalkWithSummoner));
}

bool UnitController::CanIdleToWalk() const {
    return !SummonerController::IsEngaged() && !life.isSwordPlaying && !SummonerController::IsSummoning();
}

/// Hides the marked slots. During a fight the selected unit can be sent to any place.
void UnitController::HideReposPoints() {
    if (ChosenUnit() == this && SummonerController::CanReposition()) SummonerController::CanReposition(false);
}
