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
constexpr float CONE_FADE_SECONDS = 0.5f;
constexpr float CHARGE_HIT_DISTANCE_AHEAD = 7;  // distance ahead of the boss at which the charge hits
constexpr float MAX_CHARGE_AIM_DISTANCE_FROM_SUMMONER = 150;
constexpr float CHARGE_SHAKE_INTENSITY = 1, CHARGE_SHAKE_SWING_SECONDS = 0.15f;
constexpr float MIN_SQUARED_CORNER_DISTANCE = 20;
constexpr float MIN_SPIN_OFFSET = 10, MAX_EXTRA_SPIN_OFFSET = 5;

/// Returns a random offset, which is added to the target's position in every frame. So the boss whirls about instead of
/// running straight at the target.
vec3 RandomSpinOffset() {
    const float signX = Chance::IntBelow(0, 2) ? -1.0f : 1.0f;
    const float signZ = Chance::IntBelow(0, 2) ? -1.0f : 1.0f;
    const float extraX = Chance::Between(0, MAX_EXTRA_SPIN_OFFSET), extraZ = Chance::Between(0, MAX_EXTRA_SPIN_OFFSET);
    return {signX * (MIN_SPIN_OFFSET + extraX), 0, signZ * (MIN_SPIN_OFFSET + extraZ)};
}

/// Returns the nearest living follower, or the Summoner if there is none.
PlayerController* GetSpinTarget(vec3 casterPos) {
    const auto squaredDistance = [casterPos](const PlayerController* unit) {
        return BossCasts::SquaredDistance(unit->object->Position(), casterPos);
    };
    const auto isAlive = [](const PlayerController* unit) { return !unit->IsDead(); };
    auto* nearest =
        Helper::WithLowest<PlayerController>(PlayerController::enabledFollowers.All(), squaredDistance, isAlive);
    return nearest ? nearest : SummonerController::summoner.Get();
}
}  // namespace

// ---- charges

/// Charges several times, each time at the follower who is farthest away.
Sequence BossChargeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    for (int i = 0; i < numOfCharges; ++i) {
        if (i > 0) isCoolDowning = false;  // the previous charge has started a cool-down, which would prevent this one
        if (const PlayerController* farthestFollower = ZemHelper::GetFurthestPlayerController(info.caster->Position()))
            info.target = farthestFollower->object;
        co_await ActivateSpell(info, onError);
    }
    co_await CastFollowUpBook(info, onError);
}

/// Performs one charge: the warning, the run and the end clip.
Sequence BossChargeSpellBook::ActivateSpell(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;  // stays empty if the spell has no cool-down
    PreventRecast(recastLock);       // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    const CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);  // nobody can attack him until this function ends
    info.animator->Play(channelingAnimationName);
    const vec3 destination = GetTargetPos(info);
    boss->SetFacingScale(destination);
    co_await WarnOfCharge(boss, destination);
    co_await ChargeTo(info, boss, destination);
    co_await BossCasts::PlayWholeClip(info.animator, chargingEndAnimationName);
    info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    // He stands elsewhere now: he looks for a new target, and units no longer gather where he was.
    boss->ResetTarget();
    boss->ClearSurroundPoints();
}

/// Returns where the charge ends: at a fixed position, or `chargeDist` away in the direction of the target.
vec3 BossChargeSpellBook::GetTargetPos(const CastSpellInfo& info) const {
    if (chargeType == ChargeType::FixedPosition && !fixedPositions.empty()) return Chance::OneOf(fixedPositions);
    const vec3 bossPosition = info.caster->Position();
    const vec3 targetPosition = info.target ? info.target->Position() : info.spellTargetLocation;

    // The boss aims at the free battle point (a place for a fighter) that is nearest to the target. Battle points far
    // from the Summoner do not count.
    const BattlePoint* battlePoint =
        GameController::GetNearestBattlePoint(targetPosition, MAX_CHARGE_AIM_DISTANCE_FROM_SUMMONER);
    vec3 chargeOffset = (battlePoint ? battlePoint->globalPos : targetPosition) - bossPosition;
    if (chargeOffset == vec3(0))  // he is already there, and runs in any direction
        chargeOffset = {Chance::Between(-1, 1), 0, Chance::Between(-1, 1)};
    return bossPosition + BossCasts::Direction(/*from=*/vec3(0), chargeOffset) * chargeDist;
}

