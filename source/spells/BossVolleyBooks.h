#pragma once

#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "spells/RangeAreaSpellBook.h"

class EnemyController;
class VectorScaleTween;

/// Volleys of things that fall on small rings: some on the player's units, the others round the Summoner.
class ElderTrollMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float projectileDamageArea = 10;   // of each
    int bufferedProjectileCount = -1;  // of one volley; `maxTargetCount` are thrown in all
    std::string projectileSpawnSound;
    float maxWaitTimeBetweenProjectile = 1.5f;
    std::string animAfterCastProjectiles = "Idle";
    int everyNthTurnAimUnits = 2;
    bool useEffectOnTrigger = false;  // each leaves at the moment of the clip
    bool showRedCircle = true;
    Curve shootProjectilePace;  // the pause before each, by its number
    bool useCurve = false;
    float initProjectilePosX = 40;  // it comes from so far beside where it lands

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ElderTrollMultiRangeAreaSpellBook, (RangeAreaSpellBook), projectileDamageArea, bufferedProjectileCount,
             projectileSpawnSound, maxWaitTimeBetweenProjectile, animAfterCastProjectiles, everyNthTurnAimUnits,
             useEffectOnTrigger, showRedCircle, shootProjectilePace, useCurve, initProjectilePosX)

protected:
    struct Shot {
        vec3 place;
        vec3 faces;       // where he looks
        float ringGrows;  // seconds, at most
    };
    /// Where the shots of one volley fall.
    virtual std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const;
    /// Asked when it is about to leave.
    virtual Shot NextShot(const std::vector<vec3>& places, std::size_t number) const;

private:
    Sequence Throw(CastSpellInfo info, Ref<EnemyController> boss, std::vector<vec3> places, std::size_t number);
    /// Warns of one shot, and grows for so long.
    VectorScaleTween* ShowRedCircle(vec3 spellHitLocation, EnemyController* boss, float duration) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};

/// Each spear is for somebody who is drawn when it is thrown.
class TrollWarlordFireSpearSpellBook : public ElderTrollMultiRangeAreaSpellBook {
protected:
    std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const override;
    Shot NextShot(const std::vector<vec3>& places, std::size_t number) const override;
    DESCRIBE(TrollWarlordFireSpearSpellBook, (ElderTrollMultiRangeAreaSpellBook))
};

/// Aims at the side of the Summoner where most of his people stand.
class WorzulMultiRangeAreaSpellBook : public ElderTrollMultiRangeAreaSpellBook {
public:
    std::vector<vec3> dirs{{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1},
                           {0, 0, 1}, {1, 0, 0},  {0, 0, -1}, {-1, 0, 0}};
    float distAwayFromSummoner = 20;

    DESCRIBE(WorzulMultiRangeAreaSpellBook, (ElderTrollMultiRangeAreaSpellBook), dirs, distAwayFromSummoner)

protected:
    std::vector<vec3> GetSpellHitLocations(const CastSpellInfo& info) const override;

private:
    bool IsSpellLocationsStack(const std::vector<vec3>& spellHitLocations, vec3 place) const;
};

/// Shot after shot, each with a ring that warns for a while before it is fired.
class BossMultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    NESTED_ENUM(MultiRangeAreaType, AimFollower, AimSummonerArea, AimFollowerAndNearby)

    float warningTime = 2.5f;
    std::string channelingAnimationName;
    std::string channelingSoundFx;
    std::string shootAnimation;
    float projectileDamageArea = 10;
    MultiRangeAreaType currentRangeAreaType = MultiRangeAreaType::AimFollower;
    bool projectileInitFromSamePoint = true;  // from above him, not from beside where it lands

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossMultiRangeAreaSpellBook, (RangeAreaSpellBook), warningTime, channelingAnimationName, channelingSoundFx,
             shootAnimation, projectileDamageArea, currentRangeAreaType, projectileInitFromSamePoint)

private:
    Sequence Shoot(CastSpellInfo info, Ref<EnemyController> boss, int number);
    vec3 GetProjectileHitLocation(const CastSpellInfo& info, int number) const;
    vec3 GetProjecileInitPos(const CastSpellInfo& info) const;
};
