#pragma once

#include <string>
#include <vector>

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses. Health is in points; members with "percent" in their name are fractions from 0
// to 1.

// ---- the boss's own health

/// Allows a boss to cast a spell once for each value in `bossHealths`, when his health has fallen below this value. The
/// spell's cool-down does not delay this cast.
class BossHpBasedSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<float> bossHealths;  // in health points, the highest value first
    std::vector<bool> isDones;       // for each value of `bossHealths`: whether its cast has been allowed already
    DESCRIBE(BossHpBasedSpellCond, (BaseCastSpellCond), bossHealths)
};

/// Allows a boss to cast a spell while his health is above minHealth and at most maxHealth. Both are health points.
class BossMinMaxHpBasedSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float minHealth = 0, maxHealth = 1;
    DESCRIBE(BossMinMaxHpBasedSpellCond, (BaseCastSpellCond), minHealth, maxHealth)
};

// ---- targets in reach

/// True if enough player characters are near the boss: at least surroundTargetToTrigger within the spell's
/// areaOfEffect.
class BossAOEDamageSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundTargetToTrigger = 2;
    DESCRIBE(BossAOEDamageSpellCond, (BaseCastSpellCond), surroundTargetToTrigger)
};

/// Allows a boss to cast a spell while he has at least 1000 health points, but not in the first seconds of his fight.
/// The player's unit that is farthest away from him becomes the target.
class BossChargeSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

protected:
    bool CheckCastSpellCond(CastSpellInfo& info) override;

private:
    float initTime = 0;  // when the condition was first checked, in game time; 0 before that
    /// The spell is only cast while the boss's health is between these two values, which are health points. If
    /// minHpToCast is -1, both are ignored.
    float minHpToCast = -1, maxHpToCast = -1;
    DESCRIBE(BossChargeSpellCond, (BaseCastSpellCond), minHpToCast, maxHpToCast)
};

/// Allows a boss to cast a spell unless he has one of the effects in `spellEffectNames`. The conditions of the base
/// class, such as enough health, must be met, too.
class TrollWarlordSlashSpellCond : public BossChargeSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<std::string> spellEffectNames;  // each effect whose name begins with one of these texts counts
    DESCRIBE(TrollWarlordSlashSpellCond, (BossChargeSpellCond), spellEffectNames)
};

/// True if there is a target other than the Summoner.
class RingMasterBlackHoleSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(RingMasterBlackHoleSpellCond, (BaseCastSpellCond))
};

/// Allows the boss to create a clone if he has none, and if one of two things has happened: he has been hit more than
/// maxHitCounter times, or he is surrounded while his health is between castIfHpPercentOver and andHpPercentLessThan
/// (fractions from 0 to 1).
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

/// For an enemy that heals other enemies. True if the weakest enemy near the caster has lost enough health. This enemy
/// becomes the target. If `activateHealPercentage` is 0.25, the loss of a quarter is enough.
class TrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float activateHealPercentage = 0.25f;
    DESCRIBE(TrollHealSpellCond, (BaseCastSpellCond), activateHealPercentage)
};
