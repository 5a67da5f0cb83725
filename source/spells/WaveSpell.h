#pragma once

#include "spells/BaseSpell.h"

class Collider;

/// A wave that runs from the caster in the direction of the target. The wave applies its effect to all characters of
/// the affected side in its path.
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
