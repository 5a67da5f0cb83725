#pragma once

#include <string>
#include <vector>

#include "spells/CastConditions.h"

class IUnitWithWeapon;
struct DamageInfo;

// Cast conditions of units, for later.

/// True if at least numToActivate enemies are within the spell's castingRange.
class ArcShotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numToActivate = 3;
    DESCRIBE(ArcShotSpellCond, (BaseCastSpellCond), numToActivate)
};

/// True if at least numOfEnemiesToActivate enemies are in the caster's attack range, and none is within meleeRange. All
/// of them must be attackable. A single boss in attack range is enough, too, if he can be attacked.
class BurstShootSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    int numOfEnemiesToActivate = 1;
    DESCRIBE(BurstShootSpellCond, (BaseCastSpellCond), meleeRange, numOfEnemiesToActivate)
};

/// True if many enemies or a boss are near the caster. Also true if the target is a boss or would survive two shots.
class GroundZeroSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numOfEnemiesToActive = 3;
    DESCRIBE(GroundZeroSpellCond, (BaseCastSpellCond), numOfEnemiesToActive)
};

class GlacialSpikesSpellCond : public GroundZeroSpellCond {
    DESCRIBE(GlacialSpikesSpellCond, (GroundZeroSpellCond))
};

class CalvarysCallSpellCond : public HeroCallSpellCond {
    DESCRIBE(CalvarysCallSpellCond, (HeroCallSpellCond))
};

/// True if more than two enemies are near the target.
class LumishotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(LumishotSpellCond, (BaseCastSpellCond))
};

/// True if the target is a boss. Also true if the target would survive one bomb and no enemy is within meleeRange.
class BombClusterSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    float predictDamageMtp = 0.8f;  // factor for the estimated damage of the bomb
    DESCRIBE(BombClusterSpellCond, (BaseCastSpellCond), meleeRange, predictDamageMtp)
};

/// True if the target is a boss or would survive three shots.
class BullEyeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(BullEyeSpellCond, (BaseCastSpellCond))
};

/// True if the caster's health is low. Each level of the caster has its own limit, `castIfHpLowerThan`.
class LevelHpBasedSpellCond : public BaseCastSpellCond {
public:
    struct UnitLevelHpInfo {
        int unitLevel = 0;
        int castIfHpLowerThan = 0;  // in health points
        DESCRIBE(UnitLevelHpInfo, (), unitLevel, castIfHpLowerThan)
    };

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::vector<UnitLevelHpInfo> unitLevelHpInfo;
    DESCRIBE(LevelHpBasedSpellCond, (BaseCastSpellCond), unitLevelHpInfo)
};

class DebuffShieldSpellCond : public LevelHpBasedSpellCond {
    DESCRIBE(DebuffShieldSpellCond, (LevelHpBasedSpellCond))
};

/// True if more than surroundUnitsCount enemies are near the caster, or if the caster would survive hpThreshold hits of
/// the target.
class SpinBinSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundUnitsCount = 2;
    float hpThreshold = 2;
    DESCRIBE(SpinBinSpellCond, (BaseCastSpellCond), surroundUnitsCount, hpThreshold)
};

/// True if more than three enemies are near the caster, or if the caster would survive four hits of the target.
class PyrestormSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(PyrestormSpellCond, (BaseCastSpellCond))
};

/// True if the caster would survive four hits of the target.
class SlashGashSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(SlashGashSpellCond, (BaseCastSpellCond))
};

/// True for counterAttackDuration seconds after the caster has received much damage within a short time.
class SelfDefenseSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnReceivedDamage(const DamageInfo& damageInfo);
    Sequence AllowCastFor(float seconds);

    float damageThreshold = 0;
    float counterAttackDuration = 2;
    Ref<IUnitWithWeapon> unit;
    float receivedDamage = 0;  // sum of the recent damage; falls back to 0 over time
    int tweenId = Tween::NONE;
    Flag shouldCast;
    DESCRIBE(SelfDefenseSpellCond, (BaseCastSpellCond), damageThreshold, counterAttackDuration)
};

/// True if a character on the player's side has a debuff. That character becomes the target.
class CureSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(CureSpellCond, (BaseCastSpellCond))
};

/// True if enough player characters near the caster have little health, or if enough of them have a debuff.
class PartyBuffSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float lowHpDefinition = 50;  // in health points
    int lowHpCountToTriggerSpell = 2;
    int debuffCountToTriggerSpell = 2;
    DESCRIBE(PartyBuffSpellCond, (BaseCastSpellCond), lowHpDefinition, lowHpCountToTriggerSpell,
             debuffCountToTriggerSpell)
};

/// True if no other trap is within allowToPutTrapRadius of the caster.
class TrapSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float allowToPutTrapRadius = 40;
    DESCRIBE(TrapSpellCond, (BaseCastSpellCond), allowToPutTrapRadius)
};
