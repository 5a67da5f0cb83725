#pragma once

#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "spells/RangeAreaSpellBook.h"

class EnemyController;
class VectorScaleTween;

/// Volleys of projectiles that land in small rings: some on the player's units, the others around the Summoner.
class ElderTrollMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float projectileDamageArea = 10;   // radius in which each projectile does damage
    int bufferedProjectileCount = -1;  // projectiles in each volley; `maxTargetCount` is the total
    std::string projectileSpawnSound;
    float maxWaitTimeBetweenProjectile = 1.5f;
    std::string animAfterCastProjectiles = "Idle";
    int everyNthTurnAimUnits = 2;     // of every N projectiles, one is aimed at a unit
    bool useEffectOnTrigger = false;  // whether each projectile starts at the clip's frame event "effect_on"
    bool showRedCircle = true;
    Curve shootProjectilePace;      // seconds before each projectile, by its index
    bool useCurve = false;          // whether shootProjectilePace is used
    float initProjectilePosX = 40;  // horizontal distance between the start and the landing point

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ElderTrollMultiRangeAreaSpellBook, (RangeAreaSpellBook), projectileDamageArea, bufferedProjectileCount,
             projectileSpawnSound, maxWaitTimeBetweenProjectile, animAfterCastProjectiles, everyNthTurnAimUnits,
             useEffectOnTrigger, showRedCircle, shootProjectilePace, useCurve, initProjectilePosX)

protected:
    struct Shot {
        vec3 landingPosition;
        vec3 facedPosition;
        float maxRingGrowthSeconds;
    };
    /// Returns where the projectiles of one volley land.
    virtual std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const;
    /// Called just before a projectile is thrown. Returns where it lands and where the boss looks.
    virtual Shot NextShot(const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const;

private:
    Sequence ThrowProjectile(CastSpellInfo info, Ref<EnemyController> boss, std::vector<vec3> landingPositions,
                             std::size_t projectileIndex);
    /// Shows the ring of one projectile. The ring grows for `duration` seconds.
    VectorScaleTween* ShowRedCircle(vec3 spellHitLocation, EnemyController* boss, float duration) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};

/// Aims each spear at a random unit, which is chosen when the spear is thrown.
class TrollWarlordFireSpearSpellBook : public ElderTrollMultiRangeAreaSpellBook {
protected:
    std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const override;
    Shot NextShot(const std::vector<vec3>& landingPositions, std::size_t projectileIndex) const override;
    DESCRIBE(TrollWarlordFireSpearSpellBook, (ElderTrollMultiRangeAreaSpellBook))
};

/// Aims at the side of the Summoner where most units stand.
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

/// Single shots. A ring warns of each shot before it is fired.
class BossMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    NESTED_ENUM(MultiRangeAreaType, AimFollower, AimSummonerArea, AimFollowerAndNearby)

    float warningTime = 2.5f;
    std::string channelingAnimationName;
    std::string channelingSoundFx;
    std::string shootAnimation;
    float projectileDamageArea = 10;
    MultiRangeAreaType currentRangeAreaType = MultiRangeAreaType::AimFollower;
    bool projectileInitFromSamePoint = true;  // start above the boss; if false, beside the landing point

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossMultiRangeAreaSpellBook, (RangeAreaSpellBook), warningTime, channelingAnimationName, channelingSoundFx,
             shootAnimation, projectileDamageArea, currentRangeAreaType, projectileInitFromSamePoint)

private:
    Sequence Shoot(CastSpellInfo info, Ref<EnemyController> boss, int shotIndex);
    vec3 GetProjectileHitLocation(const CastSpellInfo& info, int shotIndex) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};
