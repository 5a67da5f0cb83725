#pragma once

#include "spells/MagicFragment.h"

// What acts on somebody beside his health and strength.

/// Takes away what slows, poisons or freezes him.
class Cure : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

protected:
    static void DoCure(const Object* target);
    DESCRIBE(Cure, (MagicFragment))
};

/// The same, and keeps new ones away for as long as its effect lasts.
class DebuffShield : public Cure {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float durationInSeconds = 3;
    DESCRIBE(DebuffShield, (Cure), durationInSeconds)
};

/// Only keeps its effect alive.
class SpellLifeSpan : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float durationInSeconds = 5;
    DESCRIBE(SpellLifeSpan, (MagicFragment), durationInSeconds)
};
