#pragma once

#include <string>

#include "spells/BaseSpellBook.h"

/// Lands on its target by hand.
class MeleeSpellBook : public BaseSpellBook {
public:
    std::string extraAnim;  // of the caster, after the cast clip

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MeleeSpellBook, (BaseSpellBook), extraAnim)
};
