#include <algorithm>

#include "battlefield/AnimEventTargetController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

// NPCs are units that the stage places. They wait, and fight where they stand or in the summoner's fight. Some take
// part in scripted events.

namespace {
constexpr float NPC_MELEE_ARRIVAL_RADIUS = 2 * Const::ColRadius;
}

// ---- spawning and removal

std::vector<PlayerController*> UnitController::GetNPCs(bool withoutTowers) {
    return (withoutTowers ? nonTowerNPCs : enabledNPCs).List();
}

void UnitController::SpawnNPC() {
    const auto spawns = SceneInfoController::NPCSpawns();
    for (const auto& spawn : spawns)
        if (spawn->spawnMode == NPCSpawn::SpawnMode::Blockage) SpawnNPC(spawn);
}

void UnitController::SpawnNPC(const std::string& triggerName) {
    for (const auto& spawn : SceneInfoController::GetNPCSpawns(triggerName))
        if (spawn->spawnMode == NPCSpawn::SpawnMode::Triggered) SpawnNPC(spawn);
}

/// Spawns the NPC that this record of the stage describes. Then removes the record, so that the NPC is not spawned
/// again.
void UnitController::SpawnNPC(const std::shared_ptr<NPCSpawn>& spawn) {
    UnitController* unit = SummonNPC(spawn->classType, spawn->spawnPos);
    if (!unit) return;
    unit->npc.spawn = std::make_shared<NPCSpawn>(*spawn);  // the NPC keeps a copy of its record
    enabledNPCs.Add(unit);
    if (!spawn->isTower) nonTowerNPCs.Add(unit);  // enemies choose their targets from this list
    unit->LevelUpStatic(spawn->initLevel);        // raises it to this level at once, without cost or animation
    if (spawn->aggro > 0) unit->aggroLevel = spawn->aggro;
    if (spawn->isActor) {  // it takes part in scripted events
        unit->npc.animEventTarget = unit->object->GetOrAdd<AnimEventTargetController>();
        unit->npc.isActivated = spawn->activateOnSpawn;  // whether it can fight before its first event
    }
    auto remainingSpawns = SceneInfoController::NPCSpawns();
    std::erase(remainingSpawns, spawn);
    SceneInfoController::NPCSpawns(remainingSpawns);
}

/// Places an unused unit of this class on the battlefield as an NPC. Returns null if there is none.
UnitController* UnitController::SummonNPC(ClassType type, vec3 position) {
    const std::vector<PlayerController*> unusedUnits = GetDisabledFollowers(type);
    if (unusedUnits.empty()) return nullptr;
    UnitController* unit = unusedUnits.front()->UnitComp();
    unit->unitType = UnitType::NPC;
    unit->SetMoveToPoint(position, /*parent=*/GameController::StageGo());  // its destination is its own place
    unit->object->Position(position);
    unit->Enabled(true);
    return unit;
}

void UnitController::RemoveThisNPC() {
    enabledNPCs.Remove(this);
    nonTowerNPCs.Remove(this);
}

// ---- actors

UnitController* UnitController::GetActor(const std::string& npcSpawnName) {
    for (PlayerController* unit : enabledNPCs.All())
        if (unit->UnitComp()->npc.spawn->name == npcSpawnName) return unit->UnitComp();
    return nullptr;
}

void UnitController::SetNPCIsActivated(bool isActivated) {
    npc.isActivated = isActivated;
    if (!isActivated) CurrentState(State::None);
}

bool UnitController::IsActor() const { return IsNPC() && npc.spawn && npc.spawn->isActor; }
bool UnitController::ActorIsActing() const {
    return IsActor() && npc.animEventTarget && npc.animEventTarget->Enabled();
}
bool UnitController::ActorIsImmortal() const { return IsActor() && npc.spawn->actorIsImmortal; }
bool UnitController::IsTowerNPC() const { return IsNPC() && npc.spawn && npc.spawn->isTower; }

// ---- in each state

/// Called in each frame. Activates the NPC as soon as it may fight. Returns true if the NPC must do nothing in this
/// frame. There are three reasons for this:
///
/// - A scripted event controls the NPC. The event has deactivated the NPC for this.
/// - The NPC waits for such an event, which can activate the NPC at its end.
/// - The battle has not started.
bool UnitController::InitNPCState() {
    const bool isInEvent = !npc.isActivated && ActorIsActing();
    if (isInEvent) {  // the NPC leaves its fight
        CurBattlePoint(nullptr);
        CurrentState(State::None);
        StopBattleSequence();
        ClearSurroundPoints();
        return true;
    }

    const bool waitsForEvent = !npc.isActivated && IsActor() && !npc.spawn->activateOnSpawn;
    if (waitsForEvent) return true;
    npc.isActivated = true;  // from now on, the NPC can fight

    if (GameController::GameStarted()) return false;
    Helper::PlayOnce(figure, STR_IDLE);
    return true;
}

