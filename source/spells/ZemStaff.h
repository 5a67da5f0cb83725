#pragma once

#include "records/ClassAndSkill.h"
#include "spells/BaseStaff.h"

class IUnitWithWeapon;
struct DamageInfo;

/// The staff of a unit or an enemy. A new book takes the place of those of its group; bound books answer blows by
/// themselves; and nothing of a cast outlives its caster.
class ZemStaff : public BaseStaff {
public:
    /// What its owner can do from the start.
    std::vector<UnitSkill> initSkills;

    BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab) override;
    void RemoveSpellBook(BaseSpellBook* spellBook) override;
    void RemoveSpellBooks(const std::vector<BaseSpellBook*>& spellBooks);
    /// Lets everything fade that abilities have left on the owner.
    void ClearSpellEffects();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    IUnitWithWeapon* Unit();
    void ListenToUnit(bool listens);
    void DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab);
    /// Casts every book of a kind, without anybody waiting for it.
    void CastBound(SpellType spellType, bool castWhenDead, const CastSpellInfo& info);
    static int GetNumOfSameClassType(PlayerClassType classType);

    void EnabledEventHandler(Object* unit);
    void DisabledEventHandler(Object* unit);
    void OnDeadEventHandler(Object* unit);
    void CastFinalSpellEventHandler(Object* unit);
    void ReceivedDamageEventHandler(const DamageInfo& damageInfo);
    void AttackOpponentEventHandler(Object* attacker, Object* target);

    DESCRIBE(ZemStaff, (BaseStaff), initSkills, ClearSpellEffects)
};
