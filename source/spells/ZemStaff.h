#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

class IUnitWithWeapon;
struct DamageInfo;

/// Holds the spell books of a unit or an enemy, its owner, and casts them. Each book is one spell. Some books are cast
/// automatically when the owner attacks, is hit or dies. A new book can replace older ones.
class ZemStaff : public BaseStaff {
public:
    /// The skills that the owner has from the start. When the owner enters the battle, the staff adds the spell books
    /// that cast them.
    std::vector<UnitSkill> initSkills;

    BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab) override;
    void RemoveSpellBook(BaseSpellBook* spellBook) override;
    void RemoveSpellBooks(const std::vector<BaseSpellBook*>& spellBooks);
    /// Ends all spell effects on the owner.
    void ClearSpellEffects();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    /// Returns the owner of the staff, or null.
    IUnitWithWeapon* Unit();
    /// Starts or stops listening to the events of the owner, such as attacks and hits.
    void ListenToOwnerEvents(bool shouldListen);
    /// Removes those of the owner's spells that the new spell replaces.
    void DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab);
    /// Casts the spells that react to an event. With the type AttackBind, these are the spells that react to a hit by
    /// the owner. With SelfBind, they react to the owner's death if `castWhenDead` is true, otherwise to a hit on
    /// the owner.
    void CastReactionBooks(SpellType spellType, bool castWhenDead, const CastSpellInfo& info);
    /// Returns how many of the player's summoned units have this class.
    static int GetNumOfSameClassType(PlayerClassType classType);

    void EnabledEventHandler(Object* unit);
    void DisabledEventHandler(Object* unit);
    void OnDeadEventHandler(Object* unit);
    /// Casts the owner's spells that react to the owner's death.
    void CastFinalSpellEventHandler(Object* unit);
    void ReceivedDamageEventHandler(const DamageInfo& damageInfo);
    void AttackOpponentEventHandler(Object* attacker, Object* target);

    DESCRIBE(ZemStaff, (BaseStaff), initSkills, ClearSpellEffects)
};