/// Called in each frame while an NPC does nothing or is busy, for example with a fight. An NPC that does nothing draws
/// its weapon as soon as the battle has started.
void UnitController::UpdateNPC_None() {
    const bool mustDoNothing = InitNPCState();
    if (mustDoNothing || IsBusy() || CurrentHealth() <= 0) return;
    UseLocalSurroundPoints();
    Start(SwordPlay(raiseWeaponAnim, State::Idle));
}

/// Called in each frame while an NPC waits for an enemy. Starts to fight an enemy that it can reach from its place.
void UnitController::UpdateNPC_Idle() {
    State_Idle();  // chooses enemies, but does not attack them yet
    const bool mustDoNothing = InitNPCState();
    if (mustDoNothing || CurrentState() != State::Idle) return;
    const bool walksToItsPlace = CheckCurBattlePoint();
    if (walksToItsPlace || !CanBattle()) return;
    EnemyController* enemy =
        attackType == AttackType::Range ? GetEnemyInRange(HandlingEnemyList()) : EnemyAtSurroundPoint();
    if (!enemy) return;
    CurTarget(enemy->object);
    CurrentState(State::None);  // the fight sets the next state when it ends
    StartBattleSequence();
}

/// Returns an enemy that has arrived at one of the places around the NPC, or null. Only such an enemy can be attacked
/// in melee.
EnemyController* UnitController::EnemyAtSurroundPoint() const {
    for (EnemyController* enemy : HandlingEnemies().All())
        for (const BattlePoint* point : SurroundPoints()) {
            const bool isEnemysPlace = point && point->occupier == enemy->object;
            if (isEnemysPlace &&
                AddMaths::GroundDistance(enemy->object->Position(), point->globalPos) <= NPC_MELEE_ARRIVAL_RADIUS)
                return enemy;
        }
    return nullptr;
}

/// Called in each frame while an NPC walks to its place in the summoner's fight. On arrival it waits for an enemy.
void UnitController::UpdateNPC_MoveToBattlePoint() {
    State_MoveToBattlePoint();
    const bool mustDoNothing = InitNPCState();
    if (mustDoNothing || !HasArrived()) return;
    if (CurTarget()) Face(CurTarget()->Position());
    CurrentState(State::Idle);
}

// ---- places

/// Decides where an NPC fights. If the summoner fights near the NPC, it gets a place in her fight. Otherwise it fights
/// where it stands. Returns true if the NPC has to walk to its place first.
///
/// Also chooses the SurroundPoints of the NPC. These are the places around it from which enemies can attack it.
bool UnitController::CheckCurBattlePoint() {
    const bool fightsWhereItStands =
        !SummonerController::IsEngaged() || !SummonerController::InMoveRange(object->Position()) || IsTowerNPC();
    if (fightsWhereItStands) {
        CurBattlePoint(nullptr);
        UseLocalSurroundPoints();  // the SurroundPoints are now `localSurroundPoints`
        return false;
    }

    // The NPC joins the summoner's fight, and keeps the place that it has there.
    if (!CurBattlePoint()) SetCurrentBattlePoint();  // takes the nearest free place
    const bool isEveryPlaceTaken = !CurBattlePoint();
    if (isEveryPlaceTaken) return false;

    // The SurroundPoints must lie around this place. But they may still be the old ones, `localSurroundPoints`.
    const bool hasNoPoints = SurroundPoints().empty();
    const bool hasOldPoints = !hasNoPoints && HasSurroundPoint(localSurroundPoints.front().get());
    if (hasNoPoints || hasOldPoints) ArrangeSurroundPoints();

    const bool hasArrived = IsAt(CurBattlePoint()->globalPos);
    if (hasArrived) return false;
    CurrentState(State::MoveToBattlePoint);
    return true;
}

/// Gives an NPC that fights outside the summoner's fight places of its own, from which enemies can attack it.
void UnitController::UseLocalSurroundPoints() {
    if (localSurroundPoints.empty()) localSurroundPoints = GameController::GetLocalSurroundBattlePoints();
    const bool usesThemAlready = HasSurroundPoint(localSurroundPoints.front().get());
    if (usesThemAlready) return;
    Points points;
    for (const auto& point : localSurroundPoints) {
        point->globalPos = object->Position() + point->localPos;
        points.push_back(point.get());
    }
    SurroundPoints(points);
}
