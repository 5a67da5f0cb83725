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

/// Allows a spell if at least numOfEnemiesToActivate enemies are in the caster's attack range. All of them must be
/// attackable, and none may be within meleeRange of the caster (in world units). If there are fewer enemies, the spell
/// is allowed if one of them is an attackable boss.
class BurstShootSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    int numOfEnemiesToActivate = 1;
    DESCRIBE(BurstShootSpellCond, (BaseCastSpellCond), meleeRange, numOfEnemiesToActivate)
};

/// Allows a spell in each of these cases:
/// - The target is a boss, or would survive two shots of the caster.
/// - A boss is within the spell's areaOfEffect around the caster.
/// - At least numOfEnemiesToActive enemies are within this area.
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

/// Allows a spell if more than two enemies are within the spell's areaOfEffect around the target.
class LumishotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(LumishotSpellCond, (BaseCastSpellCond))
};

/// Allows a bomb spell if the target is a boss. For other targets, there are two conditions: the target has more health
/// than the bomb is expected to take, and no enemy is within meleeRange of the caster (in world units).
class BombClusterSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    float predictDamageMtp = 0.8f;  // the expected damage is the damage of the bomb times this factor
    DESCRIBE(BombClusterSpellCond, (BaseCastSpellCond), meleeRange, predictDamageMtp)
};

/// Allows a spell if the target is a boss, or would survive three shots of the caster.
class BullEyeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(BullEyeSpellCond, (BaseCastSpellCond))
};

/// Allows a spell while the health of the caster, a unit, is low. `unitLevelHpInfo` says for each level of the unit
/// what counts as low.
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

/// Allows a spell if more than surroundUnitsCount enemies are within the spell's areaOfEffect around the caster. Also
/// allows the spell if the caster would survive hpThreshold melee hits by the target.
class SpinBinSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundUnitsCount = 2;
    float hpThreshold = 2;
    DESCRIBE(SpinBinSpellCond, (BaseCastSpellCond), surroundUnitsCount, hpThreshold)
};

/// Allows a spell if more than three enemies are within the spell's areaOfEffect around the caster. Also allows the
/// spell if the caster would survive four melee hits by the target.
class PyrestormSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(PyrestormSpellCond, (BaseCastSpellCond))
};

/// Allows a spell if the caster would survive four melee hits by the target.
class SlashGashSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(SlashGashSpellCond, (BaseCastSpellCond))
};

/// Allows a spell when the caster has received more than damageThreshold damage within a short time. The spell is then
/// allowed for counterAttackDuration seconds.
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

/// Allows a spell if a character on the player's side has a debuff, which is a harmful effect such as poison. This
/// character becomes the target of the spell.
class CureSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(CureSpellCond, (BaseCastSpellCond))
};

/// Allows a spell if at least lowHpCountToTriggerSpell characters are weak. Also allows the spell if at least
/// debuffCountToTriggerSpell characters have a debuff, which is a harmful effect such as poison. Only characters on the
/// player's side within the spell's areaOfEffect around the caster count.
class PartyBuffSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float lowHpDefinition = 50;  // a character with this many health points or fewer is weak
    int lowHpCountToTriggerSpell = 2;
    int debuffCountToTriggerSpell = 2;
    DESCRIBE(PartyBuffSpellCond, (BaseCastSpellCond), lowHpDefinition, lowHpCountToTriggerSpell,
             debuffCountToTriggerSpell)
};

/// Allows a spell that lays a trap if no trap that a spell has laid is within allowToPutTrapRadius of the caster (in
/// world units).
class TrapSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float allowToPutTrapRadius = 40;
    DESCRIBE(TrapSpellCond, (BaseCastSpellCond), allowToPutTrapRadius)
};
