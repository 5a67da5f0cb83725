#include "spells/BossVolleyBooks.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "core/LastingSound.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Registry.h"
#include "spells/BossCast.h"
#include "spells/VectorScaleTween.h"
#include "things/BulletController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ElderTrollMultiRangeAreaSpellBook);
DESCRIBED_BEHAVIOUR(TrollWarlordFireSpearSpellBook);
DESCRIBED_BEHAVIOUR(WorzulMultiRangeAreaSpellBook);
DESCRIBED_BEHAVIOUR(BossMultiRangeAreaSpellBook);

namespace {
constexpr float MIN_WARNING_RING_RADIUS = 4, MAX_WARNING_RING_RADIUS = 7;
constexpr float WARNING_RING_MARGIN = 1;  // the ring is a little larger than the damage area
constexpr float MIN_RING_GROWTH_SECONDS = 0.02f, SPEAR_RING_GROWTH_SECONDS = 0.15f;
constexpr float SECONDS_AFTER_VOLLEY = 1;
constexpr int MAX_LANDING_TRIES = 10000;
constexpr float MIN_LANDING_DISTANCE_FROM_SUMMONER = 5;
constexpr float UNIT_CROWD_RADIUS = 25;
constexpr float START_DISTANCE_BESIDE_TARGET = 40;

/// Returns a random unit. Units that the player has moved by hand are chosen last, so that moving away helps.
PlayerController* GetPlayerUnit(std::vector<PlayerController*> units) {
    if (units.empty()) return nullptr;
    ZemHelper::Shuffle(units);
    const auto notMovedByPlayer =
        std::ranges::find_if(units, [](const PlayerController* unit) { return !unit->ManuallyMoved(); });
    return notMovedByPlayer != units.end() ? *notMovedByPlayer : units.front();
}

vec3 RandomPositionAround(vec3 centre, float radius) {
    const vec2 offset = Chance::PointInUnitDisc() * radius;
    return centre + vec3(offset.x, 0, offset.y);
}

bool IsNearAny(const std::vector<vec3>& positions, vec3 position, float radius) {
    return std::ranges::any_of(positions, [=](vec3 other) { return distance(other, position) < radius; });
}

/// Returns a copy of the record for a projectile that lands at this place.
CastSpellInfo InfoForLanding(const CastSpellInfo& info, vec3 landingPosition, float damageRadius) {
    CastSpellInfo shotInfo = info;
    shotInfo.spellTargetLocation = landingPosition;
    shotInfo.target = nullptr;
    shotInfo.areaOfEffect = damageRadius;
    return shotInfo;
}
}  // namespace

/// Throws `maxTargetCount` projectiles, in volleys of `bufferedProjectileCount`.
Sequence ElderTrollMultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();

    const int volleyCount = bufferedProjectileCount > 0 ? maxTargetCount / bufferedProjectileCount : 0;
    for (int volley = 0; volley < volleyCount; ++volley) {
        const std::vector<vec3> landingPositions = GetSpellHitLocations(info);
        for (std::size_t i = 0; i < landingPositions.size(); ++i)
            co_await ThrowProjectile(info, boss, landingPositions, i);
        co_await Seconds(SECONDS_AFTER_VOLLEY);
        if (!animAfterCastProjectiles.empty()) info.animator->Play(animAfterCastProjectiles);
    }
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    boss.RestoreState();
    co_await CastChainSpellBook(info, onError);
}

/// Throws one projectile. A ring shows where it will land, and shrinks during the flight.
Sequence ElderTrollMultiRangeAreaSpellBook::ThrowProjectile(CastSpellInfo info, Ref<EnemyController> boss,
                                                            std::vector<vec3> landingPositions,
                                                            std::size_t projectileIndex) {
    float playedSeconds = 0;
    if (useEffectOnTrigger)
        playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    else if (!animationName.empty())
        info.animator->Play(animationName);

    const Shot shot = NextShot(landingPositions, projectileIndex);
    const CastSpellInfo shotInfo = InfoForLanding(info, shot.landingPosition, projectileDamageArea);
    const vec3 startPosition = GetProjecileInitPos(shotInfo);
    const float flightSeconds =
        GetDuration(projectileTravelSpeed, projectileHeight, startPosition, shot.landingPosition, /*isStraight=*/true);
    Ref<VectorScaleTween> ring;
    if (showRedCircle)
        ring = ShowRedCircle(shot.landingPosition, boss,
                             std::clamp(flightSeconds, MIN_RING_GROWTH_SECONDS, shot.maxRingGrowthSeconds));
    boss->SetFacingScale(shot.facedPosition);
    const float clipSeconds = info.animator->ClipLength(animationName);
    if (!useEffectOnTrigger) {
        const float pauseSeconds = useCurve ? shootProjectilePace.At(static_cast<float>(projectileIndex))
                                            : Chance::Between(clipSeconds, maxWaitTimeBetweenProjectile);
        co_await Seconds(pauseSeconds);
    }
    MainController::PlayAudio_SoundEffect(projectileSpawnSound);
    const Ref<BulletController> projectile =
        ApplyInstaniateAndShootProjectile(shotInfo, projectileTravelSpeed, startPosition);
    OnCastingSpellEvent();
    if (useEffectOnTrigger) co_await Seconds(clipSeconds - playedSeconds);
    if (ring) ring->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, flightSeconds, projectile);
}

