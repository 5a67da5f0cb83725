#include "spells/MovementFragments.h"

#include "battlefield/BattlePoint.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/GameController.h"
#include "battlefield/UnitInterfaces.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/BossCast.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Blackhole);
DESCRIBED_BEHAVIOUR(Teleport);

namespace {
constexpr float MAX_PULL_JITTER = 2;
// Characters are only moved to battle points within these distances from the Summoner. At present, no battle point is
// within the first distance, so black holes move nobody to her side.
constexpr float MAX_CATCH_DISTANCE_FROM_SUMMONER = 5, MAX_TELEPORT_DISTANCE_FROM_SUMMONER = 150;
constexpr float MIN_TELEPORT_DISTANCE = 30;  // from the Summoner and from the old position
constexpr int MAX_TELEPORT_TRIES = 1000;

vec3 NearestFreeBattlePointPosition(vec3 position) {
    const BattlePoint* battlePoint =
        GameController::GetNearestBattlePoint(position, MAX_TELEPORT_DISTANCE_FROM_SUMMONER);
    return battlePoint ? battlePoint->globalPos : position;
}
/// Moves the value away from 0.
float IncreaseMagnitude(float offset, float minMagnitude) {
    return offset < 0 ? offset - minMagnitude : offset + minMagnitude;
}
}  // namespace

/// Pulls the target towards the centre of the spell, or pushes it away. Bosses and the Summoner are not moved.
Sequence Blackhole::Activate(CastSpellInfo info) {
    auto* character = info.target ? info.target->Get<IUnitWithMainSprite>() : nullptr;
    if (!character || character->GetIsBoss() || info.target->Get<SummonerController>()) co_return;
    const Ref<Object> centreObject = info.currentSpell ? info.currentSpell->object : info.caster.Get();
    for (const float endTime = Time::Now() + duration; Time::Now() <= endTime && centreObject && info.target;
         co_await NextFrame()) {
        const vec3 centre = centreObject->Position(), position = info.target->Position();
        // The direction changes a little in each frame, so the target trembles.
        const vec3 jitteredCentre = centre + vec3(Chance::Between(-MAX_PULL_JITTER, MAX_PULL_JITTER), 0,
                                                  Chance::Between(-MAX_PULL_JITTER, MAX_PULL_JITTER));
        const vec3 direction =
            reverse ? BossCasts::Direction(jitteredCentre, position) : BossCasts::Direction(position, jitteredCentre);
        const float speed = GetSuctionPower(centre, position, info.areaOfEffect);
        info.target->Position(position + direction * speed * Time::Delta());

        // If a place for a fighter is free right beside the Summoner, the target is thrown there.
        const BattlePoint* placeBesideSummoner =
            GameController::GetNearestBattlePoint(info.target->Position(), MAX_CATCH_DISTANCE_FROM_SUMMONER);
        if (placeBesideSummoner) info.target->Position(placeBesideSummoner->globalPos);
        info.target->Get<IUnitWithMainSprite>()->UpdateSortingOrder();  // characters in front hide those behind
    }
}

float Blackhole::GetSuctionPower(vec3 centre, vec3 position, float areaOfEffect) const {
    return suctionPower * gravityCurve.At((areaOfEffect - distance(centre, position)) / areaOfEffect);
}

/// Moves the caster next to the farthest follower, to one of the fixed positions, to a random one near the Summoner, or
/// to `teleportLocation`.
Sequence Teleport::Activate(CastSpellInfo info) {
    auto* enemy = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!enemy || !SummonerController::summoner) co_return;
    const vec3 casterPosition = info.caster->Position();
    const vec3 summonerPosition = SummonerController::summoner->object->Position();
    const bool goesToFarthestFollower = useCastSpellInfoTarget;  // the member's name is misleading
    // Before the caster moves, it turns to the present target of the cast, or to the Summoner. The farthest follower
    // only becomes the target below.
    const vec3 facedPosition = goesToFarthestFollower && info.target ? info.target->Position() : summonerPosition;
    enemy->ResetTarget();
    enemy->SetFacingScale(facedPosition);
    enemy->ClearSurroundPoints();  // units no longer gather at its old place

    vec3 destination = teleportLocation;
    if (goesToFarthestFollower) {  // and makes this follower the target of the cast
        const PlayerController* target = ZemHelper::GetFurthestPlayerController(casterPosition);
        if (!target) target = SummonerController::summoner;
        destination = NearestFreeBattlePointPosition(RandomPositionAround(target->object->Position()));
        if (auto* effect = object->GetAbove<BaseSpellEffect>()) effect->CastSpellInfo().target = target->object;
    } else if (!fixedTeleportLocations.empty()) {
        destination = NearestFreeBattlePointPosition(Chance::OneOf(fixedTeleportLocations));
    } else if (randomPosRad != 0) {
        // At some distance from the Summoner and from the caster's old place, if the tries suffice.
        destination = RandomPositionAround(summonerPosition);
        for (int i = 0; i < MAX_TELEPORT_TRIES; ++i) {
            const bool isTooNear = distance(destination, summonerPosition) < MIN_TELEPORT_DISTANCE ||
                                   distance(destination, casterPosition) < MIN_TELEPORT_DISTANCE;
            if (!isTooNear) break;
            destination = RandomPositionAround(summonerPosition);
        }
        destination = NearestFreeBattlePointPosition(destination);
    }
    info.caster->Position(destination);
    enemy->UpdateSortingOrder();
    if (teleportAnimator) teleportAnimator->PlayDefault();
}

vec3 Teleport::RandomPositionAround(vec3 centre) const {
    const vec2 offset = Chance::PointInUnitDisc() * randomPosRad;
    return centre + vec3(IncreaseMagnitude(offset.x, minRandomPosRad), 0, IncreaseMagnitude(offset.y, minRandomPosRad));
}
