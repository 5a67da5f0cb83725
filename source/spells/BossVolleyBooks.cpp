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

/// Returns a random unit, or null if there is none. Units that the player has just moved by hand are only chosen if
/// there are no others, so that he can save a unit by moving it away.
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

/// Throws `maxTargetCount` projectiles in volleys of `bufferedProjectileCount`. Leaves out the last volley if it would
/// be incomplete.
Sequence ElderTrollMultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);                            // nobody can attack him now
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();

    const int volleyCount = bufferedProjectileCount > 0 ? maxTargetCount / bufferedProjectileCount : 0;
    for (int volley = 0; volley < volleyCount; ++volley) {
        const std::vector<vec3> landingPositions = GetSpellHitLocations(info);  // of the projectiles in this volley
        for (std::size_t i = 0; i < landingPositions.size(); ++i)
            co_await ThrowProjectile(info, boss, landingPositions, i);
        co_await Seconds(SECONDS_AFTER_VOLLEY);
        if (!animAfterCastProjectiles.empty()) info.animator->Play(animAfterCastProjectiles);
    }
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    boss.RestoreState();                   // he can be attacked again
    co_await CastFollowUpBook(info, onError);
}

/// Throws one projectile, and shows a ring where it will land. The projectile starts at the frame event of the boss's
/// clip if useEffectOnTrigger is true, otherwise after a pause.
Sequence ElderTrollMultiRangeAreaSpellBook::ThrowProjectile(CastSpellInfo info, Ref<EnemyController> boss,
                                                            std::vector<vec3> landingPositions,
                                                            std::size_t projectileIndex) {
    const bool startsAtFrameEvent = useEffectOnTrigger;
    float playedSeconds = 0;
    if (startsAtFrameEvent)  // starts the clip, and waits for its frame event
        playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    else if (!animationName.empty())
        info.animator->Play(animationName);

    // A ring grows at the landing point.
    const Shot shot = NextShot(landingPositions, projectileIndex);
    const CastSpellInfo shotInfo = InfoForLanding(info, shot.landingPosition, projectileDamageArea);
    const vec3 startPosition = GetProjecileInitPos(shotInfo);
    // The projectile falls in a straight line, so GetDuration ignores projectileHeight, the height of an arc.
    const float flightSeconds =
        GetDuration(projectileTravelSpeed, projectileHeight, startPosition, shot.landingPosition, /*isStraight=*/true);
    // The ring needs as long to grow as the projectile will fly, within these limits.
    const float growthSeconds = std::clamp(flightSeconds, MIN_RING_GROWTH_SECONDS, shot.maxRingGrowthSeconds);
    Ref<VectorScaleTween> warningRing;
    if (showRedCircle) warningRing = ShowRedCircle(shot.landingPosition, boss, growthSeconds);
    boss->SetFacingScale(shot.facedPosition);

    // The boss throws the projectile.
    const float clipSeconds = info.animator->ClipLength(animationName);
    if (!startsAtFrameEvent) {
        const float pauseSeconds = useCurve ? shootProjectilePace.At(static_cast<float>(projectileIndex))
                                            : Chance::Between(clipSeconds, maxWaitTimeBetweenProjectile);
        co_await Seconds(pauseSeconds);
    }
    MainController::PlayAudio_SoundEffect(projectileSpawnSound);
    const Ref<BulletController> projectile =
        ApplyInstaniateAndShootProjectile(shotInfo, projectileTravelSpeed, startPosition);
    OnCastingSpellEvent();                                                  // plays the sound and tells the listeners
    if (startsAtFrameEvent) co_await Seconds(clipSeconds - playedSeconds);  // the rest of the clip
    // The ring begins to shrink, and disappears when the projectile lands.
    if (warningRing) warningRing->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, flightSeconds, projectile);
}

/// Shows a ring that grows to about the size of the damage area.
VectorScaleTween* ElderTrollMultiRangeAreaSpellBook::ShowRedCircle(vec3 spellHitLocation, EnemyController* boss,
                                                                   float duration) const {
    VectorScaleTween* warningRing =
        VectorScaleTween::DrawRing(boss, spellHitLocation, VectorScaleTween::INVISIBLE_RADIUS);
    warningRing->TweenRadius(
        std::clamp(projectileDamageArea + WARNING_RING_MARGIN, MIN_WARNING_RING_RADIUS, MAX_WARNING_RING_RADIUS),
        duration);
    return warningRing;
}

