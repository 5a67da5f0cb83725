#include "spells/BossAreaBooks.h"

#include <algorithm>
#include <limits>

#include "battlefield/BattleQueries.h"
#include "core/LastingSound.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/EnemyClassType.h"
#include "spells/BaseSpell.h"
#include "spells/BossCast.h"
#include "spells/VectorScaleTween.h"
#include "spells/WaveSpell.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BossAreaSpellBook);
DESCRIBED_BEHAVIOUR(MorgukLeapStunSpellBook);
DESCRIBED_BEHAVIOUR(RingMasterBlackHoleSpellBook);
DESCRIBED_BEHAVIOUR(RingMasterRangeAreaSpellBook);

namespace {
// The boss leaps at units between these distances.
constexpr float MAX_LEAP_TARGET_DISTANCE = 100, MIN_LEAP_TARGET_DISTANCE = 10;
constexpr float LEAP_RING_SECONDS = 1;
constexpr float LEAP_SECONDS_WITHOUT_CLIP = 0.5f;
constexpr float BLACK_HOLE_CROWD_RADIUS = 50;
constexpr float BLACK_HOLE_DELAY_SECONDS = 2;
constexpr float IDLE_SECONDS_AFTER_BLACK_HOLES = 0.5f;
constexpr float SECONDS_BETWEEN_CLONE_CHECKS = 0.5f;
constexpr float WAVE_FRONT_OFFSET = 12;  // the wave also hits characters ahead of its centre

/// Returns the length of the warning cone: as far as the wave reaches.
float WarningConeLength(const Ref<BaseSpell>& spell) {
    const auto* wave = spell ? spell->object->Get<WaveSpell>() : nullptr;
    return wave ? wave->waveTravelDistance + WAVE_FRONT_OFFSET : AimingCone::LENGTH_AT_FULL_SCALE;
}
}  // namespace

/// Shows a warning on the ground for some seconds, then casts the area spell there.
Sequence BossAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (targetSummoner) info.target = SummonerController::summoner->object;
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    const bool isProtected = !ableToAttack;
    if (isProtected) boss->ModIsUnitAttackAble(false);           // nobody can attack him now
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);

    if (selfCast) info.spellTargetLocation = info.caster->Position();
    if (!IsSet(info.spellTargetLocation) && info.target) info.spellTargetLocation = info.target->Position();
    co_await ShowWarning(info, boss);

    // The boss plays his clip. When the clip reaches the hit, the spell appears on the ground.
    LastingSound castSound(spellSound);  // fades out if the cast is cancelled
    float playedSeconds = 0;
    if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    castSound.KeepPlaying();
    if (cameraShake) BossCasts::ShakeCamera();
    InstantiateAreaSpell(info, areaSpellPrefab);

    // Waits for about one frame only, because the hit was just now. The spell does not wait for the rest of the clip.
    if (HasCastClip(info.animator)) {
        const float secondsSinceHit = info.animator->ClipTime() - playedSeconds;
        co_await Seconds(secondsSinceHit);
    }
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    boss.RestoreState();                   // he can be attacked again
    co_await CastFollowUpBook(info, onError);
}

/// Shows the player where the spell will hit: a cone for a wave, otherwise a ring.
Sequence BossAreaSpellBook::ShowWarning(CastSpellInfo info, Ref<EnemyController> boss) {
    const LastingSound warningSound(channelingSound);
    info.animator->Play(channelingAnimationName);
    if (spellType == SpellType::Wave) {
        const AimingCone cone(boss, info.target->Position(), WarningConeLength(areaSpellPrefab));
        co_await Seconds(channelingTime);
    } else {
        const Ref<VectorScaleTween> warningRing =
            VectorScaleTween::DrawRing(boss, info.spellTargetLocation, info.areaOfEffect);
        co_await Seconds(channelingTime);
        if (warningRing) warningRing->Shrink();
    }
}

// ---- leaps

/// The boss leaps several times. He prepares each leap with a clip, or only every other one if he is powerful.
Sequence MorgukLeapStunSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);                            // nobody can attack him now
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    for (int round = 0; round < totalJumpRound; ++round) {
        const bool playsWindUp = !isPowerfulVersion || round % 2 == 0;
        co_await Leap(info, boss, playsWindUp);
    }
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    boss.RestoreState();                   // he can be attacked again
    co_await CastFollowUpBook(info, onError);
}

/// Performs one leap. The spell takes effect where the boss lands.
Sequence MorgukLeapStunSpellBook::Leap(CastSpellInfo info, Ref<EnemyController> boss, bool playsWindUp) {
    // A growing ring shows where the boss will land.
    const vec3 landingPosition = GetTargetPos(info.caster->Position());
    boss->SetFacingScale(landingPosition);
    const Ref<VectorScaleTween> warningRing =
        VectorScaleTween::DrawRing(boss, landingPosition, VectorScaleTween::INVISIBLE_RADIUS);
    warningRing->TweenRadius(info.areaOfEffect, VectorScaleTween::RESIZE_SECONDS);
    if (playsWindUp) co_await BossCasts::PlayWholeClip(info.animator, channelingAnimationName);
    if (warningRing) warningRing->CallLater(&VectorScaleTween::Shrink, LEAP_RING_SECONDS);

    // The boss moves to the ring while his clip plays.
    boss->SetFacingScale(landingPosition);
    const bool hasClip = HasCastClip(info.animator);
    const float leapSeconds = hasClip ? info.animator->ClipLength(animationName) : LEAP_SECONDS_WITHOUT_CLIP;
    TweenOptions movement;
    if (!leapTweenType.keys.empty()) {
        movement.ease = TweenType::animationCurve;
        movement.curve = std::make_shared<const Curve>(leapTweenType);
    }
    BossCasts::Move(boss, landingPosition, leapSeconds, movement);
    float playedSeconds = 0;
    if (hasClip)  // until the clip reaches the hit
        playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    else
        co_await Seconds(leapSeconds);

    info.spellTargetLocation = landingPosition;
    InstantiateAreaSpell(info, areaSpellPrefab);
    if (hasClip) co_await Seconds(leapSeconds - playedSeconds);  // the rest of the clip
}

