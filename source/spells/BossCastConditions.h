#pragma once

#include <string>
#include <vector>

#include "spells/BaseCastSpellCond.h"

class EnemyController;

// Cast conditions of enemies and bosses. Health is in points; members with "percent" in their name are fractions from 0
// to 1.

// ---- the boss's own health

/// Allows a boss to cast a spell when his health has fallen below one of the values in `bossHealths`. Each value allows
/// one cast, even if the cool-down of the spell has not ended yet.
class BossHpBasedSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<float> bossHealths;  // health points below which the boss may cast the spell, the highest first
    std::vector<bool> isDones;       // for each value in `bossHealths`: whether it has already allowed a cast
    DESCRIBE(BossHpBasedSpellCond, (BaseCastSpellCond), bossHealths)
};

/// Allows a boss to cast a spell while his health is above minHealth and at most maxHealth. Both are health points.
class BossMinMaxHpBasedSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float minHealth = 0, maxHealth = 1;
    DESCRIBE(BossMinMaxHpBasedSpellCond, (BaseCastSpellCond), minHealth, maxHealth)
};

// ---- targets in reach

/// Allows a boss to cast a spell if enough player characters are near him: at least surroundTargetToTrigger within the
/// spell's areaOfEffect.
class BossAOEDamageSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundTargetToTrigger = 2;
    DESCRIBE(BossAOEDamageSpellCond, (BaseCastSpellCond), surroundTargetToTrigger)
};

/// Allows a boss to cast a spell, but not in the first five seconds of his fight, and not if he has fewer than 1000
/// health points. The player's unit that is farthest away from him becomes the target.
class BossChargeSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

protected:
    bool CheckCastSpellCond(CastSpellInfo& info) override;

private:
    float initTime = 0;  // game time in seconds when this condition was first checked; 0 before that
    /// The spell is only cast while the boss's health is between these two values, which are health points. If
    /// minHpToCast is -1, both are ignored.
    float minHpToCast = -1, maxHpToCast = -1;
    DESCRIBE(BossChargeSpellCond, (BaseCastSpellCond), minHpToCast, maxHpToCast)
};

/// Allows a boss to cast a spell unless he has one of the effects in `spellEffectNames`. The conditions of the base
/// class, such as enough health, must be met, too.
class TrollWarlordSlashSpellCond : public BossChargeSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<std::string> spellEffectNames;  // beginnings of the names of effects that prevent the cast
    DESCRIBE(TrollWarlordSlashSpellCond, (BossChargeSpellCond), spellEffectNames)
};

/// Allows a boss to cast a spell if he has a target other than the Summoner.
class RingMasterBlackHoleSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(RingMasterBlackHoleSpellCond, (BaseCastSpellCond))
};

/// Allows the boss to create clones if he has none. One of these conditions must also be true:
///
/// - He has been hit more than maxHitCounter times.
/// - He is surrounded, and his health is between castIfHpPercentOver and andHpPercentLessThan (fractions from 0 to 1).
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

/// Allows an enemy of the player to cast a healing spell. The weakest enemy nearby becomes the target. It must have
/// lost at least the fraction `activateHealPercentage` of its health; 0.25 means a quarter.
class TrollHealSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float activateHealPercentage = 0.25f;
    DESCRIBE(TrollHealSpellCond, (BaseCastSpellCond), activateHealPercentage)
};
