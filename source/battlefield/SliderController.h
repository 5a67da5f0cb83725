#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class Sprite;

/// A small bar on the battlefield that shows how much of a value is left, such as the health of a character. When the
/// value changes, the bar slides to its new length and then fires `onSlided`. A slider of the type `SpriteList` shows a
/// row of dots instead of a bar.
class SliderController : public CachedTransformObject {
public:
    NESTED_ENUM(SliderType, Bar, SpriteList)

    bool canBlinkSlider = false;        // lets the bar blink while the value is low
    bool disableOnValueHitZero = true;  // not used: the owner decides when to hide the bar
    using OnSlided = Event<>;
    OnSlided onSlided;

    /// Shows the value `current` out of `maximum`. The bar slides to its new length.
    void UpdateSlider(int current, int maximum);
    /// Returns the filled part of the bar, from 0 to 1.
    float SliderValue() const;
    /// Fills the bar and hides it.
    void ResetForegroundLength();
    /// Shows or hides the whole slider, whether it is a bar or a row of dots.
    void EnableSlider(bool isVisible);
    void EnableForegroundAndBackground(bool isVisible);
    void HideIfFullOrEmpty();
    void ChangeSliderAlpha(float alpha);
    void BlinkSliderBar(bool shouldBlink);
    /// Multiplies the length of the whole bar by `lengthFactor`, and fills the bar.
    void RescaleBarSliderX(float lengthFactor);
    /// Fills this fraction of the bar at once, without a slide: 0 empties the bar, 1 fills it.
    void ChangeForegroundLength(float filledFraction);

    void OnCreated() override;
    void OnFrame() override;

private:
    void ShowPips(int amount);

    SliderType sliderType = SliderType::Bar;
    Ref<Sprite> background, foreground;
    std::vector<Ref<Sprite>> valueListSprite;  // the dots (pips), if the value is shown by dots instead of a bar
    /// The position of the bar's filled part, before ChangeForegroundLength moves it.
    vec3 foregroundPos{0};
    float currentSliderValue = 1;  // the fraction of the bar that is filled now
    float nextSliderValue = 1;     // the fraction that is filled at the end of the slide
    float tweenDirection = 0;      // despite its name, the distance of the whole slide; negative if the value falls
    static constexpr int NONE = -1;
    int maxValue = 0, shownValue = NONE;
    int bgTweenId = Tween::NONE, fgTweenId = Tween::NONE;
    DESCRIBE(SliderController, (CachedTransformObject), sliderType, background, foreground, valueListSprite,
             currentSliderValue, nextSliderValue, maxValue, SliderValue)
};
