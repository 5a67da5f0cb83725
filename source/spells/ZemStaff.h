#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

class IUnitWithWeapon;
struct DamageInfo;

/// Holds and casts the spells of its owner, which is a unit or an enemy. Some spells are cast automatically when the
/// owner attacks, is hit or dies. A new spell can replace older ones.
class ZemStaff : public BaseStaff {
public:
    /// The skills that the owner of the staff has from the start. The spells of these skills are added to the staff
    /// when the owner enters the battle.
    std::vector<UnitSkill> initSkills;

    BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab) override;
    void RemoveSpellBook(BaseSpellBook* spellBook) override;
    void RemoveSpellBooks(const std::vector<BaseSpellBook*>& spellBooks);
    /// Ends all spell effects on the owner of the staff.
    void ClearSpellEffects();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    /// Returns the unit or enemy that owns the staff. Returns null if the staff's parent object is not a character.
    IUnitWithWeapon* Unit();
    /// Starts or stops listening to the events of the owner, such as attacks and hits.
    void ListenToOwnerEvents(bool shouldListen);
    /// Called before a new spell is added to the staff. Removes the older spells that the new spell replaces.
    void DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab);
    /// Casts all spells that react to an event. `spellType` is AttackBind if the owner of the staff has hit an
    /// opponent, and SelfBind if the owner was hit or has died. `castWhenDead` is true only for the owner's death.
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
