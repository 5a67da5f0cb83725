#pragma once

#include "spells/BaseSpell.h"

class Collider;

/// A spell that sends a wave from the caster in the direction of the target. The wave applies the spell's effect to the
/// characters in its path. The settings of the spell decide whether the wave affects enemies or the player's side.
class WaveSpell : public BaseSpell {
public:
    float waveTravelDistance = 10;
    float waveDuration = 1.5f;
    TweenType waveTween = TweenType::easeOutQuad;
    Ref<AnimatedSprite> spriteAnimator;

    Sequence Activate(CastSpellInfo info) override;
    void OnCreated() override;

private:
    void OnTouched(Collider* other);
    CastSpellInfo castSpellInfo;
    DESCRIBE(WaveSpell, (BaseSpell), waveTravelDistance, waveDuration, waveTween, spriteAnimator)
};
