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

/// Called when the unit leaves the battle. Resets everything, because its object will be reused for another unit.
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

/// Called in each frame. Lets the unit act according to its state, unless it has to stand still.
void UnitController::OnFrame() {
    UpdateStatusDisplay();
    PlayBasicAnimation();
    const SummonerController* summoner = SummonerController::Get();
    const bool isBattleLost = !summoner || summoner->IsDead();
    if (isBattleLost) return CurrentState(State::WalkWithSummoner);  // the unit only stands there

    life.idleTimer = std::max(life.idleTimer - Time::Delta(), 0.0f);
    const bool hasNoMoveOrder = !IsMovingAway();
    if (hasNoMoveOrder) {
        // After its last move order, the unit holds its position for some seconds.
        const float secondsToHoldPosition = IsWalkingWithSummoner() ? 0 : ManualMoveTimer() - Time::Delta();
        ManualMoveTimer(secondsToHoldPosition);
    }
    const bool mustStandStill = SkipEnabled();
    if (mustStandStill) return;

    const StateFunctions& functions = FunctionsOf(CurrentState());
    if (const auto updateState = IsNPC() ? functions.updateNPC : functions.updateFollower) (this->*updateState)();
    if (!IsNPC()) PostFollowerState();
    CheckOnHoldEnemies();  // enemies that the unit ignores for a moment
    CheckSwitch();         // the unit may have stepped on a switch
    RunCommonChecks();
}

/// Called in each frame after a follower has acted. Enemies prefer other targets while the follower carries out a move
/// order, and for a moment after its summon. Shows the follower's attack range while the follower is selected.
void UnitController::PostFollowerState() {
    life.readyTimer = std::max(life.readyTimer - Time::Delta(), 0.0f);
    const bool wasJustSummoned = life.readyTimer > 0;
    aggroLevel = IsMovingAway() || wasJustSummoned ? 0 : initialValues.aggroLevel;
    if (ChosenUnit() == this) RangeLine()->DrawEllipse(ActiveAttackRadius());
}

/// Called in each frame. Some switches fire when units have stepped onto them often enough. A unit that stays on a
/// switch counts only once.
void UnitController::CheckSwitch() {
    const vec3 unitPosition = object->Position();
    if (activeSwitch) {
        const bool isUsable =
            activeSwitch->Enabled() && activeSwitch->CurrentState() != SwitchController::State::Triggered;
        const bool isStandingOnIt = isUsable && activeSwitch->CanInteract(unitPosition);
        if (!isStandingOnIt) activeSwitch = nullptr;
        return;
    }
    activeSwitch = SwitchController::CheckInteraction(unitPosition, SwitchSpawn::TapType::UnitCollision);
    if (activeSwitch) activeSwitch->TapCount(activeSwitch->TapCount() - 1);  // one step less is needed now
}

// ---- states

/// Returns the functions of a state. The first runs when the state begins. After that, the second runs in each frame of
/// a follower, and the third in each frame of an NPC.
const UnitController::StateFunctions& UnitController::FunctionsOf(State state) {
    using Me = UnitController;
    static const StateFunctions STATE_FUNCTIONS[] = {
        // In the order of State.
        {nullptr, &Me::UpdateFollower_None, &Me::UpdateNPC_None},  // None
        {&Me::BeginWalkWithSummoner, &Me::UpdateFollower_WalkWithSummoner,
         &Me::State_WalkWithSummoner},                                                     // WalkWithSummoner
        {&Me::BeginIdle, &Me::UpdateFollower_Idle, &Me::UpdateNPC_Idle},                   // Idle
        {&Me::BeginMoveToEnemy, &Me::UpdateFollower_MoveToEnemy, &Me::State_MoveToEnemy},  // MoveToEnemy
        {&Me::BeginMoveToMoveTarget, &Me::UpdateFollower_MoveToMoveTarget,
         &Me::State_MoveToMoveTarget},  // MoveToMoveTarget
        {&Me::ClearSurroundPoints, &Me::UpdateFollower_MoveToBattlePoint,
         &Me::UpdateNPC_MoveToBattlePoint},  // MoveToBattlePoint: first frees the places for the unit's attackers
    };
    static const StateFunctions NO_FUNCTIONS;
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(STATE_FUNCTIONS) ? STATE_FUNCTIONS[index] : NO_FUNCTIONS;
}

/// Changes the state, and calls the function that begins the new one.
void UnitController::CurrentState(State state) {
    if (life.state == state) return;
    if (state == State::MoveToEnemy && !CanMoveToEnemy()) return;
    idleCasting.Stop();
    life.state = state;
    if (const auto beginState = FunctionsOf(state).onBegin) (this->*beginState)();
}

