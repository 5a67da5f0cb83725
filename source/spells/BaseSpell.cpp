/*
 * Ends a spell by returning its object to the pool, and starts effects on targets.
 */
#include "spells/BaseSpell.h"

#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(BaseSpell);

void BaseSpell::DestroySpell() { Pool::Return(object); }

void BaseSpell::ApplyEffect(Object* target, const Ref<BaseSpellEffect>& effectPrefab, CastSpellInfo info) {
    // `info` is a copy, so the caller's target stays unchanged.
    info.target = target;
    if (BaseSpellEffect* effect = BaseSpellEffect::InstantiateAndInit(effectPrefab, target))
        effect->Start(effect->Activate(info));
}