/// Waits for `channelingTime` before the charge. Meanwhile a cone can show the player where the boss will run.
Sequence BossChargeSpellBook::WarnOfCharge(Ref<EnemyController> boss, vec3 destination) {
    const bool showsCone = useAimController;
    if (!showsCone) {
        co_await Seconds(channelingTime);
        co_return;
    }
    AimingCone cone(boss, destination);
    co_await Seconds(channelingTime - CONE_FADE_SECONDS);
    cone.FadeOut();
    co_await Seconds(CONE_FADE_SECONDS);
}

/// Runs to the destination, but not farther than `chargeDist`, and hits each unit in the path once.
Sequence BossChargeSpellBook::ChargeTo(CastSpellInfo info, Ref<EnemyController> boss, vec3 destination) {
    if (!chargingAnimation.empty()) info.animator->Play(chargingAnimation);
    const LastingSound chargeSound(chargingSound);
    CameraShake* cameraShake = cameraShakeWhenCharge ? CameraShake::Instance() : nullptr;
    if (cameraShake)
        Start(cameraShake->ShakeTheCamera(CHARGE_SHAKE_INTENSITY, cameraShakeDuration, CHARGE_SHAKE_SWING_SECONDS));

    const vec3 hitOffset = BossCasts::Direction(info.caster->Position(), destination) * CHARGE_HIT_DISTANCE_AHEAD;
    std::vector<Ref<PlayerController>> hitUnits;
    for (float remainingDistance = chargeDist; remainingDistance > 0; co_await NextFrame()) {
        HitUnitsNear(info, info.caster->Position() + hitOffset, hitUnits);  // just ahead of the boss
        const float stepLength = std::min(chargingSpeed * Time::Delta(), remainingDistance);
        remainingDistance -= stepLength;
        const bool hasArrived = BossCasts::StepTowards(destination, stepLength, *boss);
        if (hasArrived) break;
    }
}

/// Hits the player characters near `centre`, except those in `hitUnits`, which this charge has already hit.
void BossChargeSpellBook::HitUnitsNear(const CastSpellInfo& info, vec3 centre,
                                       std::vector<Ref<PlayerController>>& hitUnits) {
    for (PlayerController* unit : ZemHelper::GetNearByPlayers(info.areaOfEffect, centre)) {
        if (std::find(hitUnits.begin(), hitUnits.end(), unit) != hitUnits.end()) continue;
        hitUnits.push_back(unit);
        CastSpellInfo hitInfo = info;
        hitInfo.target = unit->object;
        BaseSpellEffect* effect = InstantiateAndInit(spellEffectPrefab, unit->object);
        if (!effect) continue;
        effect->object->Position(unit->object->Position());
        effect->Start(effect->Activate(hitInfo));
    }
}

// ---- spinning from corner to corner

