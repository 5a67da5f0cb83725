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
constexpr float SMALLEST_RING = 4, LARGEST_RING = 7;
constexpr float PROJECTILE_RANGE_OFFSET = -1;  // makes the ring a little larger than the damage area
constexpr float QUICKEST_GROWTH = 0.02f, SPEAR_RING_GROWS = 0.15f;
constexpr float REST_AFTER_VOLLEY = 1;
constexpr int MOST_TRIES = 10000;
constexpr float FROM_SUMMONER = 5;
constexpr float SCAN_MOST_ENEMIES_RANGE = 25;
constexpr float BESIDE = 40;

/// Returns a random unit. Units that the player has moved by hand are chosen last, so that moving away helps.
PlayerController* GetPlayerUnit(std::vector<PlayerController*> units) {
    if (units.empty()) return nullptr;
    ZemHelper::Shuffle(units);
    const auto left = std::ranges::find_if(units, [](const PlayerController* it) { return !it->ManuallyMoved(); });
    return left != units.end() ? *left : units.front();
}

vec3 Scattered(vec3 middle, float radius) {
    const vec2 offset = Chance::PointInUnitDisc() * radius;
    return middle + vec3(offset.x, 0, offset.y);
}

bool IsNearAny(const std::vector<vec3>& places, vec3 place, float radius) {
    return std::ranges::any_of(places, [=](vec3 other) { return distance(other, place) < radius; });
}

/// Returns a copy of the record for a projectile that lands at this place.
CastSpellInfo AtPlace(const CastSpellInfo& info, vec3 place, float area) {
    CastSpellInfo one = info;
    one.spellTargetLocation = place;
    one.target = nullptr;
    one.areaOfEffect = area;
    return one;
}
}  // namespace

Sequence ElderTrollMultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    boss->ModIsUnitAttackAble(false);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();

    const int volleys = bufferedProjectileCount > 0 ? maxTargetCount / bufferedProjectileCount : 0;
    for (int volley = 0; volley < volleys; ++volley) {
        const std::vector<vec3> places = GetSpellHitLocations(info);
        for (std::size_t i = 0; i < places.size(); ++i) co_await Throw(info, boss, places, i);
        co_await Seconds(REST_AFTER_VOLLEY);
        if (!animAfterCastProjectiles.empty()) info.animator->Play(animAfterCastProjectiles);
    }
    co_await ActivateBaseSpellBook(info);
    boss.GiveBack();
    co_await CastChainSpellBook(info, onError);
}

Sequence ElderTrollMultiRangeAreaSpellBook::Throw(CastSpellInfo info, Ref<EnemyController> boss,
                                                  std::vector<vec3> places, std::size_t number) {
    float waited = 0;
    if (useEffectOnTrigger)
        waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    else if (!animationName.empty())
        info.animator->Play(animationName);

    const Shot shot = NextShot(places, number);
    const CastSpellInfo one = AtPlace(info, shot.place, projectileDamageArea);
    const vec3 from = GetProjecileInitPos(one);
    const float flight = GetDuration(projectileTravelSpeed, projectileHeight, from, shot.place, true);
    Ref<VectorScaleTween> ring;
    if (showRedCircle) ring = ShowRedCircle(shot.place, boss, std::clamp(flight, QUICKEST_GROWTH, shot.ringGrows));
    boss->SetFacingScale(shot.faces);
    const float length = info.animator->ClipLength(animationName);
    if (!useEffectOnTrigger) {
        const float pause = useCurve ? shootProjectilePace.At(static_cast<float>(number))
                                     : Chance::Between(length, maxWaitTimeBetweenProjectile);
        co_await Seconds(pause);
    }
    MainController::PlayAudio_SoundEffect(projectileSpawnSound);
    const Ref<BulletController> projectile = ApplyInstaniateAndShootProjectile(one, projectileTravelSpeed, from);
    OnCastingSpellEvent();
    if (useEffectOnTrigger) co_await Seconds(length - waited);
    if (ring) ring->TweenRadius(VectorScaleTween::NOTHING, flight, projectile);
}

VectorScaleTween* ElderTrollMultiRangeAreaSpellBook::ShowRedCircle(vec3 spellHitLocation, EnemyController* boss,
                                                                   float duration) const {
    VectorScaleTween* ring = VectorScaleTween::Draw(boss, spellHitLocation, VectorScaleTween::NOTHING);
    ring->TweenRadius(std::clamp(projectileDamageArea - PROJECTILE_RANGE_OFFSET, SMALLEST_RING, LARGEST_RING),
                      duration);
    return ring;
}

ElderTrollMultiRangeAreaSpellBook::Shot ElderTrollMultiRangeAreaSpellBook::NextShot(const std::vector<vec3>& places,
                                                                                    std::size_t number) const {
    return {places[number], places.front(), VectorScaleTween::USUAL_TIME};
}

vec3 ElderTrollMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    const float beside = IsTargetAtRight(info) ? -initProjectilePosX : initProjectilePosX;
    return info.spellTargetLocation + vec3(beside, 0, projectileHeight);
}

std::vector<vec3> ElderTrollMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    std::vector<PlayerController*> units = PlayerController::enabledFollowers.List();
    ZemHelper::Shuffle(units);
    const vec3 summoner = BossCasts::SummonerPlace();
    const auto wanted = static_cast<std::size_t>(bufferedProjectileCount);
    std::vector<vec3> places;
    std::size_t aimed = 0;
    for (int i = 0; i <= MOST_TRIES && places.size() < wanted; ++i) {
        vec3 place = summoner;
        if (places.size() % static_cast<std::size_t>(std::max(everyNthTurnAimUnits, 1)) != 0)
            place = Scattered(summoner, info.areaOfEffect);
        else if (!units.empty())
            place = units[aimed++ % units.size()]->object->Position();
        const bool mustStandApart = !places.empty() && places.size() < units.size();
        if (mustStandApart &&
            (IsNearAny(places, place, 2 * projectileDamageArea) || distance(place, summoner) < FROM_SUMMONER))
            continue;
        places.push_back(place);
    }
    return places;
}

