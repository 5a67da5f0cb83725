#include "engine/interface/UIButtonColor.h"

#include <algorithm>

#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Object.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UIButtonColor);

namespace {
Color InterpolateColor(const Color& a, const Color& b, float fraction) {
    const auto interpolate = [fraction](float from, float to) { return from + (to - from) * fraction; };
    return {interpolate(a.r, b.r), interpolate(a.g, b.g), interpolate(a.b, b.b), interpolate(a.a, b.a)};
}
}  // namespace

UIWidget* UIButtonColor::TargetWidget() const {
    const Object* target = tweenTarget ? tweenTarget.Get() : object;
    return target->Get<UIWidget>();
}

Color UIButtonColor::DefaultColor() const {
    if (customDefaultColor_) return *customDefaultColor_;
    const UIWidget* widget = TargetWidget();
    return isTinted_ || !widget ? colorBeforePress_ : widget->color;
}

/// Tints the widget when its button is pressed, and restores the old colour when the button is released.
void UIButtonColor::OnPress(bool isPressed) {
    UIWidget* widget = TargetWidget();
    if (!widget) return;
    if (!isPressed && !isTinted_) return;
    // If the tint of the last press is still fading, the widget does not have its own colour now. Keep the stored one.
    if (!isTinted_) colorBeforePress_ = widget->color;
    isTinted_ = true;

    Tween::Cancel(tweenId_);
    const Color startColor = widget->color, endColor = isPressed ? pressed : DefaultColor();
    TweenOptions options;
    options.isRealTime = true;  // also while the game is paused
    if (!isPressed) options.then = [self = Ref<UIButtonColor>(this)] { self->isTinted_ = false; };
    const auto applyColor = [widget = Ref<UIWidget>(widget), startColor, endColor](float fraction) {
        if (widget) widget->color = InterpolateColor(startColor, endColor, fraction);
    };
    tweenId_ = Tween::Value(object, 0, 1, std::max(duration, 0.01f), applyColor, options);
}

void UIButtonColor::OnDisabled() {
    if (!isTinted_) return;
    Tween::Cancel(tweenId_);
    if (UIWidget* widget = TargetWidget()) widget->color = DefaultColor();
    isTinted_ = false;
}
