#pragma once

#include "spells/AreaSpell.h"

class Collider;

/// An area spell that a boss casts.
class BossAreaSpell : public AreaSpell {
    DESCRIBE(BossAreaSpell, (AreaSpell))
};

/// An area that surrounds the caster. The spell applies its effect to every character that enters this area.
class AuraSpell : public BaseSpell {
public:
    Sequence Activate(CastSpellInfo info) override;
    void OnCreated() override;

private:
    void OnEntered(Collider* other);
    CastSpellInfo castSpellInfo;
    DESCRIBE(AuraSpell, (BaseSpell))
};
