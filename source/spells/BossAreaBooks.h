#pragma once

#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "spells/AreaSpellBook.h"

class EnemyController;

/// A boss draws breath while a ring, or a cone for a wave, shows where his blow will land.
class BossAreaSpellBook : public AreaSpellBook {
public:
    bool targetSummoner = false;
    bool ableToAttack = true;  // he can be struck meanwhile
    float channelingTime = 4;
    std::string channelingAnimationName;
    std::string channelingSound;
    bool cameraShake = false;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossAreaSpellBook, (AreaSpellBook), targetSummoner, ableToAttack, channelingTime, channelingAnimationName,
             channelingSound, cameraShake)

private:
    Sequence Warn(CastSpellInfo info, Ref<EnemyController> boss);
};

/// Leap after leap to whoever is nearest.
class MorgukLeapStunSpellBook : public BossAreaSpellBook {
public:
    float aimLeapDist = 40;
    Curve leapTweenType;
    int totalJumpRound = 5;
    std::vector<vec3> spellLocations;
    bool isPowerfulVersion = false;  // he needs no breath for every other leap

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MorgukLeapStunSpellBook, (BossAreaSpellBook), aimLeapDist, leapTweenType, totalJumpRound, spellLocations,
             isPowerfulVersion)

private:
    Sequence Leap(CastSpellInfo info, Ref<EnemyController> boss, bool drawsBreath);
    vec3 GetTargetPos(vec3 bossPos) const;
};

/// Black holes, one after the other, where most of the player's characters stand.
class RingMasterBlackHoleSpellBook : public BossAreaSpellBook {
public:
    float blackHoleInitialRadius = 200;
    Ref<BaseSpellBook> blackHoleSpellBookPrefabs;  // opens one
    std::vector<vec3> spellLocations;
    int castBlackHolesCount = 4;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterBlackHoleSpellBook, (BossAreaSpellBook), blackHoleInitialRadius, blackHoleSpellBookPrefabs,
             spellLocations, castBlackHolesCount)

protected:
    void SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) override;

private:
    Sequence CastBlackHoleSpell(CastSpellInfo info);
};

/// He watches, and nobody can strike him, until his copies are gone.
class RingMasterRangeAreaSpellBook : public AreaSpellBook {
public:
    std::string projectileSpawnSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterRangeAreaSpellBook, (AreaSpellBook), projectileSpawnSound)
};
