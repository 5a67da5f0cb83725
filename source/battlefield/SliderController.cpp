#include "battlefield/SliderController.h"

#include <algorithm>

#include "core/Helper.h"
#include "engine/draw/Sprite.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(SliderController);

namespace {
constexpr vec3 BAR_SCALE{1920, 192, 96};       // art of 2 pixels becomes 10 units long
constexpr float HALF_ART_LENGTH = 0.25f;       // half the length of the art at its original size
constexpr float SLIDE_SPEED = 5;               // complete slides per second
constexpr float BLINK_BELOW_FRACTION = 0.25f;  // of the maximum
constexpr float BLINK_ALPHA = 0.2f, BLINK_SECONDS = 0.5f;

/// Makes a sprite blink until the returned tween is cancelled.
int StartBlinking(const Ref<Sprite>& sprite) {
    return Tween::Value(sprite->object, 1.0f, BLINK_ALPHA, BLINK_SECONDS,
                        [sprite](float alpha) { sprite->Alpha(alpha); }, {.loopType = TweenType::pingPong});
}
}  // namespace

/// Prepares the two sprites of the bar. `background` shows its whole length, and `foreground` the filled part. Sliders
/// of the type SpriteList show their value by a row of dots (pips).
void SliderController::OnCreated() {
    if (!background || !foreground) return Enabled(false);
    background->Scale(BAR_SCALE);
    foreground->Scale(BAR_SCALE);
    if (sliderType == SliderType::Bar)
        RescaleBarSliderX(/*lengthFactor=*/1);
    else
        ShowPips(0);  // no dots until there is a value
    Helper::SetInheritSortingOrder(background, /*orderOffset=*/0);
    Helper::SetInheritSortingOrder(foreground, /*orderOffset=*/1);  // in front of the background
}

// ---- the bar's length

/// Makes the whole bar longer or shorter by this factor, and fills the bar.
void SliderController::RescaleBarSliderX(float lengthFactor) {
    vec3 scale = background->Scale();
    scale.x *= lengthFactor;
    background->Scale(scale);
    foreground->Scale(scale);

    const float stretch = scale.x / Sprite::PIXEL_PERFECT;  // 1 if the art has its original length
    const float halfBarLength = stretch * HALF_ART_LENGTH;
    const float leftEnd = -halfBarLength;  // the middle of the bar is at x = 0

    // Without stretching, the filled part is a short piece at the left end of the bar. Store the middle of this piece.
    foregroundPos = background->object->LocalPosition();
    foregroundPos.x = leftEnd + HALF_ART_LENGTH;
    ChangeForegroundLength(1);  // stretches the piece over the whole bar
}

/// Changes the length of the filled part. Its left end stays in place.
void SliderController::ChangeForegroundLength(float filledFraction) {
    const float length = std::clamp(filledFraction, 0.0f, 1.0f) * background->Scale().x;
    Helper::rescaleX(foreground, length);
    const float halfLength = length / Sprite::PIXEL_PERFECT * HALF_ART_LENGTH;
    Helper::reposLocalX(foreground->object, foregroundPos.x - HALF_ART_LENGTH + halfLength);
}

float SliderController::SliderValue() const {
    return foreground && background ? foreground->Scale().x / background->Scale().x : 0;
}

/// Fills the bar at once and hides it, for example when a new character uses it.
void SliderController::ResetForegroundLength() {
    // If the bar is still sliding, the slide ends in the next frame: its present and its final value are now the same.
    currentSliderValue = nextSliderValue = 1;
    tweenDirection = 1;

    // Forget the old value, so that `UpdateSlider` shows the next one even if both are the same.
    maxValue = 0;
    shownValue = NONE;

    if (!background || !foreground) return;
    ChangeForegroundLength(1);
    EnableForegroundAndBackground(false);
}

// ---- a new value

