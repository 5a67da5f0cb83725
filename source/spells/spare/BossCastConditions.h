#pragma once

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses, for later.

/// Makes a boss cast a spell each time he loses health and has little left: between minHealthPercent and
/// lowHealthPercent, as fractions of his full health. Other conditions only allow a cast, but this one starts it.
class BossHpBasedPercentSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float healthFraction);
    float lowHealthPercent = 0.3f, minHealthPercent = 0;
    Ref<EnemyController> boss;
    CastSpellInfo info;  // the caster and the target at the first check of the condition; used for all casts
    DESCRIBE(BossHpBasedPercentSpellCond, (BaseCastSpellCond), lowHealthPercent, minHealthPercent)
};

/// Allows a spell only while the boss's health is between castIfHpPercentOver and andHpPercentLessThan. Both are
/// fractions from 0 to 1.
class RingMasterLaveFloorSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float castIfHpPercentOver = 0, andHpPercentLessThan = 0.5f;
    DESCRIBE(RingMasterLaveFloorSpellCond, (BaseCastSpellCond), castIfHpPercentOver, andHpPercentLessThan)
};

/// Allows an enemy's healing spell only if an enemy nearby has lost more health than the spell restores.
class ElderTrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(ElderTrollHealSpellCond, (BaseCastSpellCond))
};

class OnlyCastAbleWhenHiddenSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(OnlyCastAbleWhenHiddenSpellCond, (BaseCastSpellCond))
};
