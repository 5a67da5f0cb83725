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
constexpr float WANDER_DISTANCE = 10;
constexpr float WANDER_PAUSE_SECONDS[] = {10, 20};
constexpr float TURN_PAUSE_SECONDS[] = {8, 13};
constexpr float SLEEP_SECONDS = 100;

float RandomIn(const float (&range)[2]) { return Chance::Between(range[0], range[1]); }

/// Whether the summoner waits at her present point until this group has been defeated.
bool SummonerWaitsForDefeatOf(const std::string& groupName) {
    const bool mustSummonerStay = SummonerController::canStayInBattle();
    const auto pathPoint = SummonerController::CurPathPoint();
    return mustSummonerStay && pathPoint &&
           Helper::Contains(pathPoint->stayInBattleCond.affectedEnemySpawns, groupName);
}
}  // namespace

/// Called in every frame while the enemy has no target. What it does depends on the spawn mode and the role of its
/// group.
void EnemyController::Update_Idle() {
    if (ActorIsActing() || !GameController::AfterEqualState(GameController::State::Start)) return IsBattling(false);

    // An enemy that rests after a fight attacks again if the summoner waits for its defeat.
    if (life.isActivated && SummonerWaitsForDefeatOf(life.spawn->name)) return FindTarget();

    const bool attacksWithoutTrigger = IsWanderSpawn() && life.spawn->activateSelfOnAssign;
    const bool isWalkingToRouteEnd =
        !life.patrolPoints.empty() && HasPassedLastPatrolPoint() && !InRangeWithMoveToTarget();
    if (attacksWithoutTrigger && !isWalkingToRouteEnd && !IsFadeOut())
        return FindTargetForEnemy_Wander();  // starts the countdown to its attack
    if (IsWaitingInDisguise()) return;
    if (IsTowering()) {
        if (Instant::FrameCountReached(FRAMES_BETWEEN_TARGET_SEARCHES) && !IsFadeOut() &&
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
            if (!life.spawn->isActivated && !life.spawn->spawnOnStart) ActivateOwnSpawn(life.spawn->activeDelayTime);
            Update_Idle_Patrol();
            break;
        case EnemySpecialRole::Actor:
            break;
    }
    MoveToMoveTarget();
    if (IsFadeOut()) return;  // it is not completely visible yet
    const bool ignoresUnits = Update_Idle_WanderCheck();
    if (!ignoresUnits) AttackNearbyUnits();
}

/// Whether the enemy waits in its bush for a trigger, or has just come out and waits until its `revealDelay` is over.
bool EnemyController::IsWaitingInDisguise() const {
    return HasSpawnMode(EnemySpawnMode::Disguised) && (!life.spawn->isActivated || life.isRevealDelaying);
}

/// Called in every frame while an idle enemy is near the summoner. Lets the enemy attack if a unit can take on one more
/// enemy. If the enemy hides in a prop, it first waits for a random time.
void EnemyController::AttackNearbyUnits() {
    const Players players = PlayerController::EnabledPlayers();
    // A Blockage group only attacks units that it sees. Other groups attack at any distance.
    const PlayerController* unit =
        IsBlockage() ? FindNearestAvailableUnit(players, visionRadius) : FindNearestAvailableUnit(players);
    if (!unit) return;
    const bool hidesInProp = HasSpawnEffect();
    if (hidesInProp) {
        life.waitTimer = RandomHidingDelay();
        CurrentState(State::WaitThenFindTarget);
    } else {
        FindTarget();
    }
}

// ---- wandering

/// Returns whether the enemy must not look for units, because the summoner is far away or the group waits for a
/// trigger. In this case, lets the enemy wander around if its group may do so.
bool EnemyController::Update_Idle_WanderCheck() {
    const bool waitsForTrigger = IsWanderSpawn() || HasSpawnMode(EnemySpawnMode::Buffer);
    if (!waitsForTrigger && NeedFindNearestAvailableUnit(SummonerController::summoner)) return false;
    if (life.patrolPoints.empty() && life.spawn->canWanderAround) Update_Idle_Wandering();
    return true;
}

/// Chooses a new pastime each time the last one is over: walking to a point, turning round, an idle clip or sleep.
void EnemyController::Update_Idle_Wandering() {
    const bool isStillWalking = !InRangeWithMoveToTarget();
    if (isStillWalking) return;
    life.wanderingTimer -= Time::Delta();
    if (life.wanderingTimer > 0) return;

    life.wanderingTimer = RandomIn(WANDER_PAUSE_SECONDS);
    const std::vector<WanderType> types = PossibleWanderTypes();
    if (types.empty()) return;
    life.wanderType = Chance::OneOf(types);
    switch (life.wanderType) {
        case WanderType::Pos:
            MoveTarget(ChooseWanderPoint());
            break;
        case WanderType::Facing: {
            const bool facesRight = figure && figure->Scale().x < 0;  // the art faces left; this figure is mirrored
            const int otherSide = facesRight ? -1 : 1;                // -1 is left
            SetFacingScale(otherSide);
            life.wanderingTimer = RandomIn(TURN_PAUSE_SECONDS);
            break;
        }
        case WanderType::Idle:
            life.currentWanderIdle = Chance::OneOf(wanderIdleAnims);
            break;
        case WanderType::Sleep:
            life.wanderingTimer = SLEEP_SECONDS;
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

/// Returns a free point of the group's wander area, or a random position near the spawn position if none is free.
vec3 EnemyController::ChooseWanderPoint() {
    const vec3 point = GetRandomWanderPoint(object);
    if (point != object->Position()) return point;
    const vec3 centre = life.spawn->assignedSpawnPos;
    const float x = Chance::Between(centre.x - WANDER_DISTANCE, centre.x + WANDER_DISTANCE);
    return {x, 0, Chance::Between(centre.z - WANDER_DISTANCE, centre.z + WANDER_DISTANCE)};
}

vec3 EnemyController::GetRandomWanderPoint(Object* caller) {
    const EnemyController* captain = IsCaptain() ? this : Captain();
    EnemySpawnController* wanderArea = captain ? captain->components.wanderArea.Get() : nullptr;
    return wanderArea ? wanderArea->GetRandomWanderPoint(caller) : caller->Position();
}

/// Wakes a sleeping enemy, which then waits with its group.
Sequence EnemyController::WakeUp() {
    Hold waking(this, life.isWakingUp);
    CurrentState(State::WaitThenFindTarget);
    if (!HasClip("Wake")) co_return;
    PlayAnim("Wake", /*startsAtRandomFrame=*/false);
    co_await Seconds(ClipLength("Wake"));
}

// ---- patrol

/// Called in every frame while the enemy patrols: it walks along the route of its group, and pauses at each point. A
/// group with the spawn mode Buffer turns into another group after its route.
void EnemyController::Update_Idle_Patrol() {
    // After the route, the enemy still walks to the place where its group turns into the next one.
    const bool isRouteOver = life.convertToSpawn != nullptr;
    if (isRouteOver) {
        if (HasArrived()) ConvertToNewSpawn();
        return;
    }
    const EnemySpawn& spawn = *life.spawn;
    const bool mustNotStartYet = HasSpawnMode(EnemySpawnMode::Buffer) && !spawn.isActivated;
    if (mustNotStartYet) return;
    const bool hasRoute = !life.patrolPoints.empty() || BuildPatrolRoute();
    if (!hasRoute) return;

    // On the way to location 5 of the route, for example, the enemy swims if location 4 is in the water.
    if (!HasArrived()) {
        // `patrolPointIndex` is 6 then, because it also counts the place where the group has appeared.
        const int locationBefore = life.patrolPointIndex - 2;
        AdaptToTerrainAt(locationBefore);
        return;
    }

    // When the enemy has reached a point, it may have to wait for its comrades.
    const bool waitsForComrades = spawn.waitForComrades && life.totalEnemyAmt > 1 && !ComradesInRangeWithMoveToTarget();
    if (waitsForComrades) return;

    // Then it pauses for `moveInterval` seconds. In a Buffer group, `moveInterval2` can be longer. The pause is then a
    // random time between the two.
    const bool isPauseRandom = spawn.moveInterval2 > spawn.moveInterval;
    const bool hasPause = spawn.moveInterval > 0 || isPauseRandom;
    if (hasPause) life.patrolTimer -= Time::Delta();
    const bool isPausing = life.patrolTimer > 0;
    if (isPausing || IsHeldAtPatrolPoint()) return;  // some points hold the group until a trigger fires

    // Now the enemy goes on. On land, each member starts after a random delay, so that the group does not walk in step.
    const bool divesOrEmerges = TerrainTypeChanged();  // if so, this call has started the clip for it
    const bool isInWater = life.terrainType == TerrainType::Water;
    const bool withRandomDelay = !divesOrEmerges && !isInWater;
    const bool hasNextPoint = ChooseNextPatrolPoint(withRandomDelay);
    if (!hasNextPoint) return;
    ChangeMoveToTarget(PatrolPosition(), withRandomDelay);
    GetPatrolTime();  // sets the timer for the pause at the next point
}

/// Builds the route from the spawn position along the target locations. Returns false for reinforcements without a
/// route, because their caller tells them where to go.
bool EnemyController::BuildPatrolRoute() {
    const bool isMovedByCaller = !HasTargetLocs() && HasRole(EnemySpecialRole::Reinforcement);
    if (isMovedByCaller) return false;
    life.patrolPoints = {life.spawn->assignedSpawnPos};
    for (const TargetLocation& location : life.spawn->targetLocations) life.patrolPoints.push_back(location.pos);
    life.patrolPointIndex = 0;
    life.pingPongDir = 1;                     // forwards
    GetPatrolTime();                          // sets the timer for the first pause
    life.patrolTimer += RandomHidingDelay();  // if the group hides in a prop, its members come out one by one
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
    const int locationIndex = life.patrolPointIndex - 1;
    const auto& locations = life.spawn->targetLocations;
    return locationIndex >= 0 && locationIndex < std::ssize(locations)
               ? &locations[static_cast<std::size_t>(locationIndex)]
               : nullptr;
}

/// Chooses the next point of the route. Returns false if the route is over. After the last point:
///
/// - A group with the spawn mode Buffer turns into another group, if its record names one. Otherwise, it stays there.
/// - Reinforcements have finished their route.
/// - A group with `isPingPong` walks the route backwards.
/// - All others begin again at the first point.
bool EnemyController::ChooseNextPatrolPoint(bool withRandomDelay) {
    const int lastPoint = static_cast<int>(life.patrolPoints.size()) - 1;
    life.patrolPointIndex += life.pingPongDir;
    const bool isPastLastPoint = life.patrolPointIndex > lastPoint;
    if (isPastLastPoint) {
        if (HasSpawnMode(EnemySpawnMode::Buffer)) {
            const std::string& nextGroupName = life.spawn->assignedTriggerName2;
            life.convertToSpawn = SceneInfoController::GetEnemySpawn(nextGroupName);
            const bool hasNextGroup = life.convertToSpawn != nullptr;
            if (hasNextGroup) {
                // Walk to the place of the next group. There, the whole present group turns into the next one.
                life.patrolPoints.clear();
                ChangeMoveToTarget(life.convertToSpawn->assignedSpawnPos + OffsetPos(), withRandomDelay);
                return false;
            }
            life.patrolPointIndex = lastPoint;  // without a next group, the enemy stays at the last point
        } else if (HasRole(EnemySpecialRole::Reinforcement)) {
            life.patrolPointIndex = lastPoint + 1;  // `HasPassedLastPatrolPoint` now returns true
            return false;
        } else if (life.spawn->isPingPong) {
            life.pingPongDir = -1;  // from the next call on, the index decreases
            life.patrolPointIndex = lastPoint;
        } else {
            life.patrolPointIndex = 0;
        }
    }
    const bool isAtFirstPoint = life.patrolPointIndex <= 0;
    if (isAtFirstPoint) life.pingPongDir = 1;  // from the next call on, the index increases
    return true;
}

/// Returns where the enemy stands at the present point of the route. Some locations have a separate position for each
/// member. Otherwise the members keep their formation.
vec3 EnemyController::PatrolPosition() const {
    const TargetLocation* location = PatrolLocation();
    const int memberNumber = life.targetLocId;  // from 0, or -1 for none
    const bool hasOwnPosition = location && location->useIndvPos && !location->indvPos.empty() && memberNumber >= 0 &&
                                memberNumber <= std::ssize(location->indvPos);
    if (!hasOwnPosition) return life.patrolPoints[static_cast<std::size_t>(life.patrolPointIndex)] + OffsetPos();
    // `pos` is for the first member, and `indvPos` for the others.
    if (memberNumber == 0) return location->pos;
    return location->indvPos[static_cast<std::size_t>(memberNumber - 1)].pos;
}

/// Sets how long the enemy pauses at the present point of the route.
void EnemyController::GetPatrolTime() {
    const EnemySpawn& spawn = *life.spawn;
    const bool hasRandomDuration = HasSpawnMode(EnemySpawnMode::Buffer) && spawn.moveInterval < spawn.moveInterval2;
    life.patrolTimer =
        hasRandomDuration ? Chance::Between(spawn.moveInterval, spawn.moveInterval2) : spawn.moveInterval;
}

// ---- chase along the summoner's path

/// Called in every frame while the enemy runs after the summoner along her path. Attacks when she is near. The captain
/// chooses the points for the whole group.
void EnemyController::Update_Chaser() {
    life.waitTimer -= Time::Delta();
    if (!IsCaptain() && life.waitTimer > 0) return CanMove(false);           // the members start one after another
    if (IsCaptain() && life.chaserPoints.empty()) return GetChaserPoints();  // builds the route

    MoveToMoveTarget();
    const bool hasReachedPoint = !CanMove();  // `MoveToMoveTarget` has set this value
    if (IsCaptain() && hasReachedPoint) {
        ++life.chaserPointsIndex;
        const bool isRouteOver = life.chaserPointsIndex >= std::ssize(life.chaserPoints);
        if (isRouteOver) return ResetChaserPoints();  // the next frame builds a new route
        const vec3 point = life.chaserPoints[static_cast<std::size_t>(life.chaserPointsIndex)];
        MoveTarget(point + OffsetPos());
        for (EnemyController* comrade : Comrades()) comrade->MoveTarget(point + comrade->OffsetPos());
    }
    const bool isNearSummoner = SummonerController::InMoveRange(object->Position());
    if (!isNearSummoner) return;
    if (IsCaptain())
        for (EnemyController* comrade : Comrades()) comrade->FindTarget();
    FindTarget();
}

/// Called for the captain, the leader of a group that chases the summoner along her path. Chooses the points of the
/// path along which the group runs, and sends all members to the first one.
void EnemyController::GetChaserPoints() {
    const auto& path = SceneInfoController::GetPathPoints();
    // The route begins at the point that the group's record names, or else at the nearest one.
    const std::string& startPointName = life.spawn->assignedTriggerName2;
    auto startPoint = SceneInfoController::GetPathPointByName(startPointName);
    if (!startPoint) startPoint = SceneInfoController::GetNearestPathPoint(object->Position());
    const auto indexOf = [&path](const auto& point) { return std::ranges::find(path, point) - path.begin(); };
    const auto startIndex = indexOf(startPoint);
    const bool isStartOnPath = startIndex < std::ssize(path);
    if (!isStartOnPath) return FindTarget();  // the stage has no path

    // From there, the group runs in the direction of the summoner: back along the path, or on to its end.
    const auto summonerIndex = indexOf(SummonerController::GetEncounterPointNext());  // the point to which she walks
    const auto addToRoute = [&](auto index) {
        life.chaserPoints.push_back(path[static_cast<std::size_t>(index)]->position);
    };
    if (summonerIndex < startIndex)
        for (auto i = startIndex; i >= 1; --i) addToRoute(i);  // without point 0, because she never walks to it
    else
        for (auto i = startIndex; i < std::ssize(path); ++i) addToRoute(i);
    life.chaserPointsIndex = 0;

    // The captain starts at once, and the others one after another: three comrades after 0.25, 0.5 and 0.75 seconds.
    const vec3 firstPoint = life.chaserPoints.front();
    MoveTarget(firstPoint + OffsetPos());  // `OffsetPos` is the member's place in the formation
    const Enemies comrades = Comrades();
    float memberNumber = 0;
    for (EnemyController* comrade : comrades) {
        comrade->MoveTarget(firstPoint + comrade->OffsetPos());
        comrade->life.waitTimer = ++memberNumber / static_cast<float>(comrades.size() + 1);
    }
}

void EnemyController::ResetChaserPoints() {
    life.chaserPoints.clear();
    life.chaserPointsIndex = 0;
}
