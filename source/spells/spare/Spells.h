#pragma once

#include "spells/AreaSpell.h"

class Collider;

/// A spell of a boss that affects all characters in an area at regular intervals. Does exactly the same as `AreaSpell`.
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
