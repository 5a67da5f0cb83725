#pragma once

#include "engine/scene/Pool.h"
#include "spells/BaseSpellBook.h"

/// A spell book, the object that casts one skill of a character. This kind of book casts spells that appear on the
/// ground, around the caster, or as a wave that starts at the caster.
class AreaSpellBook : public BaseSpellBook {
public:
    Ref<BaseSpell> areaSpellPrefab;
    /// The position at which a spell of the type Wave starts, relative to the caster, in world units. Such a spell
    /// moves away from the caster.
    vec3 areaSpellOffset{0};
    bool goneWithCaster = false;  // whether the spell ends when its caster dies
    /// If this position is not (0, 0, 0), spells on the ground always appear there.
    vec3 customAreaSpellPos{0};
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
