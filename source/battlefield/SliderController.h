#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class Sprite;

/// A small bar over somebody, or a row of pips, that shows how much of something is left. It slides to a new value,
/// then tells its owner, who may hide it.
class SliderController : public CachedTransformObject {
public:
    NESTED_ENUM(SliderType, Bar, SpriteList)

    bool canBlinkSlider = false;        // when little is left
    bool disableOnValueHitZero = true;  // a note for its owner, who hides it; it does nothing by itself
    using OnSlided = Event<>;
    OnSlided onSlided;

    void UpdateSlider(int current, int maximum);
    /// The part that is shown, from 0 to 1.
    float SliderValue() const;
    /// Full, and hidden.
    void ResetForegroundLength();
    void EnableSlider(bool isEnable);
    void EnableForegroundAndBackground(bool isEnable);
    /// It is only worth a look while something is missing.
    void HideIfFullOrEmpty();
    void ChangeSliderAlpha(float alpha);
    void BlinkSliderBar(bool isBlink);
    /// So many times as long as usual.
    void RescaleBarSliderX(float scaleMultiplier);
    void ChangeForegroundLength(float value);

    void OnCreated() override;
    void OnFrame() override;

private:
    void ShowPips(int amount);

    SliderType sliderType = SliderType::Bar;
    Ref<Sprite> background, foreground;
    std::vector<Ref<Sprite>> valueListSprite;  // the pips
    vec3 foregroundPos{0};
    float currentSliderValue = 1, nextSliderValue = 1;
    float tweenDirection = 0;
    static constexpr int NONE = -1;
    int maxValue = 0, shownValue = NONE;
    int bgTweenId = Tween::NONE, fgTweenId = Tween::NONE;
    DESCRIBE(SliderController, (CachedTransformObject), sliderType, background, foreground, valueListSprite,
             currentSliderValue, nextSliderValue, maxValue, SliderValue)
};
