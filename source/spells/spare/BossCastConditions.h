#pragma once

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses, for later.

/// Casts the book after every hit that leaves the boss's health between minHealthPercent and lowHealthPercent, which
/// are fractions from 0 to 1. The answer of the condition is always false, so that the boss does not also choose the
/// book by himself.
class BossHpBasedPercentSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float healthFraction);
    float lowHealthPercent = 0.3f, minHealthPercent = 0;
    Ref<EnemyController> boss;
    CastSpellInfo info;  // caster and target of the casts, stored when the condition is checked for the first time
    DESCRIBE(BossHpBasedPercentSpellCond, (BaseCastSpellCond), lowHealthPercent, minHealthPercent)
};

/// True if the boss's health is between castIfHpPercentOver and andHpPercentLessThan, which are fractions from 0 to 1.
class RingMasterLaveFloorSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float castIfHpPercentOver = 0, andHpPercentLessThan = 0.5f;
    DESCRIBE(RingMasterLaveFloorSpellCond, (BaseCastSpellCond), castIfHpPercentOver, andHpPercentLessThan)
};

/// True if an enemy near the caster has lost more health than the book restores.
class ElderTrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(ElderTrollHealSpellCond, (BaseCastSpellCond))
};

class OnlyCastAbleWhenHiddenSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(OnlyCastAbleWhenHiddenSpellCond, (BaseCastSpellCond))
};