/// The boss spins from one of the corners `spinToLocations` to the next. Afterwards he is dizzy.
Sequence MorgukSpinAttackDirectionSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);

    // He spins to the nearest corner first, and then from corner to corner in a random direction.
    const int cornerCount = static_cast<int>(spinToLocations.size());
    const bool isForward = ZemHelper::TrueOrFalse(/*percent=*/50);
    int corner = GetNearestPositionIndex(info.caster->Position(), MIN_SQUARED_CORNER_DISTANCE);
    const bool hasCorner = corner >= 0;                   // the index is -1 if there is no corner to spin to
    const int spinCount = hasCorner ? 1 + spinRound : 0;  // the first spin, and `spinRound` more
    for (int spinIndex = 0; spinIndex < spinCount; ++spinIndex) {
        const vec3 nextCorner = spinToLocations[static_cast<std::size_t>(corner)];
        co_await WindUp(info, boss, nextCorner, spinIndex);
        co_await SpinTo(info, boss, nextCorner);
        boss->ForceClearAnimName();  // so that his next clip surely starts
        co_await BossCasts::PlayWholeClip(info.animator, spinAnimationEnd);
        info.animator->Play(IDLE_ANIMATION);

        corner += isForward ? 1 : -1;
        corner = (corner + cornerCount) % cornerCount;  // the last corner is next to the first one
    }

    // The follow-up book makes him dizzy. This does not work on bosses, so he counts as a common enemy for this time.
    boss.SuspendBossImmunity();
    // Units can now attack him. They gather around his battle point, which is a place for a fighter. So that he has
    // one, his target gives up its own.
    BossCasts::ReserveBattlePointOf(info.target, *boss);
    co_await CastFollowUpBook(info, onError);
    boss.RestoreState();  // he counts as a boss again

    co_await ActivateBaseSpellBook(info, /*allowIdleClip=*/false);  // ends the cast, despite its name
}

/// Announces the next spin of the boss:
///
/// - First spin: he plays his wind-up clip once.
/// - Second spin: a cone shows the way. He plays the clip once for this spin, and once for each spin after it.
/// - Later spins: only the cone is shown for a moment, because he has played the clip for these spins already.
Sequence MorgukSpinAttackDirectionSpellBook::WindUp(CastSpellInfo info, Ref<EnemyController> boss, vec3 nextCorner,
                                                    int spinIndex) {
    const bool isFirstSpin = spinIndex == 0, isAfterSecondSpin = spinIndex > 1;
    if (isFirstSpin) {
        const LastingSound windUpSound(channelingSound);
        co_await BossCasts::PlayWholeClip(info.animator, channelingAnimation);
        co_return;
    }

    AimingCone cone(boss, nextCorner);  // fades out when this function ends
    boss->SetFacingScale(nextCorner);
    if (isAfterSecondSpin) {
        co_await Seconds(CONE_FADE_SECONDS);
        co_return;
    }

    const int clipCount = spinRound;  // the number of all spins except the first
    for (int clip = 1; clip <= clipCount; ++clip) {
        const LastingSound windUpSound(channelingSound);
        info.animator->Play(channelingAnimation);
        float secondsToWait = info.animator->ClipLength(channelingAnimation);
        const bool isLastClip = clip == clipCount;
        if (isLastClip) secondsToWait -= CONE_FADE_SECONDS;  // the cone fades out while the clip ends
        co_await Seconds(secondsToWait);
    }
    cone.FadeOut();
    co_await Seconds(CONE_FADE_SECONDS);
}

/// The boss spins to the corner. An area spell around him hits everybody on the way, and ends when he arrives.
Sequence MorgukSpinAttackDirectionSpellBook::SpinTo(CastSpellInfo info, Ref<EnemyController> boss, vec3 corner) {
    boss->ModIsUnitAttackAble(false);                                 // nobody can attack him now
    OnCastingSpellEvent();                                            // plays the sound and tells the listeners
    co_await CoWaitAnimationTriggered(info.animator, animationName);  // until he begins to spin
    InstantiateAreaSpell(info, areaSpellPrefab);
    const OwnedByCast whirlSpell(CurrentAreaSpell());  // ends with this function
    const LastingSound playingSound(spinSound);
    boss->SetFacingScale(corner);
    while (!BossCasts::StepTowards(corner, spinSpeed * Time::Delta(), *boss)) co_await NextFrame();
}

