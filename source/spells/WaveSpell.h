#pragma once

#include "spells/BaseSpell.h"

class Collider;

/// Runs from its caster to a place on the ground and farther, and puts its effect on everybody it meets.
class WaveSpell : public BaseSpell {
public:
    float waveTravelDistance = 10;
    float waveDuration = 1.5f;
    TweenType waveTween = TweenType::easeOutQuad;
    Ref<AnimatedSprite> spriteAnimator;

    Sequence Activate(CastSpellInfo info) override;
    void OnCreated() override;

private:
    void OnEntered(Collider* other);
    CastSpellInfo castSpellInfo;
    DESCRIBE(WaveSpell, (BaseSpell), waveTravelDistance, waveDuration, waveTween, spriteAnimator)
};
