#include "spells/SummonFragments.h"

#include <algorithm>

#include "battlefield/BattlePoint.h"
#include "battlefield/GameController.h"
#include "core/ZemHelper.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "spells/BaseStaff.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(SpawnUnits);
DESCRIBED_BEHAVIOUR(MirrorImage);

namespace {
constexpr int MOST_SCATTERINGS = 1000;
constexpr float REACH_OF_PLACES = 200;  // maximum distance of a battle point from the lattice's centre
constexpr float JUMPS_AT_LEAST = 30;    // minimum distance that the caster moves

std::vector<EnemyController*> Spawn(const Object& fragment, EnemyClassType enemyClass, int amount, vec3 place) {
    return Backup::SpawnEnemies(Backup::MakeEnemyGroup(fragment, "backup", enemyClass, amount), place);
}

vec3 FreePlace(vec3 place) {
    const BattlePoint* free = GameController::GetNearestBattlePoint(place, REACH_OF_PLACES);
    return free ? free->globalPos : place;
}
}  // namespace

Sequence SpawnUnits::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    auto* caster = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    std::vector<EnemyController*> called;
    if (castNearCaster && info.caster) {
        called = Spawn(*object, enemyClass, amountToSpawn, info.caster->Position());
    } else if (castNearTargetPos || SummonerController::summoner) {
        const vec3 centre =
            castNearTargetPos ? info.spellTargetLocation : SummonerController::summoner->object->Position();
        for (vec3 place : GetSpawnPositions(centre))
            for (EnemyController* enemy : Spawn(*object, enemyClass, 1, place)) called.push_back(enemy);
    }
    for (EnemyController* enemy : called) {
        enemy->enemyDetail.mana = 0;  // the Summoner gains no mana for them
        if (sameHpPercentWithCaster && caster)
            enemy->enemyDetail.health =
                static_cast<int>(static_cast<float>(enemy->enemyDetail.Health()) * caster->GetCurrentHp() /
                                 static_cast<float>(caster->enemyDetail.Health()));
    }
}

std::vector<vec3> SpawnUnits::GetSpawnPositions(vec3 centre) const {
    std::vector<vec3> places;
    const auto isTooNear = [&](vec3 place) {
        const auto isNear = [&](vec3 other) { return distance(place, other) < minDistBetweenSpawnAndTargetPos; };
        return isNear(centre) || std::ranges::any_of(places, isNear);
    };
    for (int i = 0; i < amountToSpawn; ++i) {
        vec3 place;
        int tries = 0;
        do {
            const vec2 offset = Chance::PointInUnitDisc() * maxRandPosRad;
            place = {centre.x + offset.x, 0, centre.z + offset.y};
        } while (isTooNear(place) && ++tries <= MOST_SCATTERINGS);
        if (tries > MOST_SCATTERINGS) Log::Warning("breakloop! \"{}\" has no room for all of them", object->Path());
        places.push_back(place);
    }
    return places;
}

Sequence MirrorImage::Activate(CastSpellInfo info) {
    auto* caster = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!caster || spawnPositions.empty() || !SummonerController::summoner) co_return;
    std::vector<vec3> places = spawnPositions;
    ZemHelper::Shuffle(places);
    const vec3 summoner = SummonerController::summoner->object->Position();
    const int copies = std::min(amountToSpawn, static_cast<int>(places.size()));
    for (int i = 0; i < copies; ++i)
        for (EnemyController* copy : Spawn(*object, enemyClass, 1, FreePlace(places[static_cast<std::size_t>(i)]))) {
            copy->SetFacingScale(summoner);
            if (forceCastSpell) CastAtSummoner(*copy);
        }
    info.caster->Position(GetCasterPos(places, info.caster->Position()));
    caster->UpdateSortingOrder();
    caster->ResetTarget();
    caster->SetFacingScale(summoner);
    caster->ClearSurroundPoints();
    if (teleportAnimator) teleportAnimator->PlayDefault();
}

vec3 MirrorImage::GetCasterPos(const std::vector<vec3>& shuffled, vec3 from) const {
    if (amountToSpawn > 0) return FreePlace(shuffled.back());
    const auto far = std::ranges::find_if(shuffled, [&](vec3 place) { return distance(place, from) > JUMPS_AT_LEAST; });
    return far == shuffled.end() ? shuffled.back() : *far;
}

void MirrorImage::CastAtSummoner(EnemyController& copy) {
    if (!copy.Staff()) return;
    CastSpellInfo info;
    info.caster = copy.object;
    info.target = SummonerController::summoner->object;
    info.animator = copy.Animator();
    copy.ResetTarget();
    copy.ClearSurroundPoints();
    copy.Start(copy.DoNewSkill(copy.Staff()->SpellBooks(), info));
}
