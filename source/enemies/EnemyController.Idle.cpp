#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemySpawnController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// What enemies do while they have no target. This depends on their group.

namespace {
constexpr float WANDERS_WITHIN = 10;
constexpr float WANDERS_FOR[] = {10, 20};  // seconds
constexpr float TURNED_FOR[] = {8, 13};
constexpr float SLEEPS_FOR = 100;

float Any(const float (&range)[2]) { return Chance::Between(range[0], range[1]); }

/// Whether the summoner waits at her present point until this group has been defeated.
bool IsWaitedFor(const std::string& group) {
    const auto point = SummonerController::CurPathPoint();
    return SummonerController::canStayInBattle() && point &&
           Helper::Contains(point->stayInBattleCond.affectedEnemySpawns, group);
}
}  // namespace

void EnemyController::Update_Idle() {
    if (ActorIsActing() || !GameController::AfterEqualState(GameController::State::Start)) return IsBattling(false);

    // An enemy that rests after a fight attacks again if the summoner waits for its defeat.
    if (life.isActivated && IsWaitedFor(life.spawn->name)) return FindTarget();

    const bool isUnderway = !life.patrolPoints.empty() && HasPassedLastPatrolPoint() && !InRangeWithMoveToTarget();
    if (IsWanderSpawn() && life.spawn->activateSelfOnAssign && !isUnderway && !IsFadeOut())
        return FindTargetForEnemy_Wander();
    if (IsDisguisedAndWaits()) return;
    if (IsTowering()) {
        if (Instant::FrameCountReached(LOOKS_AROUND_EVERY) && !IsFadeOut() &&
            SummonerController::InMaxViewRange(object->Position()))
            FindTarget();
        return;
    }

    switch (life.spawn->specialRole) {
        case EnemySpecialRole::Reinforcement:
        case EnemySpecialRole::Patroller:
            Update_Idle_Patrol();
            break;
        case EnemySpecialRole::Reinforcer:
            Update_Idle_Reinforcer();
            break;
        case EnemySpecialRole::None:
            if (!HasSpawnMode(EnemySpawnMode::Buffer)) break;
            if (!life.spawn->isActivated && !life.spawn->spawnOnStart) ActivateRecord(life.spawn->activeDelayTime);
            Update_Idle_Patrol();
            break;
        case EnemySpecialRole::Actor:
            break;
    }
    MoveToMoveTarget();
    if (!IsFadeOut() && !Update_Idle_WanderCheck()) LookForUnits();
}

/// Whether the enemy waits in its bush for a trigger, or is about to come out.
bool EnemyController::IsDisguisedAndWaits() const {
    return HasSpawnMode(EnemySpawnMode::Disguised) && (!life.spawn->isActivated || life.isRevealDelaying);
}

void EnemyController::LookForUnits() {
    const Players players = PlayerController::EnabledPlayers();
    if (!(IsBlockage() ? FindNearestAvailableUnit(players, visionRadius) : FindNearestAvailableUnit(players))) return;
    if (HasSpawnEffect()) {
        life.waitTimer = Hesitation();
        CurrentState(State::WaitThenFindTarget);
    } else {
        FindTarget();
    }
}

// ---- wandering

/// Lets the enemy wander if it may. Returns true while it must not look for units, because none can be near or because
/// its group waits for a trigger.
bool EnemyController::Update_Idle_WanderCheck() {
    const bool waitsForTrigger = IsWanderSpawn() || HasSpawnMode(EnemySpawnMode::Buffer);
    if (!waitsForTrigger && NeedFindNearestAvailableUnit(SummonerController::summoner)) return false;
    if (life.patrolPoints.empty() && life.spawn->canWanderAround) Update_Idle_Wandering();
    return true;
}

void EnemyController::Update_Idle_Wandering() {
    if (!InRangeWithMoveToTarget()) return;
    life.wanderingTimer -= Time::Delta();
    if (life.wanderingTimer > 0) return;

    life.wanderingTimer = Any(WANDERS_FOR);
    const std::vector<WanderType> types = PossibleWanderTypes();
    if (types.empty()) return;
    life.wanderType = Chance::OneOf(types);
    switch (life.wanderType) {
        case WanderType::Pos:
            MoveTarget(NextWanderPoint());
            break;
        case WanderType::Facing:
            SetFacingScale(figure && figure->Scale().x < 0 ? -1 : 1);
            life.wanderingTimer = Any(TURNED_FOR);
            break;
        case WanderType::Idle:
            life.currentWanderIdle = Chance::OneOf(wanderIdleAnims);
            break;
        case WanderType::Sleep:
            life.wanderingTimer = SLEEPS_FOR;
            break;
    }
}

