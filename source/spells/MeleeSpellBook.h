#pragma once

#include <string>

#include "spells/BaseSpellBook.h"

/// A spell that takes effect directly on its target, without a projectile.
class MeleeSpellBook : public BaseSpellBook {
public:
    std::string extraAnim;  // clip of the caster, played after the cast clip

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MeleeSpellBook, (BaseSpellBook), extraAnim)
};
