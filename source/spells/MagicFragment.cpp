/*
 * Decides whether a debuff is blocked, using the name of the enclosing effect's object and a
 * search below the target.
 */
#include "spells/MagicFragment.h"

#include "battlefield/BattleQueries.h"
#include "spells/BaseSpellEffect.h"
#include "spells/CureFragments.h"

DESCRIBED_BEHAVIOUR(MagicFragment);

bool MagicFragment::IsShielded(const Object* target) const {
    const auto* effect = object->GetAbove<BaseSpellEffect>();
    return effect && ZemHelper::IsDebuffSpellEffect(effect->object->name) && target && target->GetBelow<DebuffShield>();
}