/// Shows a new value. A bar begins to slide to its new length, and a row of dots (pips) changes at once.
void SliderController::UpdateSlider(int current, int maximum) {
    if (!background || !foreground) return;
    const bool isShownAlready = current == shownValue && maximum == maxValue;
    if (isShownAlready) return;
    Enabled(true);  // from now on, `OnFrame` runs until the slide is over
    shownValue = current;
    const bool showsDots = sliderType == SliderType::SpriteList;
    if (showsDots) return ShowPips(current);

    // Slide from the old length to the new one. Both are fractions of the whole bar, from 0 to 1.
    maxValue = maximum;
    const float newFraction =
        maximum == 0 ? 0 : std::clamp(static_cast<float>(current) / static_cast<float>(maximum), 0.0f, 1.0f);
    currentSliderValue = SliderValue();
    nextSliderValue = newFraction;
    tweenDirection = newFraction - currentSliderValue;  // the distance to slide

    // A full bar is only visible while it slides. If the bar was full before, there is nothing to slide.
    const bool wasFullBefore = tweenDirection == 0 && current >= maximum;
    if (wasFullBefore) EnableForegroundAndBackground(false);

    const bool isLow = current > 0 && newFraction < BLINK_BELOW_FRACTION;
    BlinkSliderBar(isLow);
}

/// Continues to slide to the new value, and fires `onSlided` at the end.
void SliderController::OnFrame() {
    EnableForegroundAndBackground(true);         // the bar is always visible while it slides
    const float slideDistance = tweenDirection;  // from the old value to the new one; negative if the value has fallen
    currentSliderValue += Time::Delta() * SLIDE_SPEED * slideDistance;  // so all slides take equally long
    ChangeForegroundLength(currentSliderValue);

    // The bar has arrived when it has reached or passed the new value, both rounded to whole percents.
    const int currentPercent = Helper::Int100(currentSliderValue), targetPercent = Helper::Int100(nextSliderValue);
    const bool hasArrived = slideDistance >= 0 ? currentPercent >= targetPercent : currentPercent <= targetPercent;
    if (!hasArrived) return;
    ChangeForegroundLength(nextSliderValue);  // the last step may have gone too far
    onSlided();                               // listeners hide the bar if it is full or empty
    Enabled(false);
}

// ---- visibility

void SliderController::EnableSlider(bool isVisible) {
    ChangeSliderAlpha(isVisible ? 1 : 0);
    Enabled(isVisible);
}

void SliderController::EnableForegroundAndBackground(bool isVisible) {
    Helper::SetActive(background, isVisible);
    Helper::SetActive(foreground, isVisible);
}

void SliderController::HideIfFullOrEmpty() {
    if (shownValue <= 0 || shownValue >= maxValue) EnableForegroundAndBackground(false);
}

/// Sets the opacity of the bar, or of the pips that are shown instead.
void SliderController::ChangeSliderAlpha(float alpha) {
    if (sliderType == SliderType::SpriteList) {
        for (const Ref<Sprite>& pip : valueListSprite) pip->Alpha(alpha);
        return;
    }
    if (background) background->Alpha(alpha);
    if (foreground) foreground->Alpha(alpha);
}

void SliderController::ShowPips(int amount) {
    for (std::size_t i = 0; i < valueListSprite.size(); ++i)
        Helper::SetActive(valueListSprite[i], static_cast<int>(i) < amount);
}

/// Makes the bar blink, or stops the blinking.
void SliderController::BlinkSliderBar(bool shouldBlink) {
    if (!canBlinkSlider) return;
    if (shouldBlink) {
        const bool isAlreadyBlinking = Tween::IsTweening(background->object);
        if (isAlreadyBlinking) return;
        bgTweenId = StartBlinking(background);
        fgTweenId = StartBlinking(foreground);
        return;
    }
    if (bgTweenId == Tween::NONE) return;
    Tween::Cancel(bgTweenId);
    Tween::Cancel(fgTweenId);
    bgTweenId = fgTweenId = Tween::NONE;
    background->Alpha(1);
    foreground->Alpha(1);
}
