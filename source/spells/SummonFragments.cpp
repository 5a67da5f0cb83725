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
constexpr int MAX_SPAWN_POSITION_TRIES = 1000;
constexpr float MAX_COPY_DISTANCE_FROM_SUMMONER = 200;
constexpr float MIN_MIRROR_JUMP_DISTANCE = 30;  // minimum distance that the caster moves

/// Spawns a group of enemies at this position. The group is named after `fragment`, the object that wants it.
std::vector<EnemyController*> SpawnEnemiesAt(const Object& fragment, EnemyClassType enemyClass, int amount,
                                             vec3 position) {
    return Backup::SpawnEnemies(Backup::MakeEnemyGroup(fragment, "backup", enemyClass, amount), position);
}

/// Returns the nearest free battle point, or the position itself if there is none.
vec3 FreePositionNear(vec3 position) {
    const BattlePoint* battlePoint = GameController::GetNearestBattlePoint(position, MAX_COPY_DISTANCE_FROM_SUMMONER);
    return battlePoint ? battlePoint->globalPos : position;
}
}  // namespace

/// Spawns enemies. The settings of the spell decide where:
/// - with `castNearCaster`, near the caster, if there is one;
/// - with `castNearTargetPos`, around the position that the spell is aimed at;
/// - otherwise around the Summoner. Without a Summoner, no enemies appear.
Sequence SpawnUnits::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    auto* caster = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    std::vector<EnemyController*> spawnedEnemies;
    if (castNearCaster && info.caster) {
        spawnedEnemies = SpawnEnemiesAt(*object, enemyClass, amountToSpawn, info.caster->Position());
    } else if (castNearTargetPos || SummonerController::summoner) {
        const vec3 centre =
            castNearTargetPos ? info.spellTargetLocation : SummonerController::summoner->object->Position();
        for (vec3 position : GetSpawnPositions(centre))
            for (EnemyController* enemy : SpawnEnemiesAt(*object, enemyClass, /*amount=*/1, position))
                spawnedEnemies.push_back(enemy);
    }

    for (EnemyController* enemy : spawnedEnemies) {
        enemy->enemyDetail.mana = 0;  // the Summoner gains no mana for defeating them
        if (!sameHpPercentWithCaster || !caster) continue;

        // If the caster has 30% of his full health left, for example, the enemy also starts with 30%.
        const auto fullHealth = static_cast<float>(enemy->enemyDetail.Health());
        const auto fullHealthOfCaster = static_cast<float>(caster->enemyDetail.Health());
        const float startHealth = fullHealth * caster->GetCurrentHp() / fullHealthOfCaster;
        enemy->enemyDetail.health = static_cast<int>(startHealth);
    }
}

/// Returns a random position around the centre for each enemy. The positions are at some distance from the centre and
/// from each other, if there is enough room.
std::vector<vec3> SpawnUnits::GetSpawnPositions(vec3 centre) const {
    std::vector<vec3> positions;
    const auto isTooNear = [&](vec3 candidate) {
        const auto isNear = [&](vec3 other) { return distance(candidate, other) < minDistBetweenSpawnAndTargetPos; };
        return isNear(centre) || std::ranges::any_of(positions, isNear);
    };
    for (int i = 0; i < amountToSpawn; ++i) {
        vec3 position;
        int tries = 0;
        do {  // until the position is far enough from the others, or after too many tries
            const vec2 offset = Chance::PointInUnitDisc() * maxRandPosRad;
            position = {centre.x + offset.x, 0, centre.z + offset.y};
        } while (isTooNear(position) && ++tries <= MAX_SPAWN_POSITION_TRIES);
        if (tries > MAX_SPAWN_POSITION_TRIES)
            Log::Warning("breakloop! \"{}\" has no room for all enemies", object->Path());
        positions.push_back(position);
    }
    return positions;
}

/// Places copies of the caster at some of the positions in spawnPositions, and moves the caster to another. So the
/// player does not know which one is real.
Sequence MirrorImage::Activate(CastSpellInfo info) {
    auto* caster = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!caster || spawnPositions.empty() || !SummonerController::summoner) co_return;
    std::vector<vec3> shuffledPositions = spawnPositions;
    ZemHelper::Shuffle(shuffledPositions);
    const vec3 summonerPosition = SummonerController::summoner->object->Position();

    // The copies appear at the first positions of the shuffled list.
    const int copyCount = std::min(amountToSpawn, static_cast<int>(shuffledPositions.size()));
    for (int i = 0; i < copyCount; ++i) {
        const vec3 copyPosition = FreePositionNear(shuffledPositions[static_cast<std::size_t>(i)]);
        for (EnemyController* copy : SpawnEnemiesAt(*object, enemyClass, /*amount=*/1, copyPosition)) {
            copy->SetFacingScale(summonerPosition);
            if (forceCastSpell) CastAtSummoner(*copy);
        }
    }

    // The caster moves to a free place near the last position. If there are no copies, he moves to any position that is
    // far enough from his old one.
    const vec3 oldCasterPosition = info.caster->Position();
    info.caster->Position(GetCasterPos(shuffledPositions, oldCasterPosition));
    caster->UpdateSortingOrder();
    caster->ResetTarget();
    caster->SetFacingScale(summonerPosition);
    caster->ClearSurroundPoints();  // units no longer gather at his old place
    if (teleportAnimator) teleportAnimator->PlayDefault();
}

vec3 MirrorImage::GetCasterPos(const std::vector<vec3>& shuffledPositions, vec3 currentPosition) const {
    if (amountToSpawn > 0) return FreePositionNear(shuffledPositions.back());
    const auto farPosition = std::ranges::find_if(shuffledPositions, [&](vec3 position) {
        return distance(position, currentPosition) > MIN_MIRROR_JUMP_DISTANCE;
    });
    return farPosition == shuffledPositions.end() ? shuffledPositions.back() : *farPosition;
}

/// Makes a copy cast one of its spells at the Summoner.
void MirrorImage::CastAtSummoner(EnemyController& copy) {
    if (!copy.Staff()) return;
    CastSpellInfo info;
    info.caster = copy.object;
    info.target = SummonerController::summoner->object;
    info.animator = copy.Animator();

    // If the copy is already fighting somebody else, this fight ends.
    copy.ResetTarget();
    copy.ClearSurroundPoints();

    copy.Start(copy.DoNewSkill(copy.Staff()->SpellBooks(), info));
}
