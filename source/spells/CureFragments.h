#pragma once

#include "spells/MagicFragment.h"

// Fragments that remove or block debuffs, or only keep an effect alive.

/// Removes all debuffs from the target.
class Cure : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

protected:
    static void DoCure(const Object* target);
    DESCRIBE(Cure, (MagicFragment))
};

/// Removes all debuffs from the target, and blocks new ones while the effect lasts.
class DebuffShield : public Cure {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float durationInSeconds = 3;
    DESCRIBE(DebuffShield, (Cure), durationInSeconds)
};

/// A part of a spell effect that only waits. So the whole effect lasts for at least `durationInSeconds`.
class SpellLifeSpan : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    float durationInSeconds = 5;
    DESCRIBE(SpellLifeSpan, (MagicFragment), durationInSeconds)
};
