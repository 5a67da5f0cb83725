#pragma once

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// When enemies and bosses could cast.

/// Casts by itself at every hit that leaves him within these bounds; never when it is asked.
class BossHpBasedPercentSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float healthPart);
    float lowHealthPercent = 0.3f, minHealthPercent = 0;
    Ref<EnemyController> boss;
    CastSpellInfo info;  // of the first look
    DESCRIBE(BossHpBasedPercentSpellCond, (BaseCastSpellCond), lowHealthPercent, minHealthPercent)
};

/// Strictly between the two parts.
class RingMasterLaveFloorSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float castIfHpPercentOver = 0, andHpPercentLessThan = 0.5f;
    DESCRIBE(RingMasterLaveFloorSpellCond, (BaseCastSpellCond), castIfHpPercentOver, andHpPercentLessThan)
};

/// Somebody near misses more than the book gives back.
class ElderTrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(ElderTrollHealSpellCond, (BaseCastSpellCond))
};

class OnlyCastAbleWhenHiddenSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(OnlyCastAbleWhenHiddenSpellCond, (BaseCastSpellCond))
};
