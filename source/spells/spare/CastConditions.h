#pragma once

#include <string>
#include <vector>

#include "spells/CastConditions.h"

class IUnitWithWeapon;
struct DamageInfo;

// Cast conditions of units, for later.

/// Allows a spell if at least numToActivate enemies are within the spell's castingRange around the caster.
class ArcShotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numToActivate = 3;
    DESCRIBE(ArcShotSpellCond, (BaseCastSpellCond), numToActivate)
};

/// Allows a spell if at least numOfEnemiesToActivate enemies are in the caster's attack range, all of these enemies can
/// be attacked, and none is within meleeRange (in world units). If there are fewer enemies, one of them must be a boss
/// who can be attacked.
class BurstShootSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    int numOfEnemiesToActivate = 1;
    DESCRIBE(BurstShootSpellCond, (BaseCastSpellCond), meleeRange, numOfEnemiesToActivate)
};

/// Allows a spell if at least numOfEnemiesToActive enemies, or a boss, are within the spell's areaOfEffect around the
/// caster. Also allows the spell if the target is a boss, or would survive two shots of the caster.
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

/// Allows a bomb spell if the target is a boss. Also allows the spell if the target would probably survive it and no
/// enemy is within meleeRange of the caster (in world units).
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
