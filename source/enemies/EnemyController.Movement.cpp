#include "enemies/EnemyController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// How an enemy moves, and which way it faces.

namespace {
constexpr float MAX_START_DELAY_SECONDS = 1;
constexpr float MIN_SIDEWAYS_PART_TO_TURN = 0.2f;  // share of the direction, from 0 to 1
}  // namespace

// ---- walking

/// Moves one step towards a position.
void EnemyController::Move(vec3 targetPos) {
    if (IsCastingSpell()) return;
    const vec3 here = object->Position();
    const float maxDistance = speed * life.speedMultiplier * life.buffSpeedMultiplier * Time::Delta();
    // Do not move beyond the point. Otherwise a fast enemy would jump back and forth around it.
    const float distance = AddMaths::GroundDistance(here, targetPos);
    object->Position(here + Helper::DirectionXZ(here, targetPos) * std::min(maxDistance, distance));
    UpdateSortingOrder();
}

void EnemyController::MoveTarget(vec3 point) {
    if (point == life.moveTarget) return;
    life.moveTarget = point;
    life.isChangingMoveToTarget = false;
}

void EnemyController::AssignPosition(vec3 position, vec3 offset) {
    object->Position(position);
    MoveTarget(position);
    OffsetPos(offset);
}

void EnemyController::ChangeMoveToTarget(vec3 position, bool withRandomDelay) {
    if (!withRandomDelay)
        MoveTarget(position);
    else if (!life.isChangingMoveToTarget)
        Start(ChangeMoveTargetLater(position));
}

/// Sets the point to which the enemy walks after a random delay, so that the members of a group do not start in step.
Sequence EnemyController::ChangeMoveTargetLater(vec3 position) {
    Hold changing(this, life.isChangingMoveToTarget);
    co_await Seconds(Chance::Between(0, MAX_START_DELAY_SECONDS));
    if (life.isChangingMoveToTarget) MoveTarget(position);  // unless another point has been set since
}

/// Walks one step towards the point that was set with `MoveTarget`.
void EnemyController::MoveToMoveTarget() {
    if (life.isChangingMoveToTarget) return;
    CanMove(!InRangeWithMoveToTarget());
    if (!CanMove() || GameController::SkipCharAction()) return;  // it has arrived, or all characters must hold still
    Move(life.moveTarget);
    SetFacingScale(life.moveTarget);
}

bool EnemyController::InRangeWithMoveToTarget() const {
    const vec3 toMoveTarget = life.moveTarget - object->Position();
    return glm::dot(toMoveTarget, toMoveTarget) < Const::ColRadiusPowerOfTwo;
}

/// Whether the enemy stands at its point, and is not about to set out to the next one (`isChangingMoveToTarget`).
bool EnemyController::HasArrived() const { return InRangeWithMoveToTarget() && !life.isChangingMoveToTarget; }

/// Whether all comrades that walk to the same point of the route have arrived.
bool EnemyController::ComradesInRangeWithMoveToTarget() {
    if (!HasTargetLocs()) return true;  // the group has no route
    CheckComradesStatus();              // removes fallen comrades
    return std::ranges::all_of(life.comrades, [this](const EnemyController* comrade) {
        const bool walksToSamePoint = comrade->life.patrolPointIndex == life.patrolPointIndex;
        return !walksToSamePoint || comrade->HasArrived();
    });
}

// ---- facing

/// Called in every frame. Turns the enemy to where it walks, or else to its target.
void EnemyController::CheckFacingScale() {
    if (IsDead() || IsCastingSpell()) return;
    switch (life.state) {
        case State::Idle:
            if (HasRole(EnemySpecialRole::Reinforcement) && CanMove()) SetFacingScale(life.moveTarget);
            return;  // other idle enemies turn in `MoveToMoveTarget`
        case State::Chaser:
            return SetFacingScale(life.moveTarget);
        case State::WaitThenFindTarget:
            if (CanMove()) return SetFacingScale(life.moveTarget);
            return Face(SummonerController::summoner);
        case State::MoveToTarget:
            if (life.targetSurroundPos) return FaceBattlePoint(life.targetSurroundPos);
            break;
        case State::MoveToBattlePoint:
            if (life.ownBattlePoint) return FaceBattlePoint(life.ownBattlePoint);
            break;
        case State::Retreat:
            if (life.isDelaying) return Face(SummonerController::summoner);  // it has arrived and rests
            return SetFacingScale(life.spawn->assignedSpawnPos);
        default:
            break;
    }
    // In all other cases, the enemy turns to its target.
    if (life.curTarget) SetFacingScale(FigureSpacing::PointToFace(object, life.curTarget));
}

void EnemyController::Face(const Behaviour* character) {
    if (character) SetFacingScale(FigureSpacing::PointToFace(object, character->object));
}

/// Turns an enemy that is walking to this battle point.
void EnemyController::FaceBattlePoint(const BattlePoint* battlePoint) {
    MoveTarget(battlePoint->globalPos);
    if (battlePoint != life.ownBattlePoint || !InRangeWithCurBattlePoint()) SetFacingScale(battlePoint->globalPos);
}

void EnemyController::SetFacingScale() { SetFacingScale(faceLeftOnEnable ? -1 : 1); }

void EnemyController::SetFacingScale(vec3 position) {
    SetFacingScale(Helper::ViewDirectionXZ(object->Position(), position, MIN_SIDEWAYS_PART_TO_TURN));
}

// ---- land and water

void EnemyController::ChangeTerrainType(TerrainType type, State stateOnDone) {
    life.terrainType = type;
    life.terrainChange.Stop();
    life.terrainChange = Start(ChangeTerrainAnim(stateOnDone));
}

/// Shows how the enemy enters the water or leaves it, then changes to `stateOnDone`. `State::None` keeps the present
/// state.
Sequence EnemyController::ChangeTerrainAnim(State stateOnDone) {
    const std::string clip = life.terrainType == TerrainType::Land ? "Emerge" : "Submerge";
    {
        Hold changing(this, life.isChangingTerrain);  // isChangingTerrain is true until the end of this block
        if (stateOnDone != State::None) CurrentState(State::None);  // does nothing else meanwhile
        if (HasClip(clip)) {
            PlayAnim(clip, /*startsAtRandomFrame=*/false);
            co_await Seconds(ClipLength(clip));
        }
    }
    if (stateOnDone != State::None) CurrentState(stateOnDone);
}

/// Lets the enemy dive or emerge if the location that it has reached has another terrain. Returns false if the terrain
/// is the same.
bool EnemyController::TerrainTypeChanged() {
    const int reachedLocation = life.patrolPointIndex - 1;  // point 0 of the route is the spawn position, no location
    return AdaptToTerrainAt(reachedLocation);
}

/// Lets the enemy dive or emerge if this location has another terrain. Returns false if the terrain is the same.
bool EnemyController::AdaptToTerrainAt(int locationIndex) {
    const auto& locations = life.spawn->targetLocations;
    if (locationIndex < 0 || locationIndex >= std::ssize(locations)) return false;
    const TerrainType type = locations[static_cast<std::size_t>(locationIndex)].terrainType;
    if (type == life.terrainType) return false;
    ChangeTerrainType(type, State::None);
    return true;
}
