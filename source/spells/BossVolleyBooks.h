#pragma once

#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "spells/RangeAreaSpellBook.h"

class EnemyController;
class VectorScaleTween;

/// The boss throws volleys of projectiles. Some land on the player's units, the others around the Summoner. A small
/// ring on the ground announces each projectile.
class ElderTrollMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float projectileDamageArea = 10;   // radius in which each projectile does damage, in world units
    int bufferedProjectileCount = -1;  // number of projectiles in each volley; -1: nothing is thrown
    std::string projectileSpawnSound;
    float maxWaitTimeBetweenProjectile = 1.5f;
    std::string animAfterCastProjectiles = "Idle";
    /// If this is 3, every third projectile is aimed at a unit, and the others land around the Summoner.
    int everyNthTurnAimUnits = 2;
    /// If true, each projectile starts at the frame of the boss's clip that is marked with "effect_on". If false, each
    /// projectile starts after a pause.
    bool useEffectOnTrigger = false;
    bool showRedCircle = true;
    /// The pause before each projectile, in seconds. The curve's x is the index of the projectile in its volley. Only
    /// used if `useCurve` is true and `useEffectOnTrigger` is false.
    Curve shootProjectilePace;
    /// If true, `shootProjectilePace` gives the pause before each projectile. If false, this pause is random, between
    /// the length of the boss's clip and maxWaitTimeBetweenProjectile. Ignored if `useEffectOnTrigger` is true.
    bool useCurve = false;
    float initProjectilePosX = 40;  // how far beside its landing point a projectile starts, in world units

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ElderTrollMultiRangeAreaSpellBook, (RangeAreaSpellBook), projectileDamageArea, bufferedProjectileCount,
             projectileSpawnSound, maxWaitTimeBetweenProjectile, animAfterCastProjectiles, everyNthTurnAimUnits,
             useEffectOnTrigger, showRedCircle, shootProjectilePace, useCurve, initProjectilePosX)

protected:
    struct Shot {
        vec3 landingPosition;
        vec3 facedPosition;          // position to which the boss turns
        float maxRingGrowthSeconds;  // the warning ring on the ground grows for at most this many seconds
    };
    /// Returns the landing points of one volley, at most bufferedProjectileCount. One projectile is thrown at each.
    virtual std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const;
    /// Called before each projectile. Returns where this projectile lands and where the boss looks.
    virtual Shot NextShot(const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const;

private:
    Sequence ThrowProjectile(CastSpellInfo info, Ref<EnemyController> boss, std::vector<vec3> landingPositions,
                             std::size_t projectileIndex);
    /// Shows a red ring on the ground where a projectile will land, and returns this ring. The ring grows for
    /// `duration` seconds.
    VectorScaleTween* ShowRedCircle(vec3 spellHitLocation, EnemyController* boss, float duration) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};

/// Volleys of spears. Each spear is aimed at a random unit, which is chosen shortly before the spear is thrown.
class TrollWarlordFireSpearSpellBook : public ElderTrollMultiRangeAreaSpellBook {
protected:
    std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const override;
    Shot NextShot(const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const override;
    DESCRIBE(TrollWarlordFireSpearSpellBook, (ElderTrollMultiRangeAreaSpellBook))
};

/// Volleys of projectiles. Each volley is aimed at the place near the Summoner where most of the player's units stand.
class WorzulMultiRangeAreaSpellBook : public ElderTrollMultiRangeAreaSpellBook {
public:
    std::vector<vec3> dirs{{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1},
                           {0, 0, 1}, {1, 0, 0},  {0, 0, -1}, {-1, 0, 0}};
    float distAwayFromSummoner = 20;

    DESCRIBE(WorzulMultiRangeAreaSpellBook, (ElderTrollMultiRangeAreaSpellBook), dirs, distAwayFromSummoner)

protected:
    std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const override;

private:
    bool IsSpellLocationsStack(const std::vector<vec3>& spellHitLocations, vec3 position) const;
};

/// The boss fires single shots. A ring on the ground warns of each shot before it is fired.
class BossMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    NESTED_ENUM(MultiRangeAreaType, AimFollower, AimSummonerArea, AimFollowerAndNearby)

    float warningTime = 2.5f;
    std::string channelingAnimationName;
    std::string channelingSoundFx;
    std::string shootAnimation;
    float projectileDamageArea = 10;
    MultiRangeAreaType currentRangeAreaType = MultiRangeAreaType::AimFollower;
    /// If true, all shots start above the boss. If false, each shot starts high above the ground, beside its landing
    /// point.
    bool projectileInitFromSamePoint = true;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossMultiRangeAreaSpellBook, (RangeAreaSpellBook), warningTime, channelingAnimationName, channelingSoundFx,
             shootAnimation, projectileDamageArea, currentRangeAreaType, projectileInitFromSamePoint)

private:
    Sequence Shoot(CastSpellInfo info, Ref<EnemyController> boss, int shotIndex);
    vec3 GetProjectileHitLocation(const CastSpellInfo& info, int shotIndex) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};
