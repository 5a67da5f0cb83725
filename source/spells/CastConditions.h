#pragma once

#include <string>

#include "spells/BaseCastSpellCond.h"

// Conditions for casting a skill. Conditions that check the target are false without a target.

/// Always false. For spells that a character never chooses to cast: other code casts them, for example when the
/// character is hit.
class NotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo&) override { return false; }
    DESCRIBE(NotSpellCond, (BaseCastSpellCond))
};

// ---- enough enemies

/// True if the target has been in a crowd of at least numUnitsToTriggerSpell characters for `tolerateTime` seconds. A
/// single boss counts as a crowd.
class FrostNovaSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numUnitsToTriggerSpell = 2;
    float tolerateTime = 1;
    float beingSurroundTime = 0;  // game time at which the target was first seen in a crowd; 0 means not yet
    DESCRIBE(FrostNovaSpellCond, (BaseCastSpellCond), numUnitsToTriggerSpell, tolerateTime)
};
class BladeFurySpellCond : public FrostNovaSpellCond {
    DESCRIBE(BladeFurySpellCond, (FrostNovaSpellCond))
};
class SmokescreenSpellCond : public FrostNovaSpellCond {
    DESCRIBE(SmokescreenSpellCond, (FrostNovaSpellCond))
};

/// True if more than numOfEnemies enemies are near the caster, and the caster does not have the spell's effect yet.
class HeroCallSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    /// The spell is not cast while the caster has an effect whose name contains this text.
    std::string spellEffectName = "heros_calls";
    float detectRadius = 50;
    int numOfEnemies = 1;
    DESCRIBE(HeroCallSpellCond, (BaseCastSpellCond), spellEffectName, detectRadius, numOfEnemies)
};

// ---- strong targets

/// True if the target is a boss, or too strong for a single shot: its health is greater than the damage of the caster's
/// shot times weaponDamageMtp.
class SuretyStrikeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float weaponDamageMtp = 1;
    DESCRIBE(SuretyStrikeSpellCond, (BaseCastSpellCond), weaponDamageMtp)
};

// ---- units that need healing

/// True if a character on the player's side has less than 60 percent of its health. The weakest one becomes the target.
class HealSurgeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(HealSurgeSpellCond, (BaseCastSpellCond))
};