// ---- spears

std::vector<vec3> TrollWarlordFireSpearSpellBook::GetSpellHitLocations(const CastSpellInfo&) const {
    return std::vector<vec3>(static_cast<std::size_t>(bufferedProjectileCount));  // NextShot chooses the targets
}

TrollWarlordFireSpearSpellBook::Shot TrollWarlordFireSpearSpellBook::NextShot(const std::vector<vec3>&,
                                                                              std::size_t) const {
    const std::vector<PlayerController*> units = PlayerController::enabledFollowers.List();
    const vec3 place = units.empty() ? BossCasts::SummonerPlace() : Chance::OneOf(units)->object->Position();
    return {place, place, SPEAR_RING_GROWS};
}

// ---- aiming at the most units

std::vector<vec3> WorzulMultiRangeAreaSpellBook::GetSpellHitLocations(const CastSpellInfo& info) const {
    const vec3 summoner = BossCasts::SummonerPlace();
    std::vector<vec3> around;
    for (const vec3 dir : dirs) around.push_back(summoner + BossCasts::Direction(vec3(0), dir) * distAwayFromSummoner);
    if (around.empty()) around.push_back(summoner);
    const vec3 crowd = BossCasts::GetMostUnitsPosition(around, SCAN_MOST_ENEMIES_RANGE, vec3(0));
    const bool isAlone = PlayerController::enabledFollowers.Empty();
    const std::vector<PlayerController*> near = ZemHelper::GetNearByFollowers(SCAN_MOST_ENEMIES_RANGE, crowd);

    const auto wanted = static_cast<std::size_t>(bufferedProjectileCount);
    std::vector<vec3> places;
    for (int i = 0; i < MOST_TRIES && places.size() < wanted; ++i) {
        if (isAlone) {
            places.push_back(Scattered(summoner, info.areaOfEffect));
        } else if (places.size() % 2 == 0 && !near.empty()) {
            places.push_back(Chance::OneOf(near)->object->Position());
        } else {
            const vec3 place = Scattered(crowd, info.areaOfEffect);
            if (!IsSpellLocationsStack(places, place) && distance(place, summoner) > projectileDamageArea)
                places.push_back(place);
        }
    }
    return places;
}

bool WorzulMultiRangeAreaSpellBook::IsSpellLocationsStack(const std::vector<vec3>& spellHitLocations,
                                                          vec3 place) const {
    return IsNearAny(spellHitLocations, place, projectileDamageArea);
}

// ---- single shots

Sequence BossMultiRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    boss->ModIsUnitAttackAble(false);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    if (selfCast) info.spellTargetLocation = info.caster->Position();
    for (int i = 0; i < std::max(maxTargetCount, 1); ++i) co_await Shoot(info, boss, i);
    co_await ActivateBaseSpellBook(info);
    boss.GiveBack();
    co_await CastChainSpellBook(info, onError);
}

Sequence BossMultiRangeAreaSpellBook::Shoot(CastSpellInfo info, Ref<EnemyController> boss, int number) {
    boss->ForceClearAnimName();
    info.animator->Play(channelingAnimationName);
    LastingSound warning(channelingSoundFx);
    const vec3 place = GetProjectileHitLocation(info, number);
    boss->SetFacingScale(place);
    const Ref<VectorScaleTween> ring = VectorScaleTween::Draw(boss, place, VectorScaleTween::NOTHING);
    ring->TweenRadius(projectileDamageArea, VectorScaleTween::USUAL_TIME);
    co_await Seconds(warningTime);
    warning.End();

    const float waited = co_await CoWaitAnimationTriggered(info.animator, shootAnimation);
    const CastSpellInfo one = AtPlace(info, place, projectileDamageArea);
    BulletController* projectile =
        ApplyInstaniateAndShootProjectile(one, projectileTravelSpeed, GetProjecileInitPos(one));
    if (ring) {
        const vec3 from = info.caster->Position();
        const float flight = GetDuration(projectileTravelSpeed, projectileHeight, from, place, true);
        ring->TweenRadius(VectorScaleTween::NOTHING, flight, projectile);
    }
    OnCastingSpellEvent();
    co_await Seconds(info.animator->ClipLength(shootAnimation) - waited);
}

vec3 BossMultiRangeAreaSpellBook::GetProjectileHitLocation(const CastSpellInfo& info, int number) const {
    using Type = MultiRangeAreaType;
    const bool takesTurns = currentRangeAreaType == Type::AimFollowerAndNearby;
    const bool aimsAtUnit = takesTurns ? number % 2 == 0 : currentRangeAreaType == Type::AimFollower;
    const PlayerController* unit = aimsAtUnit ? GetPlayerUnit(PlayerController::enabledFollowers.List()) : nullptr;
    const vec3 place = unit ? unit->object->Position() : BossCasts::SummonerPlace();
    return takesTurns && aimsAtUnit ? place : Scattered(place, info.areaOfEffect);
}

vec3 BossMultiRangeAreaSpellBook::GetProjecileInitPos(const CastSpellInfo& info) const {
    if (projectileInitFromSamePoint) return info.caster->Position() + vec3(0, 0, projectileHeight);
    return info.spellTargetLocation + vec3(IsTargetAtRight(info) ? -BESIDE : BESIDE, 0, projectileHeight);
}
