#pragma once

#include "engine/scene/Pool.h"
#include "spells/BaseSpellBook.h"

/// A spell book, the object that casts one skill of a character. This kind of book casts spells that appear on the
/// ground, around the caster, or as a wave that starts at the caster.
class AreaSpellBook : public BaseSpellBook {
public:
    Ref<BaseSpell> areaSpellPrefab;
    vec3 areaSpellOffset{0};      // where a wave starts, relative to the caster
    bool goneWithCaster = false;  // whether the spell ends when its caster dies
    vec3 customAreaSpellPos{0};   // a spell on the ground always appears here; (0, 0, 0): not used
    /// Returns the last spell that this book has created, or null if that spell has ended.
    BaseSpell* CurrentAreaSpell() const { return currentAreaSpell.Get(); }

    using BaseSpellBook::UnitSkill;
    void UnitSkill(::UnitSkill skill) override;
    bool AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError) override;
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(AreaSpellBook, (BaseSpellBook), areaSpellPrefab, areaSpellOffset, goneWithCaster, customAreaSpellPos)

protected:
    /// Creates and starts the spell object. Creates nothing if the cast misses, which depends on hitProbability.
    virtual void InstantiateAreaSpell(CastSpellInfo& info, const Ref<BaseSpell>& spellPrefab);
    /// Moves the new spell to the place on the ground where it takes effect.
    virtual void SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell);

private:
    void OnDeadEventHandler();
    Lease<BaseSpell> currentAreaSpell;
    Subscription casterDeathSubscription;  // listens to the death of the caster of `currentAreaSpell`
};
