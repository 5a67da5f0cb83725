/*
 * Limits how often a casting condition is checked.
 */
#include "spells/BaseCastSpellCond.h"

#include "spells/BaseSpellBook.h"

DESCRIBED_BEHAVIOUR(BaseCastSpellCond);

bool BaseCastSpellCond::ShouldCastSpell(CastSpellInfo& info) {
    if (Time::Now() < nextScanTime) return false;
    // Set before the check, so a refusal also costs the full interval.
    nextScanTime = Time::Now() + scanInterval;
    return CheckCastSpellCond(info);
}

BaseSpellBook& BaseCastSpellCond::thisSpellBook() const { return *object->Get<BaseSpellBook>(); }