/// Called when the unit begins to follow the summoner in its slot: after a fight, and when it has just been summoned.
void UnitController::BeginWalkWithSummoner() {
    life.unreachableTowers.Clear();
    if (life.summonSlot) CurTarget(life.summonSlot->transform);
    DisableAllStateSprites();  // hides the mark at the unit's destination, and its attack range

    // While the summoner walks, her wheel marks the slots to which the player can send the selected unit.
    const bool summonerIsWalking =
        SummonerController::summoner && SummonerController::summoner->IsWalkingWithSummoner();
    const bool canChangeSlot = ChosenUnit() == this && summonerIsWalking && !IsDead();
    if (canChangeSlot) SummonerController::CanReposition(/*openWheel=*/true);

    ClearSurroundPoints();  // frees the places for the unit's attackers

    // The unit gives up its place in the last fight. But if it has just been summoned into a fight, it keeps its place.
    const bool isFight = SummonerController::IsEngaged();
    const bool wasSummonedIntoFight = isFight && life.justSummonedTimer > 0;
    if (!wasSummonedIntoFight) CurBattlePoint(nullptr);
    if (!isFight) life.queuedMovePoint = nullptr;  // forgets a move order that has waited
    ClearObstacleBattlePoint();
    attackType = life.initAttackType;  // some units change it during a fight
}

/// Called when the unit has time for something new during a fight, for example an enemy or an order.
void UnitController::BeginIdle() {
    const bool waitsForOrders = ChosenUnit() == this && CanTakeOrders();
    if (waitsForOrders) {
        HideRepositionMarks();  // the marks on the slots are only shown while the summoner walks
        SummonerController::ShowMoveRange(SummonerController::MOVE_RANGE_ALPHA_FOR_ORDERS);
    }
    StopBattleSequence();
    if (!isHealing && HandlingEnemies().Empty()) ClearSurroundPoints();  // frees the places around the unit
    idleCasting = Start(IdleCastSpell());
}

/// Whether the unit can begin to walk to an enemy. The unit or its target must be near enough to the summoner.
bool UnitController::CanMoveToEnemy() const {
    const bool mustStay = !CanMoveWithAilment() || !GetNearestEnemy(HandlingEnemyList());
    if (mustStay) return false;

    const auto isInsideMoveRange = [](vec3 position, float distanceFromEdge) {
        const float radius = SummonerController::MoveRangeRadius();
        if (radius <= distanceFromEdge) return false;
        const float radiusFactor = (radius - distanceFromEdge) / radius;
        return SummonerController::InMoveRange(position, radiusFactor);
    };
    return isInsideMoveRange(object->Position(), /*distanceFromEdge=*/MOVE_RANGE_MARGIN) ||
           (CurTarget() && isInsideMoveRange(CurTarget()->Position(), /*distanceFromEdge=*/0));
}

void UnitController::BeginMoveToEnemy() {
    ClearSurroundPoints();
    CurBattlePoint(nullptr);
}

/// Called when the unit begins to carry out a move order. `mtmtTimer` is the time after which a busy unit gives it up.
void UnitController::BeginMoveToMoveTarget() {
    const bool isBusyAlready = life.isLevelUp || IsCastingSpell();
    mtmtTimer = isBusyAlready ? NO_MOVE_ORDER_TIMEOUT : MOVE_ORDER_TIMEOUT_SECONDS;
    healing.Stop();
    ClearSurroundPoints();
    ClearObstacleBattlePoint();
}

// ---- followers in each state
// A function `State_...` lets the unit act. Then InitFollowerStateSwitch tells whether the unit must keep its state in
// this frame. If not, a function `StateSwitch_...` may change the state.

/// Updates the follower's speed, and turns a dead follower into a ghost. Returns whether the follower must keep its
/// state in this frame.
bool UnitController::InitFollowerStateSwitch(bool allowDeadUnit) {
    const bool isLeavingBattle = life.isDisablingUnit;
    if (!GameController::GameStarted() || isLeavingBattle) return true;

    RecalculateSpeed();
    if (!CanMoveWithAilment()) speed = 0;

    const bool hasFallen = !enabledFollowers.Has(this);
    if (hasFallen) IsDead(true);
    if (IsDead() && !allowDeadUnit) {
        if (!life.isTurningToGhost) IsGhost(true);
        return true;
    }

    // A unit that has just been summoned keeps its state for a moment.
    if (life.justSummonedTimer <= 0) return false;
    life.justSummonedTimer -= Time::Delta();
    return life.justSummonedTimer > 0;
}

