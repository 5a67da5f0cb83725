#include "battlefield/SliderController.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(SliderController);

namespace {
constexpr vec3 BAR_SCALE{1920, 192, 96};  // art of 2 pixels becomes 10 units long
constexpr float ART_PIXEL = 0.25f;        // units, at the art's own size
constexpr float SLIDES_PER_SECOND = 5;
constexpr float LITTLE = 0.25f;
constexpr float BLINK_ALPHA = 0.2f, BLINK_SECONDS = 0.5f;

int Blink(const Ref<Sprite>& sprite) {
    return Tween::Value(
        sprite->object, 1.0f, BLINK_ALPHA, BLINK_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); },
        Instant::Hash(TweenType::pingPong));
}
}  // namespace

void SliderController::OnCreated() {
    if (!background || !foreground) return Enabled(false);
    background->Scale(BAR_SCALE);
    foreground->Scale(BAR_SCALE);
    if (sliderType == SliderType::Bar)
        RescaleBarSliderX(1);
    else
        ShowPips(0);
    Helper::SetInheritSortingOrder(background, 0);
    Helper::SetInheritSortingOrder(foreground, 1);
}

// ---- the bar's length

void SliderController::RescaleBarSliderX(float scaleMultiplier) {
    const vec3 usual = background->Scale();
    const vec3 scale(usual.x * scaleMultiplier, usual.y, usual.z);
    background->Scale(scale);
    foreground->Scale(scale);
    foregroundPos = background->object->LocalPosition();
    foregroundPos.x = ART_PIXEL - scale.x / Sprite::PIXEL_PERFECT * ART_PIXEL;
    ChangeForegroundLength(1);
}

/// Changes the length of the filled part. Its left end stays in place.
void SliderController::ChangeForegroundLength(float value) {
    const float length = std::clamp(value, 0.0f, 1.0f) * background->Scale().x;
    Helper::rescaleX(foreground, length);
    Helper::reposLocalX(foreground->object, foregroundPos.x + length / Sprite::PIXEL_PERFECT * ART_PIXEL - ART_PIXEL);
}

float SliderController::SliderValue() const {
    return foreground && background ? foreground->Scale().x / background->Scale().x : 0;
}

void SliderController::ResetForegroundLength() {
    currentSliderValue = 1;
    tweenDirection = 1;
    maxValue = 0;
    shownValue = NONE;
    if (!background || !foreground) return;
    ChangeForegroundLength(1);
    EnableForegroundAndBackground(false);
}

// ---- a new value

void SliderController::UpdateSlider(int current, int maximum) {
    if (!background || !foreground) return;
    if (current == shownValue && maximum == maxValue) return;  // most owners call this in every frame
    Enabled(true);
    shownValue = current;
    if (sliderType == SliderType::SpriteList) return ShowPips(current);

    maxValue = maximum;
    const float value =
        maximum == 0 ? 0 : std::clamp(static_cast<float>(current) / static_cast<float>(maximum), 0.0f, 1.0f);
    currentSliderValue = SliderValue();
    nextSliderValue = value;
    tweenDirection = value - currentSliderValue;
    if (tweenDirection == 0 && current >= maximum) EnableForegroundAndBackground(false);
    BlinkSliderBar(current > 0 && value < LITTLE);
}

void SliderController::OnFrame() {
    EnableForegroundAndBackground(true);
    currentSliderValue += Time::Delta() * SLIDES_PER_SECOND * tweenDirection;
    ChangeForegroundLength(currentSliderValue);

    const int now = Helper::Int100(currentSliderValue), next = Helper::Int100(nextSliderValue);
    if (tweenDirection >= 0 ? now < next : now > next) return;
    ChangeForegroundLength(nextSliderValue);  // the last step may have gone too far
    onSlided();
    Enabled(false);
}

// ---- visibility

void SliderController::EnableSlider(bool isEnable) {
    ChangeSliderAlpha(isEnable ? 1 : 0);
    Enabled(isEnable);
}

void SliderController::EnableForegroundAndBackground(bool isEnable) {
    Helper::SetActive(background, isEnable);
    Helper::SetActive(foreground, isEnable);
}

void SliderController::HideIfFullOrEmpty() {
    if (shownValue <= 0 || shownValue >= maxValue) EnableForegroundAndBackground(false);
}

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

void SliderController::BlinkSliderBar(bool isBlink) {
    if (!canBlinkSlider) return;
    if (isBlink) {
        if (Tween::IsTweening(background->object)) return;
        bgTweenId = Blink(background);
        fgTweenId = Blink(foreground);
        return;
    }
    if (bgTweenId == Tween::NONE) return;
    Tween::Cancel(bgTweenId);
    Tween::Cancel(fgTweenId);
    bgTweenId = fgTweenId = Tween::NONE;
    background->Alpha(1);
    foreground->Alpha(1);
}
