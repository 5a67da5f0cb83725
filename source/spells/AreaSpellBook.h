#pragma once

#include "engine/scene/Pool.h"
#include "spells/BaseSpellBook.h"

/// Puts a spell into the world: on the ground, round its caster, or as a wave that runs from him.
class AreaSpellBook : public BaseSpellBook {
public:
    Ref<BaseSpell> areaSpellPrefab;
    vec3 areaSpellOffset{0};  // from where a wave starts, seen from the caster
    bool goneWithCaster = false;
    vec3 customAreaSpellPos{0};  // always there
    /// The last one, as long as it is there.
    BaseSpell* CurrentAreaSpell() const { return currentAreaSpell.Get(); }

    using BaseSpellBook::UnitSkill;
    void UnitSkill(::UnitSkill skill) override;
    bool AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError) override;
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(AreaSpellBook, (BaseSpellBook), areaSpellPrefab, areaSpellOffset, goneWithCaster, customAreaSpellPos)

protected:
    /// Places it, if the roll is good, and lets it go.
    virtual void InstantiateAreaSpell(CastSpellInfo& info, const Ref<BaseSpell>& spellPrefab);
    virtual void SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell);

private:
    void OnDeadEventHandler();
    Lease<BaseSpell> currentAreaSpell;
    Subscription casterDies;  // whoever has cast that one
};
