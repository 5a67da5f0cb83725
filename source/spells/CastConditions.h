#pragma once

#include <string>

#include "spells/BaseCastSpellCond.h"

// Conditions for casting a skill. Conditions that check the target are false without a target.

/// Prevents a character from choosing a spell by itself. Other code casts such spells, for example when the character
/// is hit.
class NotSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo&) override { return false; }
    DESCRIBE(NotSpellCond, (BaseCastSpellCond))
};

// ---- enough enemies

/// Allows a spell if the target has been in a crowd for `tolerateTime` seconds. A crowd is a group of at least
/// numUnitsToTriggerSpell characters, or a single boss.
class FrostNovaSpellCond : public BaseCastSpellCond {
public:
    void OnCreated() override;

private:
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    int numUnitsToTriggerSpell = 2;
    float tolerateTime = 1;
    float beingSurroundTime = 0;  // game time in seconds when the target was first seen in a crowd; 0 if not yet
    DESCRIBE(FrostNovaSpellCond, (BaseCastSpellCond), numUnitsToTriggerSpell, tolerateTime)
};
class BladeFurySpellCond : public FrostNovaSpellCond {
    DESCRIBE(BladeFurySpellCond, (FrostNovaSpellCond))
};
class SmokescreenSpellCond : public FrostNovaSpellCond {
    DESCRIBE(SmokescreenSpellCond, (FrostNovaSpellCond))
};

/// Allows a spell if more than numOfEnemies enemies are near the caster and he does not have the spell's effect yet.
class HeroCallSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    /// The spell is not cast while the caster has an effect whose name contains this text.
    std::string spellEffectName = "heros_calls";
    float detectRadius = 50;
    int numOfEnemies = 1;
    DESCRIBE(HeroCallSpellCond, (BaseCastSpellCond), spellEffectName, detectRadius, numOfEnemies)
};

// ---- strong targets

/// Allows a spell only against bosses and other strong targets. A target is strong if it has more health points than
/// the damage of the caster's shot times weaponDamageMtp.
class SuretyStrikeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    float weaponDamageMtp = 1;
    DESCRIBE(SuretyStrikeSpellCond, (BaseCastSpellCond), weaponDamageMtp)
};

// ---- units that need healing

/// Allows a spell if a character on the player's side has less than 60 percent of its health. The weakest character
/// becomes the target.
class HealSurgeSpellCond : public BaseCastSpellCond {
    bool CheckCastSpellCond(CastSpellInfo& info) override;
    DESCRIBE(HealSurgeSpellCond, (BaseCastSpellCond))
};
