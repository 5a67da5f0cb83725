#include "spells/BossRushBooks.h"

#include <algorithm>

#include "battlefield/BattlePoint.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/CameraShake.h"
#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "core/LastingSound.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Registry.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/BossCast.h"
#include "spells/VectorScaleTween.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BossChargeSpellBook);
DESCRIBED_BEHAVIOUR(MorgukSpinAttackDirectionSpellBook);
DESCRIBED_BEHAVIOUR(MorgukSpinAttackSpellBook);

namespace {
constexpr float CONE_FADES = 0.5f;
constexpr float CASTER_SPELL_DIR_FORWARD_OFFSET = 7;  // distance ahead of the boss at which the charge hits
constexpr float REACH_OF_RUSH = 150;
constexpr float RUSH_SHAKE = 1, RUSH_SWING = 0.15f;
constexpr float SQUARED_NEAR_CORNER = 20;
constexpr float LEAST_ASIDE = 10, MORE_ASIDE = 5;

/// Returns a random offset from the target. It changes in every frame, so that the boss whirls about.
vec3 GetSpinAimPosOffSet() {
    const float x = Chance::IntBelow(0, 2) ? -1.0f : 1.0f;
    const float z = Chance::IntBelow(0, 2) ? -1.0f : 1.0f;
    const float a = Chance::Between(0, MORE_ASIDE), b = Chance::Between(0, MORE_ASIDE);
    return {x * (LEAST_ASIDE + a), 0, z * (LEAST_ASIDE + b)};
}

/// Returns the nearest living follower, or the Summoner if there is none.
PlayerController* GetSpinTarget(vec3 casterPos) {
    const auto way = [casterPos](const PlayerController* unit) {
        return BossCasts::SquaredDistance(unit->object->Position(), casterPos);
    };
    const auto lives = [](const PlayerController* unit) { return !unit->IsDead(); };
    auto* nearest = Helper::WithLowest<PlayerController>(PlayerController::enabledFollowers.All(), way, lives);
    return nearest ? nearest : SummonerController::summoner.Get();
}
}  // namespace

// ---- charges

Sequence BossChargeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    for (int i = 0; i < numOfCharges; ++i) {
        if (i > 0) isCoolDowning = false;
        if (const PlayerController* unit = ZemHelper::GetFurthestPlayerController(info.caster->Position()))
            info.target = unit->object;
        co_await ActivateSpell(info, onError);
    }
    co_await CastChainSpellBook(info, onError);
}

Sequence BossChargeSpellBook::ActivateSpell(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);
    const BossCast boss(info);
    boss->ModIsUnitAttackAble(false);
    info.animator->Play(channelingAnimationName);
    const vec3 end = GetTargetPos(info);
    boss->SetFacingScale(end);
    co_await Aim(boss, end);
    co_await Run(info, boss, end);
    co_await BossCasts::PlayThrough(info.animator, chargingEndAnimationName);
    info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);
    boss->ResetTarget();
    boss->ClearSurroundPoints();
}

vec3 BossChargeSpellBook::GetTargetPos(const CastSpellInfo& info) const {
    if (chargeType == ChargeType::FixedPosition && !fixedPositions.empty()) return Chance::OneOf(fixedPositions);
    const vec3 from = info.caster->Position();
    const vec3 target = info.target ? info.target->Position() : info.spellTargetLocation;
    const BattlePoint* place = GameController::GetNearestBattlePoint(target, REACH_OF_RUSH);
    vec3 way = (place ? place->globalPos : target) - from;
    if (way == vec3(0)) way = {Chance::Between(-1, 1), 0, Chance::Between(-1, 1)};
    return from + BossCasts::Direction(vec3(0), way) * chargeDist;
}

Sequence BossChargeSpellBook::Aim(Ref<EnemyController> boss, vec3 end) {
    if (!useAimController) {
        co_await Seconds(channelingTime);
        co_return;
    }
    AimingCone cone(boss, end);
    co_await Seconds(channelingTime - CONE_FADES);
    cone.FadeOut();
    co_await Seconds(CONE_FADES);
}

Sequence BossChargeSpellBook::Run(CastSpellInfo info, Ref<EnemyController> boss, vec3 end) {
    if (!chargingAnimation.empty()) info.animator->Play(chargingAnimation);
    const LastingSound charge(chargingSound);
    CameraShake* camera = cameraShakeWhenCharge ? CameraShake::Instance() : nullptr;
    if (camera) Start(camera->ShakeTheCamera(RUSH_SHAKE, cameraShakeDuration, RUSH_SWING));

    const vec3 ahead = BossCasts::Direction(info.caster->Position(), end) * CASTER_SPELL_DIR_FORWARD_OFFSET;
    std::vector<Ref<PlayerController>> struck;
    for (float left = chargeDist; left > 0; co_await NextFrame()) {
        StrikeWhoeverIsNear(info, info.caster->Position() + ahead, struck);
        const float step = std::min(chargingSpeed * Time::Delta(), left);
        left -= step;
        if (BossCasts::StepTo(end, step, *boss)) break;
    }
}

void BossChargeSpellBook::StrikeWhoeverIsNear(const CastSpellInfo& info, vec3 middle,
                                              std::vector<Ref<PlayerController>>& struck) {
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(info.areaOfEffect, middle)) {
        if (std::find(struck.begin(), struck.end(), unit) != struck.end()) continue;
        struck.push_back(unit);
        CastSpellInfo one = info;
        one.target = unit->object;
        BaseSpellEffect* effect = InstantiateAndInit(spellEffectPrefab, unit->object);
        if (!effect) continue;
        effect->object->Position(unit->object->Position());
        effect->Start(effect->Activate(one));
    }
}

// ---- spinning from corner to corner

Sequence MorgukSpinAttackDirectionSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);

    const int corners = static_cast<int>(spinToLocations.size());
    const int step = ZemHelper::TrueOrFalse(50) ? 1 : corners - 1;
    int corner = GetNearestPositionIndex(info.caster->Position(), SQUARED_NEAR_CORNER);
    for (int round = -1; round < spinRound && corner >= 0; ++round) {
        const vec3 end = spinToLocations[static_cast<std::size_t>(corner)];
        co_await WindUp(info, boss, end, round);
        co_await SpinTo(info, boss, end);
        boss->ForceClearAnimName();
        co_await BossCasts::PlayThrough(info.animator, spinAnimationEnd);
        info.animator->Play(IDLE_ANIMATION);
        corner = (corner + step) % corners;
    }
    boss.BeNoBoss();
    BossCasts::TakePlaceOf(info.target, *boss);
    co_await CastChainSpellBook(info, onError);
    boss.GiveBack();
    co_await ActivateBaseSpellBook(info, false);
}

Sequence MorgukSpinAttackDirectionSpellBook::WindUp(CastSpellInfo info, Ref<EnemyController> boss, vec3 end,
                                                    int round) {
    if (round < 0) {
        const LastingSound windUp(channelingSound);
        co_await BossCasts::PlayThrough(info.animator, channelingAnimation);
        co_return;
    }
    AimingCone cone(boss, end);
    boss->SetFacingScale(end);
    if (round > 0) {
        co_await Seconds(CONE_FADES);
        co_return;
    }
    for (int left = spinRound; left > 0; --left) {
        const LastingSound windUp(channelingSound);
        info.animator->Play(channelingAnimation);
        const float fading = left > 1 ? 0 : CONE_FADES;
        co_await Seconds(info.animator->ClipLength(channelingAnimation) - fading);
    }
    cone.FadeOut();
    co_await Seconds(CONE_FADES);
}

Sequence MorgukSpinAttackDirectionSpellBook::SpinTo(CastSpellInfo info, Ref<EnemyController> boss, vec3 end) {
    boss->ModIsUnitAttackAble(false);
    OnCastingSpellEvent();
    co_await CoWaitAnimationTriggered(info.animator, animationName);
    InstantiateAreaSpell(info, areaSpellPrefab);
    const EndsWithCast whirl(CurrentAreaSpell());
    const LastingSound spin(spinSound);
    boss->SetFacingScale(end);
    while (!BossCasts::StepTo(end, spinSpeed * Time::Delta(), *boss)) co_await NextFrame();
}

int MorgukSpinAttackDirectionSpellBook::GetNearestPositionIndex(vec3 casterPos, float tolerateDist) const {
    int nearest = -1;
    float shortest = 0;
    for (std::size_t i = 0; i < spinToLocations.size(); ++i) {
        const float way = BossCasts::SquaredDistance(spinToLocations[i], casterPos);
        if (way <= tolerateDist || (nearest >= 0 && way >= shortest)) continue;
        nearest = static_cast<int>(i);
        shortest = way;
    }
    return nearest;
}

// ---- spinning after a unit

Sequence MorgukSpinAttackSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    BossCast boss(info);
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    if (delay > 0) co_await Seconds(delay);

    {
        const LastingSound windUp(channelingSound);
        info.animator->Play(channelingAnimation);
        const Ref<VectorScaleTween> ring = VectorScaleTween::Draw(&*boss, info.caster->Position(), info.areaOfEffect);
        co_await Seconds(channelingTime - VectorScaleTween::USUAL_TIME);
        if (ring) ring->Shrink();
        co_await Seconds(VectorScaleTween::USUAL_TIME);
    }
    OnCastingSpellEvent();
    co_await CoWaitAnimationTriggered(info.animator, animationName);

    const Ref<Object> hunted = co_await Hunt(info, boss);
    boss->ForceClearAnimName();
    co_await BossCasts::PlayThrough(info.animator, spinAnimationEnd);
    boss.BeNoBoss();
    BossCasts::TakePlaceOf(hunted, *boss);
    co_await CastChainSpellBook(info, onError);
    boss.GiveBack();
    co_await ActivateBaseSpellBook(info, false);
}

Answering<Ref<Object>> MorgukSpinAttackSpellBook::Hunt(CastSpellInfo info, Ref<EnemyController> boss) {
    InstantiateAreaSpell(info, areaSpellPrefab);
    const EndsWithCast whirl(CurrentAreaSpell());
    const LastingSound spin(spinSound);
    EndsWithCast mark;
    Ref<PlayerController> target;
    for (float time = 0; time <= spinDuration; time += Time::Delta()) {
        const vec3 from = info.caster->Position();
        if (NeedToSwitchTarget(target, from)) {
            target = GetSpinTarget(from);
            if (!mark.thing && markPrefab) mark.thing = markPrefab->Copy(vec3(0));
            if (mark.thing) {
                mark.thing->Parent(target->object, Transform::KeepLocal);
                mark.thing->LocalPosition(vec3(0));
            }
        }
        const vec3 place = target->object->Position();
        boss->SetFacingScale(place);
        const float faster = 1 + Ease(TweenType::easeInOutQuad, time / spinDuration);
        BossCasts::StepTo(place + GetSpinAimPosOffSet(), spinSpeed * faster * Time::Delta(), *boss);
        co_await NextFrame();
    }
    co_return target ? target->object : nullptr;
}

bool MorgukSpinAttackSpellBook::NeedToSwitchTarget(const PlayerController* target, vec3 casterPos) const {
    return !target || target->IsDead() ||
           BossCasts::SquaredDistance(target->object->Position(), casterPos) > targetPlayerRadius * targetPlayerRadius;
}
