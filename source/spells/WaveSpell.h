#pragma once

#include "spells/BaseSpell.h"

class Collider;

/// A wave that runs from its caster in the direction of its target and applies its effect to every character that it
/// meets.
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
