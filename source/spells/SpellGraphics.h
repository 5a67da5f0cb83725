#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

class Drawable;
class SliderController;
class SortingOrderController;
class Sprite;

// The pictures that abilities leave behind.

/// A picture that stays for a while, and may fade or grow meanwhile. Drawn among the sprites of whom it belongs to.
class BaseSpellSprite : public CachedTransformObject {
public:
    float duration = 2;
    float tweenDurationInSeconds = 2;
    float alphaFrom = 1, alphaTo = 1;
    vec3 scaleFrom{0}, scaleTo{0};
    TweenType tweenType = TweenType::linear;
    bool startOnAwake = false;  // fades and grows whenever it appears, also without an owner

    /// The owner's sorting may be none.
    void Init(SortingOrderController* controller);

    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(BaseSpellSprite, (CachedTransformObject), duration, tweenDurationInSeconds, alphaFrom, alphaTo, scaleFrom,
             scaleTo, tweenType, startOnAwake)

private:
    AnimatedSprite* Sprite() const;
    void ApplySpriteChange();
    Ref<SortingOrderController> controller;
};

/// These run on a picture of an effect. What lasts grows before it goes round, and shrinks before it is gone.
Sequence Appear(Ref<AnimatedSprite> picture);
Sequence Vanish(Ref<AnimatedSprite> picture);

/// Marks a picture of an effect that a buff shows, while it holds.
class MagicPropertySprite : public CachedTransformObject {
public:
    /// None if there is nothing to see.
    Drawable* CachedRenderer();
    DESCRIBE(MagicPropertySprite, (CachedTransformObject))

private:
    std::optional<Ref<Drawable>> cachedRenderer;
};

/// Keeps a picture of an effect at its target's health bar. Lies directly below the effect.
class SpellEffectSprite : public CachedTransformObject {
public:
    vec3 offSet{0};

    void OnEnabled() override;
    DESCRIBE(SpellEffectSprite, (CachedTransformObject), offSet)

private:
    void OnSpellEffectActivated(BaseSpellEffect* effect, const CastSpellInfo& info);
    Sequence RepositionSprite(Ref<SliderController> hpBar);
};
