#pragma once

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses, for later.

/// Makes a boss cast a spell each time he loses health while his health is low. Low means between minHealthPercent and
/// lowHealthPercent. Both are fractions of his full health, from 0 to 1.
class BossHpBasedPercentSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float healthFraction);
    float lowHealthPercent = 0.3f, minHealthPercent = 0;
    Ref<EnemyController> boss;
    /// The caster and the target of every cast. They are stored when the condition is checked for the first time.
    CastSpellInfo info;
    DESCRIBE(BossHpBasedPercentSpellCond, (BaseCastSpellCond), lowHealthPercent, minHealthPercent)
};

/// Allows a spell only while the boss's health is between castIfHpPercentOver and andHpPercentLessThan. Both are
/// fractions from 0 to 1.
class RingMasterLaveFloorSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float castIfHpPercentOver = 0, andHpPercentLessThan = 0.5f;
    DESCRIBE(RingMasterLaveFloorSpellCond, (BaseCastSpellCond), castIfHpPercentOver, andHpPercentLessThan)
};

/// Allows an enemy to cast a healing spell if he, or another enemy near him, has lost more health than the spell
/// restores.
class ElderTrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(ElderTrollHealSpellCond, (BaseCastSpellCond))
};

class OnlyCastAbleWhenHiddenSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(OnlyCastAbleWhenHiddenSpellCond, (BaseCastSpellCond))
};
