#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

class Drawable;
class SliderController;
class SortingOrderController;
class Sprite;

/// A sprite that a spell shows at a character for some time. The sprite can fade or grow meanwhile.
class BaseSpellSprite : public CachedTransformObject {
public:
    float duration = 2;                // seconds until the sprite disappears
    float tweenDurationInSeconds = 2;  // seconds that fading and growing take
    float alphaFrom = 1, alphaTo = 1;
    vec3 scaleFrom{0}, scaleTo{0};
    TweenType tweenType = TweenType::linear;
    bool startOnAwake = false;  // if true, fading and growing start whenever the sprite is enabled, even without `Init`

    /// Shows the sprite for `duration` seconds. `sortingController` belongs to the character, and draws the sprite in
    /// the right order with the character's own sprites. `sortingController` can be null.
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

/// Plays the sprite's clip "Start", and then its default clip. Run this sequence on the sprite itself:
/// `sprite->Start(PlayStartThenDefault(sprite))`
Sequence PlayStartThenDefault(Ref<AnimatedSprite> sprite);
/// Plays the sprite's clip "End" and then hides the sprite. Run this sequence on the sprite itself:
/// `sprite->Start(PlayEndThenHide(sprite))`
Sequence PlayEndThenHide(Ref<AnimatedSprite> sprite);

/// Marks a sprite that is only visible while a buff (a changed value of a character) lasts.
class MagicPropertySprite : public CachedTransformObject {
public:
    /// Returns the Drawable of this object, or null if there is none.
    Drawable* CachedRenderer();
    DESCRIBE(MagicPropertySprite, (CachedTransformObject))

private:
    std::optional<Ref<Drawable>> cachedRenderer;
};

/// Shows a sprite of a spell effect at the health bar of the affected character. The object with this component must be
/// a direct child of the effect's object.
class SpellEffectSprite : public CachedTransformObject {
public:
    vec3 offSet{0};  // position of the sprite relative to the health bar

    void OnEnabled() override;
    DESCRIBE(SpellEffectSprite, (CachedTransformObject), offSet)

private:
    void OnSpellEffectActivated(BaseSpellEffect* effect, const CastSpellInfo& info);
    Sequence RepositionSprite(Ref<SliderController> hpBar);
};
