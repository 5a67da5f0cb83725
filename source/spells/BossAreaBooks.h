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

/// Creates several black holes one after the other, each at the one of `spellLocations` where most of the player's
/// characters stand.
class RingMasterBlackHoleSpellBook : public BossAreaSpellBook {
public:
    float blackHoleInitialRadius = 200;
    Ref<BaseSpellBook> blackHoleSpellBookPrefabs;  // the spell that pulls units into the hole
    std::vector<vec3> spellLocations;
    int castBlackHolesCount = 4;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterBlackHoleSpellBook, (BossAreaSpellBook), blackHoleInitialRadius, blackHoleSpellBookPrefabs,
             spellLocations, castBlackHolesCount)

protected:
    void SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) override;

private:
    /// Casts `blackHoleSpellBookPrefabs` at the hole after a delay, and waits until the boss's clip has ended.
    Sequence CastBlackHoleSpell(CastSpellInfo info);
};

/// In spite of the class's name, the boss attacks no area: he only waits until all of his clones are defeated.
/// Meanwhile he cannot be attacked.
class RingMasterRangeAreaSpellBook : public AreaSpellBook {
public:
    std::string projectileSpawnSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RingMasterRangeAreaSpellBook, (AreaSpellBook), projectileSpawnSound)
};