/// Called in each frame while a sequence is running that will set the follower's next state, such as an attack.
void UnitController::UpdateFollower_None() {
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    if (IsBattling()) FollowSummonerAfterFight();
    HideRepositionMarks();
}

/// Called in each frame while a follower walks in its slot. It draws its weapon when the summoner has stopped to fight.
void UnitController::UpdateFollower_WalkWithSummoner() {
    State_WalkWithSummoner();
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    const bool mustDrawWeapon = SummonerController::IsEngaged() && !IsBusy();
    if (mustDrawWeapon)
        Start(SwordPlay(raiseWeaponAnim, /*nextState=*/State::Idle));
    else
        OnFindEnemyAndAttackEvent();  // only concerns units that can shoot while they walk
}

/// Called in each frame while a follower waits for something to do: a move order, an enemy, an obstacle, or the
/// summoner walking on.
void UnitController::UpdateFollower_Idle() {
    if (HealSkill()) return State_Idle_Healer();
    if (life.stunCount <= 0 && SummonerController::IsEngaged()) {
        const bool hasStartedMoveOrder = HasChosenToMoveQueue();
        if (hasStartedMoveOrder) return;
    }

    FollowSummonerAfterFight();  // after a fight, usually makes the unit put its weapon away first
    const bool canFollowAtOnce = CanIdleToWalk();
    if (canFollowAtOnce) return CurrentState(State::WalkWithSummoner);
    const bool isPuttingWeaponAway = CurrentState() != State::Idle;
    if (isPuttingWeaponAway) return;

    // The unit stays, and looks for an enemy or an obstacle to attack.
    State_Idle();
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    StateSwitch_Unit_Idle();
    HideRepositionMarks();
}

/// Called in each frame while a follower walks to an enemy.
void UnitController::UpdateFollower_MoveToEnemy() {
    State_MoveToEnemy();
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    StateSwitch_Unit_MoveToEnemy();
    HideRepositionMarks();
}

/// Called in each frame while a follower carries out a move order. Ghosts obey such orders, too.
void UnitController::UpdateFollower_MoveToMoveTarget() {
    State_MoveToMoveTarget();
    const bool mustKeepState = InitFollowerStateSwitch(/*allowDeadUnit=*/true);
    if (mustKeepState) return;
    if (HealSkill())
        StateSwitch_Healer_MoveToMoveTarget();
    else
        StateSwitch_Unit_MoveToMoveTarget();
    HideRepositionMarks();  // the marks on the slots are only shown while the summoner walks
}

/// Called in each frame while a follower walks to its place in the fight.
void UnitController::UpdateFollower_MoveToBattlePoint() {
    State_MoveToBattlePoint();
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    if (HealSkill())
        StateSwitch_Healer_MoveToBattlePoint();
    else if (!CurTarget())  // the target is gone
        CurrentState(State::Idle);
    else if (attackType == AttackType::Melee && IsObstacle(CurTarget()))  // it goes to break the obstacle
        StateSwitch_Unit_MoveToObstacle();
    else
        StateSwitch_Unit_MoveToBattlePoint();
    HideRepositionMarks();  // the marks on the slots are only shown while the summoner walks
}

/// If the summoner has left the fight, the unit puts its weapon away and follows her.
void UnitController::FollowSummonerAfterFight() {
    const bool mustFinishLevelUp = life.isLevelUp;
    if (SummonerController::IsEngaged() || mustFinishLevelUp || !life.summonSlot) return;
    // A unit that can detect traps and invisible enemies keeps its weapon drawn while it fights, and while such an
    // enemy is near.
    const bool keepsWeaponDrawn = DetectionUnitDetectedTarget();
    if (keepsWeaponDrawn) return;
    CurTarget(life.summonSlot->transform);
    SetMoveToPoint(life.summonSlot->transform->Position());  // moves the invisible mark of its destination
    if (life.isSwordPlaying || IsCastingSpell()) return;     // its weapon clip or its spell has to end first
    StopBattleSequence();
    Start(SwordPlay(lowerWeaponAnim, /*nextState=*/State::WalkWithSummoner));
}

/// Whether a waiting unit can follow the summoner, because she has left the fight.
bool UnitController::CanIdleToWalk() const {
    return !SummonerController::IsEngaged() && !life.isSwordPlaying && !SummonerController::IsSummoning();
}

/// Hides the marks on the slots to which the selected unit could move. During a fight the player can send it to any
/// place.
void UnitController::HideRepositionMarks() {
    if (ChosenUnit() == this && SummonerController::CanReposition())
        SummonerController::CanReposition(/*openWheel=*/false);
}
