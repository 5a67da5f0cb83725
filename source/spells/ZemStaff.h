#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

class IUnitWithWeapon;
struct DamageInfo;

/// The staff of a unit or an enemy. A new book can replace older ones (see SpellBooksIdManager). AttackBind and
/// SelfBind books are cast automatically when the owner attacks, is hit or dies. Running casts are cancelled when the
/// owner dies.
class ZemStaff : public BaseStaff {
public:
    /// Skills that the owner has from the start.
    std::vector<UnitSkill> initSkills;

    BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab) override;
    void RemoveSpellBook(BaseSpellBook* spellBook) override;
    void RemoveSpellBooks(const std::vector<BaseSpellBook*>& spellBooks);
    /// Fades out all spell effects on the owner.
    void ClearSpellEffects();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    IUnitWithWeapon* Unit();
    /// Starts or stops listening.
    void ListenToOwnerEvents(bool shouldListen);
    /// Removes the books that the new one replaces.
    void DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab);
    /// Casts all books that react to an event: those with this type and this value of `castWhenDead`. Does not wait for
    /// the casts.
    void CastReactionBooks(SpellType spellType, bool castWhenDead, const CastSpellInfo& info);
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