std::vector<WanderType> EnemyController::PossibleWanderTypes() const {
    std::vector<WanderType> types = life.spawn->allowedWanderTypes;
    if (types.empty()) types = {WanderType::Pos, WanderType::Facing, WanderType::Idle, WanderType::Sleep};
    if (wanderIdleAnims.empty()) std::erase(types, WanderType::Idle);
    if (!HasClip("Sleep")) std::erase(types, WanderType::Sleep);
    return types;
}

vec3 EnemyController::NextWanderPoint() {
    const vec3 point = GetRandomWanderPoint(object);
    if (point != object->Position()) return point;
    const vec3 middle = life.spawn->assignedSpawnPos;
    const float x = Chance::Between(middle.x - WANDERS_WITHIN, middle.x + WANDERS_WITHIN);
    return {x, 0, Chance::Between(middle.z - WANDERS_WITHIN, middle.z + WANDERS_WITHIN)};
}

vec3 EnemyController::GetRandomWanderPoint(Object* caller) {
    const EnemyController* captain = IsCaptain() ? this : Captain();
    EnemySpawnController* points = captain ? captain->parts.wanderPoints.Get() : nullptr;
    return points ? points->GetRandomWanderPoint(caller) : caller->Position();
}

Sequence EnemyController::WakeUp() {
    Hold waking(this, life.isWakingUp);
    CurrentState(State::WaitThenFindTarget);
    if (!HasClip("Wake")) co_return;
    PlayAnim("Wake", false);
    co_await Seconds(ClipLength("Wake"));
}

// ---- patrol

void EnemyController::Update_Idle_Patrol() {
    if (life.convertToSpawn) {
        if (HasArrived()) ConvertToNewSpawn();
        return;
    }
    const EnemySpawn& spawn = *life.spawn;
    if (HasSpawnMode(EnemySpawnMode::Buffer) && !spawn.isActivated) return;
    if (life.patrolPoints.empty() && !BuildRoute()) return;

    if (!HasArrived()) {
        AdaptToLocation(life.patrolPointIndex - 2);  // the location that it leaves
        return;
    }
    if (spawn.waitForComrades && life.totalEnemyAmt > 1 && !ComradesInRangeWithMoveToTarget()) return;
    if (spawn.moveInterval > 0 || spawn.moveInterval < spawn.moveInterval2) life.patrolTimer -= Time::Delta();
    if (life.patrolTimer > 0 || IsHeldAtPatrolPoint()) return;

    const bool pauses = !TerrainTypeChanged() && life.terrainType != TerrainType::Water;
    if (!ChooseNextPatrolPoint(pauses)) return;
    ChangeMoveToTarget(PatrolPlace(), pauses);
    GetPatrolTime();
}

/// Builds the route. Returns false if the enemy has none.
bool EnemyController::BuildRoute() {
    if (!HasTargetLocs() && HasRole(EnemySpecialRole::Reinforcement)) return false;
    life.patrolPoints = {life.spawn->assignedSpawnPos};
    for (const TargetLocation& location : life.spawn->targetLocations) life.patrolPoints.push_back(location.pos);
    life.patrolPointIndex = 0;
    life.pingPongDir = 1;
    GetPatrolTime();
    life.patrolTimer += Hesitation();
    return true;
}

bool EnemyController::HasPassedLastPatrolPoint() const {
    return life.patrolPointIndex >= std::ssize(life.patrolPoints);
}

/// Whether the enemy must stay at this location until a trigger fires.
bool EnemyController::IsHeldAtPatrolPoint() const {
    const TargetLocation* location = PatrolLocation();
    return HasSpawnMode(EnemySpawnMode::Buffer) && location && !location->trigger.empty();
}

/// Returns the target location for the present point of the route, or null at its start.
const TargetLocation* EnemyController::PatrolLocation() const {
    const int location = life.patrolPointIndex - 1;
    const auto& locations = life.spawn->targetLocations;
    return location >= 0 && location < std::ssize(locations) ? &locations[static_cast<std::size_t>(location)] : nullptr;
}

