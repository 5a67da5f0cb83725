#pragma once

#include <string>
#include <vector>

#include "spells/CastConditions.h"

class IUnitWithWeapon;
struct DamageInfo;

// When units could cast.

/// Within the book's range.
class ArcShotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numToActivate = 3;
    DESCRIBE(ArcShotSpellCond, (BaseCastSpellCond), numToActivate)
};

/// Somebody to shoot at, all of whom can be hit, and nobody too near.
class BurstShootSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    int numOfEnemiesToActivate = 1;
    DESCRIBE(BurstShootSpellCond, (BaseCastSpellCond), meleeRange, numOfEnemiesToActivate)
};

/// Many around the caster, a boss, or a target that would stand two shots.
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

/// More than two around the target.
class LumishotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(LumishotSpellCond, (BaseCastSpellCond))
};

/// A boss, or somebody whom one bomb does not fell, while nobody is too near.
class BombClusterSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float meleeRange = 20;
    float predictDamageMtp = 0.8f;
    DESCRIBE(BombClusterSpellCond, (BaseCastSpellCond), meleeRange, predictDamageMtp)
};

/// A boss, or somebody who would stand three shots.
class BullEyeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(BullEyeSpellCond, (BaseCastSpellCond))
};

/// Below what stands in the row of his level.
class LevelHpBasedSpellCond : public BaseCastSpellCond {
public:
    struct UnitLevelHpInfo {
        int unitLevel = 0;
        int castIfHpLowerThan = 0;  // points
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

/// He would stand this many blows of the target, or has enough company.
class SpinBinSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int surroundUnitsCount = 2;
    float hpThreshold = 2;
    DESCRIBE(SpinBinSpellCond, (BaseCastSpellCond), surroundUnitsCount, hpThreshold)
};

/// The same with four blows and more company.
class PyrestormSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(PyrestormSpellCond, (BaseCastSpellCond))
};

/// Four blows.
class SlashGashSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(SlashGashSpellCond, (BaseCastSpellCond))
};

/// For a while after he has been hurt enough in a short time.
class SelfDefenseSpellCond : public BaseCastSpellCond {
public:
    void OnDisabled() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    void OnReceivedDamage(const DamageInfo& damageInfo);
    Sequence ToggleShouldCast(float seconds);

    float damageThreshold = 0;
    float counterAttackDuration = 2;
    Ref<IUnitWithWeapon> unit;
    float receivedDamage = 0;  // sinks back to 0
    int tweenId = Tween::NONE;
    Flag shouldCast;
    DESCRIBE(SelfDefenseSpellCond, (BaseCastSpellCond), damageThreshold, counterAttackDuration)
};

/// Somebody is slowed, poisoned or worse; he becomes the target.
class CureSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(CureSpellCond, (BaseCastSpellCond))
};

/// Enough friends nearby are weak, or slowed, poisoned or worse.
class PartyBuffSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float lowHpDefinition = 50;  // points
    int lowHpCountToTriggerSpell = 2;
    int debuffCountToTriggerSpell = 2;
    DESCRIBE(PartyBuffSpellCond, (BaseCastSpellCond), lowHpDefinition, lowHpCountToTriggerSpell,
             debuffCountToTriggerSpell)
};

/// No trap lies too near.
class TrapSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float allowToPutTrapRadius = 40;
    DESCRIBE(TrapSpellCond, (BaseCastSpellCond), allowToPutTrapRadius)
};
