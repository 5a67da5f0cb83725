#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

class Drawable;
class SliderController;
class SortingOrderController;
class Sprite;

// The sprites of spells.

/// A sprite that is shown for some time and can fade or grow meanwhile. It is sorted among the sprites of its owner.
class BaseSpellSprite : public CachedTransformObject {
public:
    float duration = 2;                // seconds until the sprite disappears
    float tweenDurationInSeconds = 2;  // seconds that fading and growing take
    float alphaFrom = 1, alphaTo = 1;
    vec3 scaleFrom{0}, scaleTo{0};
    TweenType tweenType = TweenType::linear;
    bool startOnAwake = false;  // fades and grows whenever it is enabled, even without Init

    /// Shows the sprite for `duration` seconds. `sortingController` sorts the sprites of the owner, and may be null.
    void Init(SortingOrderController* sortingController);

    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(BaseSpellSprite, (CachedTransformObject), duration, tweenDurationInSeconds, alphaFrom, alphaTo, scaleFrom,
             scaleTo, tweenType, startOnAwake)

private:
    AnimatedSprite* Sprite() const;
    void ApplySpriteChange();
    Ref<SortingOrderController> controller;
};

/// Show and hide a sprite of an effect with its clips "Start" and "End". Start these sequences on the sprite itself.
Sequence PlayStartThenDefault(Ref<AnimatedSprite> sprite);
Sequence PlayEndThenHide(Ref<AnimatedSprite> sprite);

/// Marks a sprite of an effect that is shown only while a buff lasts.
class MagicPropertySprite : public CachedTransformObject {
public:
    /// Returns null if the object has no Drawable.
    Drawable* CachedRenderer();
    DESCRIBE(MagicPropertySprite, (CachedTransformObject))

private:
    std::optional<Ref<Drawable>> cachedRenderer;
};

/// Keeps a sprite of an effect at the target's health bar. Must be a direct child of the effect.
class SpellEffectSprite : public CachedTransformObject {
public:
    vec3 offSet{0};

    void OnEnabled() override;
    DESCRIBE(SpellEffectSprite, (CachedTransformObject), offSet)

private:
    void OnSpellEffectActivated(BaseSpellEffect* effect, const CastSpellInfo& info);
    Sequence RepositionSprite(Ref<SliderController> hpBar);
};