/// Returns where the boss lands: `aimLeapDist` away from him, in the direction of the nearest unit. Units that are
/// right beside him or far away do not count. If there is no other unit, he leaps on the spot.
vec3 MorgukLeapStunSpellBook::GetTargetPos(vec3 bossPos) const {
    vec3 nearestPosition = bossPos;
    float shortestSquaredDistance = std::numeric_limits<float>::max();
    for (const PlayerController* unit : ZemHelper::GetNearByPlayers(MAX_LEAP_TARGET_DISTANCE, bossPos)) {
        if (unit->IsSummoner()) continue;
        const vec3 position = unit->object->Position();
        const float squaredDistance = BossCasts::SquaredDistance(position, bossPos);
        const bool isTooNear = squaredDistance <= MIN_LEAP_TARGET_DISTANCE * MIN_LEAP_TARGET_DISTANCE;
        if (isTooNear || squaredDistance >= shortestSquaredDistance) continue;
        nearestPosition = position;
        shortestSquaredDistance = squaredDistance;
    }
    // If no unit was found, both positions are equal, and Direction returns (0, 0, 0).
    const vec3 directionOnGround =
        BossCasts::Direction({bossPos.x, 0, bossPos.z}, {nearestPosition.x, 0, nearestPosition.z});
    return bossPos + directionOnGround * aimLeapDist;
}

// ---- black holes

/// Casts one black hole after the other: at those of `spellLocations` where most player characters stand, or at the
/// target if there are no `spellLocations`.
Sequence RingMasterBlackHoleSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    const CastingBoss boss(info);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    boss->ModIsUnitAttackAble(false);  // the destructor of `boss` makes him attackable again
    LastingSound warningSound(channelingSound);

    vec3 holePosition(0);
    for (int hole = 0; hole < std::max(castBlackHolesCount, 1); ++hole) {
        // A ring announces the hole.
        info.animator->Play(channelingAnimationName);
        const vec3 previousPosition = holePosition;
        if (!spellLocations.empty())
            holePosition = BossCasts::GetMostUnitsPosition(spellLocations, BLACK_HOLE_CROWD_RADIUS, previousPosition);
        else if (info.target)
            holePosition = info.target->Position();
        info.spellTargetLocation = holePosition;
        const Ref<VectorScaleTween> warningRing = VectorScaleTween::DrawRing(&*boss, holePosition, info.areaOfEffect);
        boss->SetFacingScale(holePosition);
        co_await Seconds(channelingTime);

        warningSound.End();  // only the first hole has this sound
        if (warningRing) warningRing->Shrink();
        CastSpellInfo holeInfo = info;  // a copy, because `info` keeps the radius for the next warning ring
        holeInfo.areaOfEffect = blackHoleInitialRadius;
        InstantiateAreaSpell(holeInfo, areaSpellPrefab);
        co_await CastBlackHoleSpell(info);  // pulls the units in
    }
    info.animator->Play(IDLE_ANIMATION);
    co_await Seconds(IDLE_SECONDS_AFTER_BLACK_HOLES);
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    co_await CastFollowUpBook(info, onError);
}

/// Pulls the units into a black hole that the boss has just created. For this, he casts a second spell at the same
/// place, after a short delay.
Sequence RingMasterBlackHoleSpellBook::CastBlackHoleSpell(CastSpellInfo info) {
    co_await Seconds(BLACK_HOLE_DELAY_SECONDS);

    // The boss plays his clip. When the clip reaches the hit, the second spell begins.
    float playedSeconds = 0;
    if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    CastSpellInfo pullInfo;
    pullInfo.spellTargetLocation = info.spellTargetLocation;
    pullInfo.caster = info.caster;
    const auto pullSpellBook = CreateNewSpellBook(blackHoleSpellBookPrefabs);
    if (pullSpellBook) Start(pullSpellBook->Activate(pullInfo, /*onError=*/nullptr));

    // Meanwhile, the rest of the clip plays.
    co_await Seconds(info.animator->ClipLength(animationName) - playedSeconds);
}

void RingMasterBlackHoleSpellBook::SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) {
    if (spellLocations.empty()) return AreaSpellBook::SetDefaultSpellLocation(info, spell);
    spell.object->Position(info.spellTargetLocation);
}

// ---- waiting for the clones

/// Lets the boss wait until no clones of him are left near the Summoner. Nobody can attack him meanwhile. This spell
/// does not create the clones.
Sequence RingMasterRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    // Nobody can attack the boss until this function ends. Then the destructor of `ringMaster` makes him attackable
    // again.
    const CastingBoss ringMaster(info);
    ringMaster->ModIsUnitAttackAble(false);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    ringMaster->SetFacingScale(BossCasts::SummonerPosition());  // turns him towards the Summoner

    do co_await Seconds(SECONDS_BETWEEN_CLONE_CHECKS);
    while (BossCasts::GetEnemiesCountBasedOnType(EnemyClassType::Ringmaster_Clone) > 0);

    info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    co_await CastFollowUpBook(info, onError);
}