/// Shows a ring that grows to the size of the damage area.
VectorScaleTween* ElderTrollMultiRangeAreaSpellBook::ShowRedCircle(vec3 spellHitLocation, EnemyController* boss,
                                                                   float duration) const {
    VectorScaleTween* ring = VectorScaleTween::DrawRing(boss, spellHitLocation, VectorScaleTween::INVISIBLE_RADIUS);
    ring->TweenRadius(
        std::clamp(projectileDamageArea + WARNING_RING_MARGIN, MIN_WARNING_RING_RADIUS, MAX_WARNING_RING_RADIUS),
        duration);
    return ring;
}

ElderTrollMultiRangeAreaSpellBook::Shot ElderTrollMultiRangeAreaSpellBook::NextShot(
    const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const {
    return {landingPositions[projectileIndex], landingPositions.front(), VectorScaleTween::RESIZE_SECONDS};
}

vec3 ElderTrollMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    const float horizontalOffset = IsTargetAtRight(info) ? -initProjectilePosX : initProjectilePosX;
    return info.spellTargetLocation + vec3(horizontalOffset, 0, projectileHeight);
}

/// Returns where the projectiles of a volley land. Every Nth one is aimed at a unit, the others fall around the
/// Summoner.
std::vector<vec3> ElderTrollMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    std::vector<PlayerController*> units = PlayerController::enabledFollowers.List();
    ZemHelper::Shuffle(units);
    const vec3 summonerPosition = BossCasts::SummonerPosition();
    const auto projectileCount = static_cast<std::size_t>(bufferedProjectileCount);
    std::vector<vec3> landingPositions;
    std::size_t aimedCount = 0;
    for (int i = 0; i <= MAX_LANDING_TRIES && landingPositions.size() < projectileCount; ++i) {
        vec3 position = summonerPosition;
        const bool aimsAtUnit =
            landingPositions.size() % static_cast<std::size_t>(std::max(everyNthTurnAimUnits, 1)) == 0;
        if (!aimsAtUnit)
            position = RandomPositionAround(summonerPosition, info.areaOfEffect);
        else if (!units.empty())
            position = units[aimedCount++ % units.size()]->object->Position();
        // Only as many projectiles as there are units must land apart. The others may overlap.
        const bool mustLandApart = !landingPositions.empty() && landingPositions.size() < units.size();
        if (mustLandApart && (IsNearAny(landingPositions, position, 2 * projectileDamageArea) ||
                              distance(position, summonerPosition) < MIN_LANDING_DISTANCE_FROM_SUMMONER))
            continue;
        landingPositions.push_back(position);
    }
    return landingPositions;
}

// ---- spears

std::vector<vec3> TrollWarlordFireSpearSpellBook::GetSpellHitLocations(const CastSpellInfo&) const {
    return std::vector<vec3>(static_cast<std::size_t>(bufferedProjectileCount));  // NextShot chooses the targets
}

TrollWarlordFireSpearSpellBook::Shot TrollWarlordFireSpearSpellBook::NextShot(const std::vector<vec3>&,
                                                                              std::size_t) const {
    const std::vector<PlayerController*> units = PlayerController::enabledFollowers.List();
    const vec3 unitPosition = units.empty() ? BossCasts::SummonerPosition() : Chance::OneOf(units)->object->Position();
    return {unitPosition, unitPosition, SPEAR_RING_GROWTH_SECONDS};
}

// ---- aiming at the most units

