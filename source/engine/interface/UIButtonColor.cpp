#include "engine/interface/UIButtonColor.h"

#include <algorithm>

#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Object.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UIButtonColor);

namespace {
Color Mixed(const Color& a, const Color& b, float part) {
    const auto mix = [part](float from, float to) { return from + (to - from) * part; };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}
}  // namespace

UIWidget* UIButtonColor::Widget() const {
    const Object* target = tweenTarget ? tweenTarget.Get() : object;
    return target->Get<UIWidget>();
}

Color UIButtonColor::DefaultColor() const {
    if (default_) return *default_;
    const UIWidget* widget = Widget();
    return tinted_ || !widget ? before_ : widget->color;
}

void UIButtonColor::OnPress(bool isPressed) {
    UIWidget* widget = Widget();
    if (!widget || (!isPressed && !tinted_)) return;
    if (!tinted_) before_ = widget->color;
    tinted_ = true;
    Tween::Cancel(tween_);
    const Color from = widget->color, to = isPressed ? pressed : DefaultColor();
    TweenOptions options;
    options.useEstimatedTime = true;
    if (!isPressed) options.then = [self = Ref<UIButtonColor>(this)] { self->tinted_ = false; };
    const auto step = [widget = Ref<UIWidget>(widget), from, to](float part) {
        if (widget) widget->color = Mixed(from, to, part);
    };
    tween_ = Tween::Value(object, 0, 1, std::max(duration, 0.01f), step, options);
}

void UIButtonColor::OnDisabled() {
    if (!tinted_) return;
    Tween::Cancel(tween_);
    if (UIWidget* widget = Widget()) widget->color = DefaultColor();
    tinted_ = false;
}
