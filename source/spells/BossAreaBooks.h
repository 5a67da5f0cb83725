#pragma once

#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "spells/AreaSpellBook.h"

class EnemyController;

/// An area spell of a boss. While he prepares the spell, a ring on the ground shows which area it will hit. If the
/// spell is a wave, a cone is shown instead.
class BossAreaSpellBook : public AreaSpellBook {
public:
    bool targetSummoner = false;
    bool ableToAttack = true;  // whether units can attack the boss while he casts the spell
    float channelingTime = 4;
    std::string channelingAnimationName;
    std::string channelingSound;
    bool cameraShake = false;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossAreaSpellBook, (AreaSpellBook), targetSummoner, ableToAttack, channelingTime, channelingAnimationName,
             channelingSound, cameraShake)

private:
    Sequence ShowWarning(CastSpellInfo info, Ref<EnemyController> boss);
};

/// The boss leaps several times, each time towards the nearest unit. The area spell takes effect where he lands.
class MorgukLeapStunSpellBook : public BossAreaSpellBook {
public:
    float aimLeapDist = 40;
    Curve leapTweenType;
    int totalJumpRound = 5;
    std::vector<vec3> spellLocations;
    bool isPowerfulVersion = false;  // if true, the boss plays channelingAnimationName only before every other leap

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MorgukLeapStunSpellBook, (BossAreaSpellBook), aimLeapDist, leapTweenType, totalJumpRound, spellLocations,
             isPowerfulVersion)

private:
    Sequence Leap(CastSpellInfo info, Ref<EnemyController> boss, bool playsWindUp);
    /// Returns where the boss lands: `aimLeapDist` away from him, in the direction of the nearest unit.
    vec3 GetTargetPos(vec3 bossPos) const;
};

/// The boss creates several black holes, one after the other. For each hole, he chooses the place in `spellLocations`
/// where most of the player's characters stand.
class RingMasterBlackHoleSpellBook : public BossAreaSpellBook {
public:
    float blackHoleInitialRadius = 200;
    Ref<BaseSpellBook> blackHoleSpellBookPrefabs;  // template of the spell that pulls units into a black hole
    std::vector<vec3> spellLocations;
    int castBlackHolesCount = 4;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterBlackHoleSpellBook, (BossAreaSpellBook), blackHoleInitialRadius, blackHoleSpellBookPrefabs,
             spellLocations, castBlackHolesCount)

protected:
    void SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) override;

private:
    /// After a short delay, casts the spell that pulls units into a black hole. Then waits until the boss's animation
    /// has ended.
    Sequence CastBlackHoleSpell(CastSpellInfo info);
};

/// The boss waits until all of his clones are defeated. Meanwhile he cannot be attacked. The name is misleading: this
/// spell hits no area.
class RingMasterRangeAreaSpellBook : public AreaSpellBook {
public:
    std::string projectileSpawnSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterRangeAreaSpellBook, (AreaSpellBook), projectileSpawnSound)
};