/// Returns the index of the corner nearest to the caster, or -1 if there is none. Leaves out the corner where the
/// caster already is, because he would not have to move.
int MorgukSpinAttackDirectionSpellBook::GetNearestPositionIndex(vec3 casterPos, float minSquaredDistance) const {
    int nearestIndex = -1;
    float shortestSquaredDistance = 0;
    for (std::size_t i = 0; i < spinToLocations.size(); ++i) {
        const float squaredDistance = BossCasts::SquaredDistance(spinToLocations[i], casterPos);
        const bool isAlreadyThere = squaredDistance <= minSquaredDistance;
        const bool isNearest = nearestIndex < 0 || squaredDistance < shortestSquaredDistance;
        if (isAlreadyThere || !isNearest) continue;
        nearestIndex = static_cast<int>(i);
        shortestSquaredDistance = squaredDistance;
    }
    return nearestIndex;
}

// ---- spinning after a unit

/// The boss spins and chases the player's units. Afterwards he is dizzy.
Sequence MorgukSpinAttackSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    CastingBoss boss(info);
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);

    {  // a shrinking ring announces the attack
        const LastingSound windUpSound(channelingSound);
        info.animator->Play(channelingAnimation);
        const Ref<VectorScaleTween> warningRing =
            VectorScaleTween::DrawRing(&*boss, info.caster->Position(), info.areaOfEffect);
        co_await Seconds(channelingTime - VectorScaleTween::RESIZE_SECONDS);
        if (warningRing) warningRing->Shrink();
        co_await Seconds(VectorScaleTween::RESIZE_SECONDS);
    }
    OnCastingSpellEvent();                                            // plays the sound and tells the listeners
    co_await CoWaitAnimationTriggered(info.animator, animationName);  // until he begins to spin

    const Ref<Object> lastTarget = co_await ChaseUnits(info, boss);
    boss->ForceClearAnimName();  // so that his next clip surely starts
    co_await BossCasts::PlayWholeClip(info.animator, spinAnimationEnd);

    // The follow-up book makes him dizzy. This does not work on bosses, so he counts as a common enemy for this time.
    boss.SuspendBossImmunity();
    // Reserve the place of his last target for the boss, so that units can gather around him while he is dizzy.
    BossCasts::ReserveBattlePointOf(lastTarget, *boss);
    co_await CastFollowUpBook(info, onError);
    boss.RestoreState();                                            // he is immune again, and can be attacked
    co_await ActivateBaseSpellBook(info, /*allowIdleClip=*/false);  // ends the cast, despite its name
}

/// The spinning boss chases one unit after the other, faster and faster. Returns the last one.
Answering<Ref<Object>> MorgukSpinAttackSpellBook::ChaseUnits(CastSpellInfo info, Ref<EnemyController> boss) {
    InstantiateAreaSpell(info, areaSpellPrefab);
    const OwnedByCast whirlSpell(CurrentAreaSpell());
    const LastingSound playingSound(spinSound);
    OwnedByCast targetMark;
    Ref<PlayerController> target;
    for (float elapsed = 0; elapsed <= spinDuration; elapsed += Time::Delta()) {
        const vec3 bossPosition = info.caster->Position();
        if (NeedToSwitchTarget(target, bossPosition)) {
            target = GetSpinTarget(bossPosition);
            // A mark shows which unit he chases.
            if (!targetMark.object && markPrefab) targetMark.object = markPrefab->Copy(vec3(0));
            if (targetMark.object) {
                targetMark.object->Parent(target->object, Transform::KeepLocal);
                targetMark.object->LocalPosition(vec3(0));
            }
        }

        const vec3 targetPosition = target->object->Position();
        boss->SetFacingScale(targetPosition);
        const float speedFactor = 1 + Ease(TweenType::easeInOutQuad, elapsed / spinDuration);  // rises from 1 to 2
        BossCasts::StepTowards(targetPosition + RandomSpinOffset(), spinSpeed * speedFactor * Time::Delta(), *boss);
        co_await NextFrame();
    }
    co_return target ? target->object : nullptr;
}

bool MorgukSpinAttackSpellBook::NeedToSwitchTarget(const PlayerController* target, vec3 casterPos) const {
    return !target || target->IsDead() ||
           BossCasts::SquaredDistance(target->object->Position(), casterPos) > targetPlayerRadius * targetPlayerRadius;
}
