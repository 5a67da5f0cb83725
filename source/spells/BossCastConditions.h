#pragma once

#include <string>
#include <vector>

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// When enemies and bosses cast. Health is in points, or a part of the whole where it says percent.

// ---- the boss's own health

/// Once for each threshold that he has fallen below, the lowest first; the book is ready at once.
class BossHpBasedSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<float> bossHealths;  // falling
    std::vector<bool> isDones;
    DESCRIBE(BossHpBasedSpellCond, (BaseCastSpellCond), bossHealths)
};

/// Above the one, up to the other.
class BossMinMaxHpBasedSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float minHealth = 0, maxHealth = 1;
    DESCRIBE(BossMinMaxHpBasedSpellCond, (BaseCastSpellCond), minHealth, maxHealth)
};

// ---- whom he can reach

class BossAOEDamageSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundTargetToTrigger = 2;
    DESCRIBE(BossAOEDamageSpellCond, (BaseCastSpellCond), surroundTargetToTrigger)
};

/// As long as he is strong, and some time after he has first thought of it; the follower farthest away becomes the
/// target.
class BossChargeSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

protected:
    bool CheckCastSpellCond(CastSpellInfo& info) override;

private:
    float initTime = 0;
    float minHpToCast = -1, maxHpToCast = -1;  // -1: whatever it is
    DESCRIBE(BossChargeSpellCond, (BaseCastSpellCond), minHpToCast, maxHpToCast)
};

/// The same, while none of some effects is on him.
class TrollWarlordSlashSpellCond : public BossChargeSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<std::string> spellEffectNames;  // how their names begin
    DESCRIBE(TrollWarlordSlashSpellCond, (BossChargeSpellCond), spellEffectNames)
};

/// Anybody but the Summoner.
class RingMasterBlackHoleSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(RingMasterBlackHoleSpellCond, (BaseCastSpellCond))
};

/// No clone is out, and he is pressed or has been hit often.
class RingMasterSummonCloneSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnDecrementHealth(float) { ++hitCounter; }
    float surroundRad = 20;
    int surroundNumToTrigger = 2;
    float castIfHpPercentOver = 0.3f, andHpPercentLessThan = 1;
    int hitCounter = 0, maxHitCounter = 20;
    Ref<EnemyController> caster;
    DESCRIBE(RingMasterSummonCloneSpellCond, (BaseCastSpellCond), surroundRad, surroundNumToTrigger,
             castIfHpPercentOver, andHpPercentLessThan, maxHitCounter)
};

// ---- comrades who need it

/// Whoever is worst off has lost this part; he becomes the target.
class TrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float activateHealPercentage = 0.25f;
    DESCRIBE(TrollHealSpellCond, (BaseCastSpellCond), activateHealPercentage)
};
