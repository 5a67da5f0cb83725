#pragma once

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses, for later.

/// Casts the book itself, after every hit that leaves the boss's health between minHealthPercent and lowHealthPercent.
/// The condition is always false, so that the staff does not cast the book a second time.
class BossHpBasedPercentSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float healthFraction);
    float lowHealthPercent = 0.3f, minHealthPercent = 0;
    Ref<EnemyController> boss;
    CastSpellInfo info;  // stored when the condition is first checked
    DESCRIBE(BossHpBasedPercentSpellCond, (BaseCastSpellCond), lowHealthPercent, minHealthPercent)
};

/// True if the boss's health, as a fraction, is between castIfHpPercentOver and andHpPercentLessThan.
class RingMasterLaveFloorSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float castIfHpPercentOver = 0, andHpPercentLessThan = 0.5f;
    DESCRIBE(RingMasterLaveFloorSpellCond, (BaseCastSpellCond), castIfHpPercentOver, andHpPercentLessThan)
};

/// True if an enemy nearby has lost more health than the book restores.
class ElderTrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(ElderTrollHealSpellCond, (BaseCastSpellCond))
};

class OnlyCastAbleWhenHiddenSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(OnlyCastAbleWhenHiddenSpellCond, (BaseCastSpellCond))
};
