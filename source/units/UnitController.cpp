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

    // If the summoner has fallen, the battle is lost. The unit leaves its fight and does nothing more.
    const SummonerController* summoner = SummonerController::Get();
    const bool isBattleLost = !summoner || summoner->IsDead();
    if (isBattleLost) return CurrentState(State::WalkWithSummoner);  // the state outside of a fight

    life.idleTimer = std::max(life.idleTimer - Time::Delta(), 0.0f);  // counts down after the unit's summon

    // After a move order of the player, the unit holds its new position until ManualMoveTimer has run out. If the unit
    // follows the summoner again, this timer ends at once.
    const bool isCarryingOutOrder = IsMovingAway();
    if (!isCarryingOutOrder) {
        const float secondsToHoldPosition = IsWalkingWithSummoner() ? 0 : ManualMoveTimer() - Time::Delta();
        ManualMoveTimer(secondsToHoldPosition);
    }

    const bool mustStandStill = SkipEnabled();  // for example because the battle is paused
    if (mustStandStill) return;

    // The unit acts. Each state has one function for NPCs and one for followers.
    const StateFunctions& functions = FunctionsOf(CurrentState());
    if (const auto updateState = IsNPC() ? functions.updateNPC : functions.updateFollower) (this->*updateState)();
    if (!IsNPC()) PostFollowerState();

    CheckOnHoldEnemies();  // ends the time for which the unit ignores an enemy
    CheckSwitch();         // some switches on the ground react when a unit steps on them
    RunCommonChecks();     // its health and its direction, for example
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

    // The unit gives up its place in the last fight. But a unit that is summoned during a fight already has a place in
    // this fight, and keeps that place.
    const bool isFight = SummonerController::IsEngaged();
    const bool wasSummonedIntoFight = isFight && life.justSummonedTimer > 0;
    if (!wasSummonedIntoFight) CurBattlePoint(nullptr);
    if (!isFight) life.queuedMovePoint = nullptr;  // forgets a move order that has waited

    ClearObstacleBattlePoint();
    attackType = life.initAttackType;  // some units change it during a fight
}

/// Called when the unit begins to wait during a fight. While the unit waits, it casts spells that are ready.
void UnitController::BeginIdle() {
    const bool waitsForOrders = ChosenUnit() == this && CanTakeOrders();
    if (waitsForOrders) {
        // The player can now send the unit to any place inside a ring around the summoner. The ring replaces the marks
        // that are shown while she walks.
        HideRepositionMarks();
        SummonerController::ShowMoveRange(SummonerController::MOVE_RANGE_ALPHA_FOR_ORDERS);
    }
    StopBattleSequence();
    if (!isHealing && HandlingEnemies().Empty()) ClearSurroundPoints();  // frees the places around the unit
    idleCasting = Start(IdleCastSpell());
}

/// Whether the unit can begin to walk to an enemy. Units stay near the summoner. So the unit or its target must be
/// inside her move range, the area around her into which the player can send units.
bool UnitController::CanMoveToEnemy() const {
    const bool mustStay = !CanMoveWithAilment() || !GetNearestEnemy(HandlingEnemyList());
    if (mustStay) return false;

    // Whether a position is inside the move range, and at least `margin` away from its edge. For example, if the radius
    // is 45 and the margin is 5, the position must be within a radius of 40. For this, InMoveRange expects the factor
    // 40 / 45.
    const auto isInsideMoveRange = [](vec3 position, float margin) {
        const float radius = SummonerController::MoveRangeRadius();
        if (radius <= margin) return false;
        const float radiusFactor = (radius - margin) / radius;
        return SummonerController::InMoveRange(position, radiusFactor);
    };

    // On its way to an enemy, a unit stops when it comes close to the edge. So the margin only counts for the unit.
    if (isInsideMoveRange(object->Position(), /*margin=*/MOVE_RANGE_MARGIN)) return true;
    return CurTarget() && isInsideMoveRange(CurTarget()->Position(), /*margin=*/0);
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

/// Called in each frame, before a follower may change its state. Returns true if the follower must keep its state:
/// before the battle, when the follower leaves the battle or is dead, and for a moment after its summon. With
/// `allowDeadUnit`, a dead follower may change its state, too.
///
/// Also updates the follower's speed, and makes a dead follower a ghost.
bool UnitController::InitFollowerStateSwitch(bool allowDeadUnit) {
    const bool isLeavingBattle = life.isDisablingUnit;
    if (!GameController::GameStarted() || isLeavingBattle) return true;

    RecalculateSpeed();
    if (!CanMoveWithAilment()) speed = 0;

    // The list `enabledFollowers` contains the living followers. A unit that is not in this list has fallen.
    const bool hasFallen = !enabledFollowers.Has(this);
    if (hasFallen) IsDead(true);
    if (IsDead() && !allowDeadUnit) {
        const bool isDeathStillShown = life.isTurningToGhost;
        if (!isDeathStillShown) IsGhost(true);
        return true;
    }

    const bool wasJustSummoned = life.justSummonedTimer > 0;
    if (wasJustSummoned) life.justSummonedTimer -= Time::Delta();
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

/// Called in each frame while a follower waits. Gives the follower something to do. The first of these that is possible
/// counts: carry out a move order of the player, follow the summoner, or attack an enemy or an obstacle.
void UnitController::UpdateFollower_Idle() {
    if (HealSkill()) return State_Idle_Healer();

    // A move order that has waited, because the unit was busy.
    if (life.stunCount <= 0 && SummonerController::IsEngaged()) {
        const bool hasStartedMoveOrder = HasChosenToMoveQueue();
        if (hasStartedMoveOrder) return;
    }

    // If the summoner has left the fight, the unit follows her. Most units put their weapons away first. Meanwhile they
    // are no longer in the state Idle.
    FollowSummonerAfterFight();
    const bool canFollowAtOnce = CanIdleToWalk();
    if (canFollowAtOnce) return CurrentState(State::WalkWithSummoner);
    const bool isPuttingWeaponAway = CurrentState() != State::Idle;
    if (isPuttingWeaponAway) return;

    // The fight goes on.
    State_Idle();  // looks for an enemy
    const bool mustKeepState = InitFollowerStateSwitch();
    if (mustKeepState) return;
    StateSwitch_Unit_Idle();  // sends the unit to an enemy or to an obstacle
    HideRepositionMarks();    // these marks are only shown while the summoner walks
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

/// Called in each frame in which a follower fights or waits. If the summoner has left the fight, the follower puts its
/// weapon away. Then it walks to its slot, which is its place beside her.
void UnitController::FollowSummonerAfterFight() {
    const bool isFightRunning = SummonerController::IsEngaged();
    const bool isGainingLevel = life.isLevelUp;
    if (isFightRunning || isGainingLevel || !life.summonSlot) return;

    // Some units can detect traps and invisible enemies. Such a unit keeps its weapon drawn while it still fights, and
    // while a trap or an invisible enemy is near.
    const bool keepsWeaponDrawn = DetectionUnitDetectedTarget();
    if (keepsWeaponDrawn) return;

    CurTarget(life.summonSlot->transform);                   // the unit will walk there
    SetMoveToPoint(life.summonSlot->transform->Position());  // moves the invisible mark of its destination

    const bool isBusy = life.isSwordPlaying || IsCastingSpell();  // with its weapon or with a spell
    if (isBusy) return;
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