ElderTrollMultiRangeAreaSpellBook::Shot ElderTrollMultiRangeAreaSpellBook::NextShot(
    const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const {
    return {landingPositions[projectileIndex], landingPositions.front(), VectorScaleTween::RESIZE_SECONDS};
}

vec3 ElderTrollMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    const float horizontalOffset = IsTargetAtRight(info) ? -initProjectilePosX : initProjectilePosX;
    return info.spellTargetLocation + vec3(horizontalOffset, 0, projectileHeight);
}

/// Returns where the projectiles of a volley land. If `everyNthTurnAimUnits` is 3, for example, every third projectile
/// lands on a unit, beginning with the first one. The others land around the Summoner.
std::vector<vec3> ElderTrollMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    std::vector<PlayerController*> units = PlayerController::enabledFollowers.List();
    ZemHelper::Shuffle(units);
    const vec3 summonerPosition = BossCasts::SummonerPosition();
    const auto projectileCount = static_cast<std::size_t>(bufferedProjectileCount);

    std::vector<vec3> landingPositions;
    std::size_t aimedCount = 0;
    for (int tries = 0; tries <= MAX_LANDING_TRIES && landingPositions.size() < projectileCount; ++tries) {
        const std::size_t projectileIndex = landingPositions.size();
        const bool aimsAtUnit = projectileIndex % static_cast<std::size_t>(std::max(everyNthTurnAimUnits, 1)) == 0;
        vec3 position = summonerPosition;  // stays the same if there is no unit to aim at
        if (!aimsAtUnit)
            position = RandomPositionAround(summonerPosition, info.areaOfEffect);
        else if (!units.empty())
            position = units[aimedCount++ % units.size()]->object->Position();

        // Some projectiles must not land near earlier ones or near the Summoner. With five units, these are the second
        // to the fifth projectile.
        const bool mustLandApart = projectileIndex > 0 && projectileIndex < units.size();
        const bool isTooNear =
            mustLandApart && (IsNearAny(landingPositions, position, 2 * projectileDamageArea) ||
                              distance(position, summonerPosition) < MIN_LANDING_DISTANCE_FROM_SUMMONER);
        if (isTooNear) continue;  // tries another position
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

/// Returns where the projectiles of a volley land: on the side of the Summoner where most units are.
std::vector<vec3> WorzulMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    // Find the crowd: of several points around the Summoner, choose the one with the most units nearby.
    const vec3 summonerPosition = BossCasts::SummonerPosition();
    std::vector<vec3> candidates;
    for (const vec3 direction : dirs) {
        const vec3 directionOfLengthOne = BossCasts::Direction(vec3(0), direction);
        candidates.push_back(summonerPosition + directionOfLengthOne * distAwayFromSummoner);
    }
    if (candidates.empty()) candidates.push_back(summonerPosition);
    const vec3 noExcludedPoint(0);
    const vec3 crowdPosition = BossCasts::GetMostUnitsPosition(candidates, UNIT_CROWD_RADIUS, noExcludedPoint);
    const bool hasSummonerNoUnits = PlayerController::enabledFollowers.Empty();
    const std::vector<PlayerController*> crowd = ZemHelper::GetNearByFollowers(UNIT_CROWD_RADIUS, crowdPosition);

    // Choose a landing position for each projectile.
    const auto projectileCount = static_cast<std::size_t>(bufferedProjectileCount);
    std::vector<vec3> landingPositions;
    for (int i = 0; i < MAX_LANDING_TRIES && landingPositions.size() < projectileCount; ++i) {
        const bool aimsAtUnit = landingPositions.size() % 2 == 0 && !crowd.empty();  // every other projectile
        if (hasSummonerNoUnits) {
            // There is no crowd, so all projectiles land around the Summoner.
            landingPositions.push_back(RandomPositionAround(summonerPosition, info.areaOfEffect));
        } else if (aimsAtUnit) {
            // The projectile lands on a random unit of the crowd.
            landingPositions.push_back(Chance::OneOf(crowd)->object->Position());
        } else {
            // The projectile lands near the crowd. If this position is unsuitable, the next round tries another one.
            const vec3 position = RandomPositionAround(crowdPosition, info.areaOfEffect);
            const bool isOverlapping = IsSpellLocationsStack(landingPositions, position);
            const bool hitsSummoner = distance(position, summonerPosition) <= projectileDamageArea;
            if (!isOverlapping && !hitsSummoner) landingPositions.push_back(position);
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
    boss->ModIsUnitAttackAble(false);                            // nobody can attack him now
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();
    for (int i = 0; i < std::max(maxTargetCount, 1); ++i) co_await Shoot(info, boss, i);
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    boss.RestoreState();                   // he can be attacked again
    co_await CastFollowUpBook(info, onError);
}

/// Warns the player with a ring on the ground, and then fires one shot.
Sequence BossMultiRangeAreaSpellBook::Shoot(CastSpellInfo info, Ref<EnemyController> boss, int shotIndex) {
    // A growing ring shows where the projectile will land.
    boss->ForceClearAnimName();  // lets his idle clip start again after the spell
    info.animator->Play(channelingAnimationName);
    LastingSound warningSound(channelingSoundFx);
    const vec3 landingPosition = GetProjectileHitLocation(info, shotIndex);
    boss->SetFacingScale(landingPosition);
    const Ref<VectorScaleTween> warningRing =
        VectorScaleTween::DrawRing(boss, landingPosition, VectorScaleTween::INVISIBLE_RADIUS);
    warningRing->TweenRadius(projectileDamageArea, VectorScaleTween::RESIZE_SECONDS);
    co_await Seconds(warningTime);
    warningSound.End();

    // The boss plays his clip. When the clip reaches the shot, the projectile starts.
    const float playedSeconds = co_await CoWaitAnimationTriggered(info.animator, shootAnimation);
    const CastSpellInfo shotInfo = InfoForLanding(info, landingPosition, projectileDamageArea);
    BulletController* projectile =
        ApplyInstaniateAndShootProjectile(shotInfo, projectileTravelSpeed, GetProjecileInitPos(shotInfo));

    // The ring shrinks for about as long as the projectile flies. The ring also watches the projectile, and disappears
    // at once when the projectile lands.
    if (warningRing) {
        const float estimatedFlightSeconds = GetDuration(projectileTravelSpeed, projectileHeight,
                                                         info.caster->Position(), landingPosition, /*isStraight=*/true);
        warningRing->TweenRadius(VectorScaleTween::INVISIBLE_RADIUS, estimatedFlightSeconds, projectile);
    }
    OnCastingSpellEvent();  // plays the sound and tells the listeners
    co_await Seconds(info.animator->ClipLength(shootAnimation) - playedSeconds);  // the rest of the clip
}

/// Returns where the shot lands. AimFollower: near a unit. AimSummonerArea: near the Summoner. AimFollowerAndNearby:
/// alternately exactly on a unit and near the Summoner.
vec3 BossMultiRangeAreaSpellBook::GetProjectileHitLocation(const CastSpellInfo& info, int shotIndex) const {
    using Type = MultiRangeAreaType;
    const bool alternatesTargets = currentRangeAreaType == Type::AimFollowerAndNearby;
    const bool aimsAtUnit = alternatesTargets ? shotIndex % 2 == 0 : currentRangeAreaType == Type::AimFollower;
    // GetPlayerUnit chooses a random unit.
    const PlayerController* unit = aimsAtUnit ? GetPlayerUnit(PlayerController::enabledFollowers.List()) : nullptr;
    const vec3 aimPosition = unit ? unit->object->Position() : BossCasts::SummonerPosition();
    const bool hitsExactly = alternatesTargets && aimsAtUnit;
    return hitsExactly ? aimPosition : RandomPositionAround(aimPosition, info.areaOfEffect);
}

vec3 BossMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    if (projectileInitFromSamePoint) return info.caster->Position() + vec3(0, 0, projectileHeight);
    return info.spellTargetLocation +
           vec3(IsTargetAtRight(info) ? -START_DISTANCE_BESIDE_TARGET : START_DISTANCE_BESIDE_TARGET, 0,
                projectileHeight);
}
