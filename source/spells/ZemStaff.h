#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

class IUnitWithWeapon;
struct DamageInfo;

/// The staff of a unit or an enemy: holds the spell books of this owner and casts them. Compared with BaseStaff, a new
/// book can replace older ones (see SpellBooksIdManager), and some books are cast automatically when the owner attacks,
/// is hit or dies. All other casts are cancelled when the owner dies.
class ZemStaff : public BaseStaff {
public:
    /// Skills that the owner has from the start.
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
    /// Removes the books that the staff cannot hold beside the new one.
    void DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab);
    /// Casts all books that have this type and this value of `castWhenDead`. Does not wait for the casts.
    void CastReactionBooks(SpellType spellType, bool castWhenDead, const CastSpellInfo& info);
    /// Counts the followers of this class.
    static int GetNumOfSameClassType(PlayerClassType classType);

    void EnabledEventHandler(Object* unit);
    void DisabledEventHandler(Object* unit);
    void OnDeadEventHandler(Object* unit);
    /// Casts the books that react to the owner's death.
    void CastFinalSpellEventHandler(Object* unit);
    void ReceivedDamageEventHandler(const DamageInfo& damageInfo);
    void AttackOpponentEventHandler(Object* attacker, Object* target);

    DESCRIBE(ZemStaff, (BaseStaff), initSkills, ClearSpellEffects)
};
