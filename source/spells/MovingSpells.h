#pragma once

#include "spells/BaseSpell.h"

class Collider;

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