/// Returns where the projectiles of a volley land: half of them on units at the side of the Summoner where most units
/// are, the others near these.
std::vector<vec3> WorzulMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    const vec3 summonerPosition = BossCasts::SummonerPosition();
    std::vector<vec3> candidates;
    for (const vec3 direction : dirs)
        candidates.push_back(summonerPosition + BossCasts::Direction(vec3(0), direction) * distAwayFromSummoner);
    if (candidates.empty()) candidates.push_back(summonerPosition);
    const vec3 crowdPosition = BossCasts::GetMostUnitsPosition(candidates, UNIT_CROWD_RADIUS, vec3(0));
    const bool hasNoFollowers = PlayerController::enabledFollowers.Empty();
    const std::vector<PlayerController*> crowdFollowers =
        ZemHelper::GetNearByFollowers(UNIT_CROWD_RADIUS, crowdPosition);

    const auto projectileCount = static_cast<std::size_t>(bufferedProjectileCount);
    std::vector<vec3> landingPositions;
    for (int i = 0; i < MAX_LANDING_TRIES && landingPositions.size() < projectileCount; ++i) {
        if (hasNoFollowers) {
            landingPositions.push_back(RandomPositionAround(summonerPosition, info.areaOfEffect));
        } else if (landingPositions.size() % 2 == 0 && !crowdFollowers.empty()) {
            landingPositions.push_back(Chance::OneOf(crowdFollowers)->object->Position());
        } else {
            const vec3 position = RandomPositionAround(crowdPosition, info.areaOfEffect);
            if (!IsSpellLocationsStack(landingPositions, position) &&
                distance(position, summonerPosition) > projectileDamageArea)
                landingPositions.push_back(position);
        }
    }
    return landingPositions;
}

/// Whether the position is in the damage area of a projectile that lands at one of the other positions.
bool WorzulMultiRangeAreaSpellBook::IsSpellLocationsStack(const std::vector<vec3>& spellHitLocations,
                                                          vec3 position) const {
    return IsNearAny(spellHitLocations, position, projectileDamageArea);
}

// ---- single shots

/// Fires one shot after the other. The boss cannot be attacked meanwhile.
Sequence BossMultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();
    for (int i = 0; i < std::max(maxTargetCount, 1); ++i) co_await Shoot(info, boss, i);
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    boss.RestoreState();
    co_await CastChainSpellBook(info, onError);
}

/// Fires one shot. A ring shows where it will land, and shrinks during the flight.
Sequence BossMultiRangeAreaSpellBook::Shoot(CastSpellInfo info, Ref<EnemyController> boss, int shotIndex) {
    boss->ForceClearAnimName();  // forgets which clip he was playing
    info.animator->Play(channelingAnimationName);
    LastingSound warningSound(channelingSoundFx);
    const vec3 landingPosition = GetProjectileHitLocation(info, shotIndex);
    boss->SetFacingScale(landingPosition);
    const Ref<VectorScaleTween> ring =
        VectorScaleTween::DrawRing(boss, landingPosition, VectorScaleTween::INVISIBLE_RADIUS);
    ring->TweenRadius(projectileDamageArea, VectorScaleTween::RESIZE_SECONDS);
    co_await Seconds(warningTime);
    warningSound.End();

    const float playedSeconds = co_await CoWaitAnimationTriggered(info.animator, shootAnimation);
    const CastSpellInfo shotInfo = InfoForLanding(info, landingPosition, projectileDamageArea);
    BulletController* projectile =
        ApplyInstaniateAndShootProjectile(shotInfo, projectileTravelSpeed, GetProjecileInitPos(shotInfo));
    if (ring) {
        const vec3 casterPosition = info.caster->Position();
        const float flightSeconds =
            GetDuration(projectileTravelSpeed, projectileHeight, casterPosition, landingPosition, /*isStraight=*/true);
        ring->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, flightSeconds, projectile);
    }
    OnCastingSpellEvent();
    co_await Seconds(info.animator->ClipLength(shootAnimation) - playedSeconds);
}

/// Returns where the shot lands: on a unit, near a unit, or near the Summoner.
vec3 BossMultiRangeAreaSpellBook::GetProjectileHitLocation(const CastSpellInfo& info, int shotIndex) const {
    using Type = MultiRangeAreaType;
    const bool alternatesTargets = currentRangeAreaType == Type::AimFollowerAndNearby;
    const bool aimsAtUnit = alternatesTargets ? shotIndex % 2 == 0 : currentRangeAreaType == Type::AimFollower;
    const PlayerController* unit = aimsAtUnit ? GetPlayerUnit(PlayerController::enabledFollowers.List()) : nullptr;
    const vec3 aimPosition = unit ? unit->object->Position() : BossCasts::SummonerPosition();
    return alternatesTargets && aimsAtUnit ? aimPosition : RandomPositionAround(aimPosition, info.areaOfEffect);
}

vec3 BossMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    if (projectileInitFromSamePoint) return info.caster->Position() + vec3(0, 0, projectileHeight);
    return info.spellTargetLocation +
           vec3(IsTargetAtRight(info) ? -START_DISTANCE_BESIDE_TARGET : START_DISTANCE_BESIDE_TARGET, 0,
                projectileHeight);
}
