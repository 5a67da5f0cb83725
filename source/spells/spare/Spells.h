#pragma once

#include "spells/AreaSpell.h"

class Collider;

/// The warning places of bosses.
class BossAreaSpell : public AreaSpell {
    DESCRIBE(BossAreaSpell, (AreaSpell))
};

/// Hangs round its caster, and puts its effect on everybody who walks into it.
class AuraSpell : public BaseSpell {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnCreated() override;

private:
    void OnEntered(Collider* other);
    CastSpellInfo castSpellInfo;
    DESCRIBE(AuraSpell, (BaseSpell))
};
