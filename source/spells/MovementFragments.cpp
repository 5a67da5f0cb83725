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
constexpr float JITTER = 2;
constexpr float REACH_OF_SUCTION = 5, REACH_OF_TELEPORT = 150;  // maximum distance from the lattice's centre
constexpr float TELEPORTS_AT_LEAST = 30;                        // distance from the Summoner and from the old position
constexpr int MOST_TELEPORTS = 1000;

vec3 GetBattlePoint(vec3 place) {
    const BattlePoint* free = GameController::GetNearestBattlePoint(place, REACH_OF_TELEPORT);
    return free ? free->globalPos : place;
}
float OnItsSide(float offset, float atLeast) { return offset < 0 ? offset - atLeast : offset + atLeast; }
}  // namespace

Sequence Blackhole::Activate(CastSpellInfo info) {
    auto* unit = info.target ? info.target->Get<IUnitWithMainSprite>() : nullptr;
    if (!unit || unit->GetIsBoss() || info.target->Get<SummonerController>()) co_return;
    const Ref<Object> middle = info.currentSpell ? info.currentSpell->object : info.caster.Get();
    for (const float last = Time::Now() + duration; Time::Now() <= last && middle && info.target;
         co_await NextFrame()) {
        const vec3 centre = middle->Position(), place = info.target->Position();
        const vec3 aim = centre + vec3(Chance::Between(-JITTER, JITTER), 0, Chance::Between(-JITTER, JITTER));
        const vec3 way = reverse ? BossCasts::Direction(aim, place) : BossCasts::Direction(place, aim);
        info.target->Position(place + way * GetSuctionPower(centre, place, info.areaOfEffect) * Time::Delta());
        if (const BattlePoint* free = GameController::GetNearestBattlePoint(info.target->Position(), REACH_OF_SUCTION))
            info.target->Position(free->globalPos);
        info.target->Get<IUnitWithMainSprite>()->UpdateSortingOrder();
    }
}

float Blackhole::GetSuctionPower(vec3 centre, vec3 place, float areaOfEffect) const {
    return suctionPower * gravityCurve.At((areaOfEffect - distance(centre, place)) / areaOfEffect);
}

Sequence Teleport::Activate(CastSpellInfo info) {
    auto* enemy = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!enemy || !SummonerController::summoner) co_return;
    const vec3 from = info.caster->Position();
    const vec3 summoner = SummonerController::summoner->object->Position();
    const vec3 lookAt = useCastSpellInfoTarget && info.target ? info.target->Position() : summoner;
    enemy->ResetTarget();
    enemy->SetFacingScale(lookAt);
    enemy->ClearSurroundPoints();

    vec3 place = teleportLocation;
    if (useCastSpellInfoTarget) {
        const PlayerController* target = ZemHelper::GetFurthestPlayerController(from);
        if (!target) target = SummonerController::summoner;
        place = GetBattlePoint(RandomPlace(target->object->Position()));
        if (auto* effect = object->GetAbove<BaseSpellEffect>()) effect->CastSpellInfo().target = target->object;
    } else if (!fixedTeleportLocations.empty()) {
        place = GetBattlePoint(Chance::OneOf(fixedTeleportLocations));
    } else if (randomPosRad != 0) {
        place = RandomPlace(summoner);
        for (int i = 0; i < MOST_TELEPORTS &&
                        (distance(place, summoner) < TELEPORTS_AT_LEAST || distance(place, from) < TELEPORTS_AT_LEAST);
             ++i)
            place = RandomPlace(summoner);
        place = GetBattlePoint(place);
    }
    info.caster->Position(place);
    enemy->UpdateSortingOrder();
    if (teleportAnimator) teleportAnimator->PlayDefault();
}

vec3 Teleport::RandomPlace(vec3 centre) const {
    const vec2 offset = Chance::PointInUnitDisc() * randomPosRad;
    return centre + vec3(OnItsSide(offset.x, minRandomPosRad), 0, OnItsSide(offset.y, minRandomPosRad));
}
