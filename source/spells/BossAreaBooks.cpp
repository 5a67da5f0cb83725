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
constexpr float SIGHT = 100, TOO_NEAR = 10;  // the boss leaps at units between these distances
constexpr float RING_STAYS = 1;
constexpr float LEAP_WITHOUT_CLIP = 0.5f;
constexpr float CROWD = 50;
constexpr float HOLE_OPENS_AFTER = 2;
constexpr float BETWEEN_LOOKS = 0.5f;
constexpr float WAVE_FRONT = 12;  // the wave hits characters this far ahead of its centre

float ReachOf(const Ref<BaseSpell>& spell) {
    const auto* wave = spell ? spell->object->Get<WaveSpell>() : nullptr;
    return wave ? wave->waveTravelDistance + WAVE_FRONT : AimingCone::LONGEST;
}
}  // namespace

Sequence BossAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (targetSummoner) info.target = SummonerController::summoner->object;
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    if (!ableToAttack) boss->ModIsUnitAttackAble(false);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);

    if (selfCast) info.spellTargetLocation = info.caster->Position();
    if (!IsSet(info.spellTargetLocation) && info.target) info.spellTargetLocation = info.target->Position();
    co_await Warn(info, boss);

    LastingSound blow(spellSound);
    float waited = 0;
    if (HasCastClip(info.animator)) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    blow.KeepPlaying();
    if (cameraShake) BossCasts::ShakeCamera();
    InstantiateAreaSpell(info, areaSpellPrefab);
    if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipTime() - waited);
    co_await ActivateBaseSpellBook(info);
    boss.GiveBack();
    co_await CastChainSpellBook(info, onError);
}

Sequence BossAreaSpellBook::Warn(CastSpellInfo info, Ref<EnemyController> boss) {
    const LastingSound warning(channelingSound);
    info.animator->Play(channelingAnimationName);
    if (spellType == SpellType::Wave) {
        const AimingCone cone(boss, info.target->Position(), ReachOf(areaSpellPrefab));
        co_await Seconds(channelingTime);
    } else {
        const Ref<VectorScaleTween> ring = VectorScaleTween::Draw(boss, info.spellTargetLocation, info.areaOfEffect);
        co_await Seconds(channelingTime);
        if (ring) ring->Shrink();
    }
}

// ---- leaps

Sequence MorgukLeapStunSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    boss->ModIsUnitAttackAble(false);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    for (int round = 0; round < totalJumpRound; ++round)
        co_await Leap(info, boss, !isPowerfulVersion || round % 2 == 0);
    co_await ActivateBaseSpellBook(info);
    boss.GiveBack();
    co_await CastChainSpellBook(info, onError);
}

Sequence MorgukLeapStunSpellBook::Leap(CastSpellInfo info, Ref<EnemyController> boss, bool drawsBreath) {
    const vec3 place = GetTargetPos(info.caster->Position());
    boss->SetFacingScale(place);
    const Ref<VectorScaleTween> ring = VectorScaleTween::Draw(boss, place, VectorScaleTween::NOTHING);
    ring->TweenRadius(info.areaOfEffect, VectorScaleTween::USUAL_TIME);
    if (drawsBreath) co_await BossCasts::PlayThrough(info.animator, channelingAnimationName);

    if (ring) ring->CallLater(&VectorScaleTween::Shrink, RING_STAYS);
    boss->SetFacingScale(place);
    const bool hasClip = HasCastClip(info.animator);
    const float flight = hasClip ? info.animator->ClipLength(animationName) : LEAP_WITHOUT_CLIP;
    TweenOptions options;
    if (!leapTweenType.keys.empty()) {
        options.ease = TweenType::animationCurve;
        options.curve = std::make_shared<const Curve>(leapTweenType);
    }
    BossCasts::Move(boss, place, flight, options);

    float waited = 0;
    if (hasClip) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    if (!hasClip) co_await Seconds(flight);
    info.spellTargetLocation = place;  // in the middle of the ring, even if the boss is drawn beside it
    InstantiateAreaSpell(info, areaSpellPrefab);
    if (hasClip) co_await Seconds(flight - waited);
}

vec3 MorgukLeapStunSpellBook::GetTargetPos(vec3 bossPos) const {
    vec3 nearest = bossPos;
    float shortest = std::numeric_limits<float>::max();
    for (const PlayerController* unit : ZemHelper::GetNearByPlayers(SIGHT, bossPos)) {
        const vec3 place = unit->object->Position();
        const float way = BossCasts::SquaredDistance(place, bossPos);
        if (unit->IsSummoner() || way <= TOO_NEAR * TOO_NEAR || way >= shortest) continue;
        nearest = place;
        shortest = way;
    }
    return bossPos + BossCasts::Direction({bossPos.x, 0, bossPos.z}, {nearest.x, 0, nearest.z}) * aimLeapDist;
}

// ---- black holes

Sequence RingMasterBlackHoleSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    const BossCast boss(info);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    boss->ModIsUnitAttackAble(false);
    LastingSound warning(channelingSound);

    vec3 place(0);
    for (int hole = 0; hole < std::max(castBlackHolesCount, 1); ++hole) {
        info.animator->Play(channelingAnimationName);
        if (!spellLocations.empty())
            place = BossCasts::GetMostUnitsPosition(spellLocations, CROWD, place);
        else if (info.target)
            place = info.target->Position();
        info.spellTargetLocation = place;
        const Ref<VectorScaleTween> ring = VectorScaleTween::Draw(&*boss, place, info.areaOfEffect);
        boss->SetFacingScale(place);
        co_await Seconds(channelingTime);

        warning.End();
        if (ring) ring->Shrink();
        CastSpellInfo wide = info;
        wide.areaOfEffect = blackHoleInitialRadius;
        InstantiateAreaSpell(wide, areaSpellPrefab);
        co_await CastBlackHoleSpell(info);
    }
    info.animator->Play(IDLE_ANIMATION);
    co_await Seconds(BETWEEN_LOOKS);
    co_await ActivateBaseSpellBook(info);
    co_await CastChainSpellBook(info, onError);
}

Sequence RingMasterBlackHoleSpellBook::CastBlackHoleSpell(CastSpellInfo info) {
    co_await Seconds(HOLE_OPENS_AFTER);
    float waited = 0;
    if (HasCastClip(info.animator)) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    CastSpellInfo pull;
    pull.spellTargetLocation = info.spellTargetLocation;
    pull.caster = info.caster;
    const BorrowedSpellBook hole = CreateNewSpellBook(blackHoleSpellBookPrefabs);
    if (hole) Start(hole->Activate(pull, nullptr));
    co_await Seconds(info.animator->ClipLength(animationName) - waited);
}

void RingMasterBlackHoleSpellBook::SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) {
    if (spellLocations.empty()) return AreaSpellBook::SetDefaultSpellLocation(info, spell);
    spell.object->Position(info.spellTargetLocation);
}

// ---- waiting for the clones

Sequence RingMasterRangeAreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    const BossCast ringMaster(info);
    ringMaster->ModIsUnitAttackAble(false);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);
    ringMaster->SetFacingScale(BossCasts::SummonerPlace());
    do co_await Seconds(BETWEEN_LOOKS);
    while (BossCasts::GetEnemiesCountBasedOnType(EnemyClassType::Ringmaster_Clone) > 0);
    info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);
    co_await CastChainSpellBook(info, onError);
}
