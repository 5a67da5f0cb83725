#pragma once

#include <string>

#include "spells/BaseCastSpellCond.h"

// When units cast. A condition that looks at the target says no without one.

/// Never of its own accord: somebody asks for the book by name, or a blow does.
class NotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo&) override { return false; }
    DESCRIBE(NotSpellCond, (BaseCastSpellCond))
};

// ---- enough enemies

/// The target stands in a crowd, and has for a while. A boss counts as a crowd.
class FrostNovaSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numUnitsToTriggerSpell = 2;
    float tolerateTime = 1;
    float beingSurroundTime = 0;  // since when; 0: no crowd
    DESCRIBE(FrostNovaSpellCond, (BaseCastSpellCond), numUnitsToTriggerSpell, tolerateTime)
};
class BladeFurySpellCond : public FrostNovaSpellCond {
    DESCRIBE(BladeFurySpellCond, (FrostNovaSpellCond))
};
class SmokescreenSpellCond : public FrostNovaSpellCond {
    DESCRIBE(SmokescreenSpellCond, (FrostNovaSpellCond))
};

/// More than some around the caster, and the call's own effect is not on him yet.
class HeroCallSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    std::string spellEffectName = "heros_calls";  // part of its name
    float detectRadius = 50;
    int numOfEnemies = 1;
    DESCRIBE(HeroCallSpellCond, (BaseCastSpellCond), spellEffectName, detectRadius, numOfEnemies)
};

// ---- a target that is worth it

/// A boss, or somebody whom a blow times this does not fell.
class SuretyStrikeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float weaponDamageMtp = 1;
    DESCRIBE(SuretyStrikeSpellCond, (BaseCastSpellCond), weaponDamageMtp)
};

// ---- friends who need it

/// Whoever is worst off has less than 0.6 of his health; he becomes the target.
class HealSurgeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(HealSurgeSpellCond, (BaseCastSpellCond))
};