/// Chooses the next point of the route. Returns false if the route ends here.
bool EnemyController::ChooseNextPatrolPoint(bool pauses) {
    const int count = static_cast<int>(life.patrolPoints.size());
    life.patrolPointIndex += life.pingPongDir;
    if (life.patrolPointIndex >= count) {
        if (HasSpawnMode(EnemySpawnMode::Buffer)) {
            life.convertToSpawn = SceneInfoController::GetEnemySpawn(life.spawn->assignedTriggerName2);
            if (life.convertToSpawn) {
                life.patrolPoints.clear();
                ChangeMoveToTarget(life.convertToSpawn->assignedSpawnPos + OffsetPos(), pauses);
                return false;
            }
            life.patrolPointIndex = count - 1;
        } else if (HasRole(EnemySpecialRole::Reinforcement)) {
            life.patrolPointIndex = count;
            return false;
        } else if (life.spawn->isPingPong) {
            life.pingPongDir = -1;
            life.patrolPointIndex = count - 1;
        } else {
            life.patrolPointIndex = 0;
        }
    }
    if (life.patrolPointIndex <= 0) life.pingPongDir = 1;
    return true;
}

/// Returns where the enemy stands at the present point of the route. A location can have a separate place for each
/// member; the first member uses the location itself.
vec3 EnemyController::PatrolPlace() const {
    const TargetLocation* location = PatrolLocation();
    if (location && location->useIndvPos && !location->indvPos.empty() && life.targetLocId >= 0 &&
        life.targetLocId <= std::ssize(location->indvPos)) {
        if (life.targetLocId == 0) return location->pos;
        return location->indvPos[static_cast<std::size_t>(life.targetLocId - 1)].pos;
    }
    return life.patrolPoints[static_cast<std::size_t>(life.patrolPointIndex)] + OffsetPos();
}

void EnemyController::GetPatrolTime() {
    const EnemySpawn& spawn = *life.spawn;
    const bool takesAnyTime = HasSpawnMode(EnemySpawnMode::Buffer) && spawn.moveInterval < spawn.moveInterval2;
    life.patrolTimer = takesAnyTime ? Chance::Between(spawn.moveInterval, spawn.moveInterval2) : spawn.moveInterval;
}

// ---- chase along the summoner's path

void EnemyController::Update_Chaser() {
    life.waitTimer -= Time::Delta();
    if (!IsCaptain() && life.waitTimer > 0) return CanMove(false);
    if (IsCaptain() && life.chaserPoints.empty()) return GetChaserPoints();

    MoveToMoveTarget();
    if (IsCaptain() && !CanMove()) {
        ++life.chaserPointsIndex;
        if (life.chaserPointsIndex >= std::ssize(life.chaserPoints)) return ResetChaserPoints();
        const vec3 point = life.chaserPoints[static_cast<std::size_t>(life.chaserPointsIndex)];
        MoveTarget(point + OffsetPos());
        for (EnemyController* comrade : Comrades()) comrade->MoveTarget(point + comrade->OffsetPos());
    }
    if (!SummonerController::InMoveRange(object->Position())) return;
    if (IsCaptain())
        for (EnemyController* comrade : Comrades()) comrade->FindTarget();
    FindTarget();
}

/// Builds the route of a chase along the summoner's path, from its start point to the end. If the summoner has not come
/// so far yet, the route leads back towards the beginning, without the first point of the path.
void EnemyController::GetChaserPoints() {
    const auto& way = SceneInfoController::GetPathPoints();
    auto start = SceneInfoController::GetPathPointByName(life.spawn->assignedTriggerName2);
    if (!start) start = SceneInfoController::GetNearestPathPoint(object->Position());
    const auto place = [&way](const auto& point) { return std::ranges::find(way, point) - way.begin(); };
    const auto first = place(start), last = std::ssize(way) - 1;
    if (first > last) return FindTarget();  // there is no path
    const auto next = place(SummonerController::GetEncounterPointNext());
    if (next < first)
        for (auto i = first; i >= 1; --i) life.chaserPoints.push_back(way[static_cast<std::size_t>(i)]->position);
    else
        for (auto i = first; i <= last; ++i) life.chaserPoints.push_back(way[static_cast<std::size_t>(i)]->position);
    life.chaserPointsIndex = 0;

    const vec3 point = life.chaserPoints.front();
    MoveTarget(point + OffsetPos());
    const Enemies comrades = Comrades();
    float order = 0;
    for (EnemyController* comrade : comrades) {
        comrade->MoveTarget(point + comrade->OffsetPos());
        comrade->life.waitTimer = ++order / static_cast<float>(comrades.size() + 1);
    }
}

void EnemyController::ResetChaserPoints() {
    life.chaserPoints.clear();
    life.chaserPointsIndex = 0;
}
