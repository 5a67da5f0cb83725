#pragma once

#include <string>
#include <vector>

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses. Health is in points; members with "percent" in their name are fractions from 0
// to 1.

// ---- the boss's own health

/// Lets the book be cast once for each value of `bossHealths`, when the boss's health has fallen below this value. The
/// cast does not wait for the book's cool-down.
class BossHpBasedSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<float> bossHealths;  // in descending order
    std::vector<bool> isDones;       // for each value of `bossHealths`: whether the book has been cast
    DESCRIBE(BossHpBasedSpellCond, (BaseCastSpellCond), bossHealths)
};

/// True if the boss's health is above minHealth and at most maxHealth.
class BossMinMaxHpBasedSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float minHealth = 0, maxHealth = 1;
    DESCRIBE(BossMinMaxHpBasedSpellCond, (BaseCastSpellCond), minHealth, maxHealth)
};

// ---- targets in reach

/// True if enough player characters are in the book's area of effect around the boss.
class BossAOEDamageSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundTargetToTrigger = 2;
    DESCRIBE(BossAOEDamageSpellCond, (BaseCastSpellCond), surroundTargetToTrigger)
};

/// True while the boss still has much health, except in the first seconds of his fight. The farthest follower becomes
/// the target.
class BossChargeSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

protected:
    bool CheckCastSpellCond(CastSpellInfo& info) override;

private:
    float initTime = 0;
    float minHpToCast = -1, maxHpToCast = -1;  // minHpToCast -1 means no limits
    DESCRIBE(BossChargeSpellCond, (BaseCastSpellCond), minHpToCast, maxHpToCast)
};

/// Like BossChargeSpellCond, but false while the boss has one of the effects in `spellEffectNames`.
class TrollWarlordSlashSpellCond : public BossChargeSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<std::string> spellEffectNames;  // beginnings of the effects' names
    DESCRIBE(TrollWarlordSlashSpellCond, (BossChargeSpellCond), spellEffectNames)
};

/// True if there is a target other than the Summoner.
class RingMasterBlackHoleSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(RingMasterBlackHoleSpellCond, (BaseCastSpellCond))
};

/// True if there is no clone, and the boss is surrounded or has been hit often.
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

// ---- enemies that need healing

/// True if the weakest enemy nearby has lost at least the fraction `activateHealPercentage` of its health. That enemy
/// becomes the target.
class TrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float activateHealPercentage = 0.25f;
    DESCRIBE(TrollHealSpellCond, (BaseCastSpellCond), activateHealPercentage)
};
