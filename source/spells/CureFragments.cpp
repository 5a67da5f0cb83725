/*
 * Cures by returning to the pool those direct children of the target whose names mark them as
 * debuff effects.
 */
#include "spells/CureFragments.h"

#include "battlefield/BattleQueries.h"
#include "engine/scene/Pool.h"

DESCRIBED_BEHAVIOUR(Cure);
DESCRIBED_BEHAVIOUR(DebuffShield);
DESCRIBED_BEHAVIOUR(SpellLifeSpan);

void Cure::DoCure(const Object* target) {
    if (!target) return;
    for (Object* child : target->Children())
        if (ZemHelper::IsDebuffSpellEffect(child->name)) Pool::Return(child);
}

Sequence Cure::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    DoCure(info.target);
}

Sequence DebuffShield::Activate(CastSpellInfo info) {
    DoCure(info.target);
    // IsShielded looks for a DebuffShield below the target, so this wait sets how long the shield
    // can block.
    co_await Seconds(durationInSeconds);
}

Sequence SpellLifeSpan::Activate(CastSpellInfo) { co_await Seconds(durationInSeconds); }
