#pragma once

#include <vector>

#include "records/ClassAndSkill.h"
#include "spells/MagicFragment.h"

class EnemyController;

/// Spawns enemies: near the caster if `castNearCaster` is true, around the spell's target position if
/// `castNearTargetPos` is true, and otherwise around the Summoner.
class SpawnUnits : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Returns a random position around the centre for each enemy. The positions are at some distance from the centre
    /// and from each other.
    std::vector<vec3> GetSpawnPositions(vec3 centre) const;

    EnemyClassType enemyClass{};
    int amountToSpawn = 0;
    float minDistBetweenSpawnAndTargetPos = 15;
    float maxRandPosRad = 40;
    bool castNearCaster = false;
    bool castNearTargetPos = false;
    bool sameHpPercentWithCaster = false;
    DESCRIBE(SpawnUnits, (MagicFragment), enemyClass, amountToSpawn, minDistBetweenSpawnAndTargetPos, maxRandPosRad,
             castNearCaster, castNearTargetPos, sameHpPercentWithCaster)
};

/// Places copies of the caster at some of the positions in spawnPositions, and moves the caster to another. So the
/// player does not know which one is real.
class MirrorImage : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Returns the new position of the caster. If he has copies, this is a free place near the last of
    /// `shuffledPositions`. Without copies, it is a position far away from `currentPosition`, if there is one.
    vec3 GetCasterPos(const std::vector<vec3>& shuffledPositions, vec3 currentPosition) const;
    /// Makes a copy cast one of its spells at the Summoner.
    static void CastAtSummoner(EnemyController& copy);

    EnemyClassType enemyClass{};
    std::vector<vec3> spawnPositions;
    int amountToSpawn = 3;
    Ref<AnimatedSprite> teleportAnimator;
    bool forceCastSpell = false;  // whether the copies cast a spell at once
    DESCRIBE(MirrorImage, (MagicFragment), enemyClass, spawnPositions, amountToSpawn, teleportAnimator, forceCastSpell)
};
