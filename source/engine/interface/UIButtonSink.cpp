#include "engine/interface/UIButtonSink.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Object.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UIButtonSink);

namespace {
const std::string PRESSED = "_down";
}

void UIButtonSink::Gather() {
    ShowPressed(false);  // another finger may have come down in the same frame
    pictures_.clear();
    others_.clear();
    for (UIWidget* widget : object->AllBelow<UIWidget>()) {
        auto* sprite = dynamic_cast<UISprite*>(widget);
        if (sprite && sprite->atlas && sprite->atlas->Has(sprite->spriteName + PRESSED))
            pictures_.emplace_back(sprite);
        else
            others_.emplace_back(widget->object);
    }
}

void UIButtonSink::ShowPressed(bool isPressed) {
    for (const Ref<UISprite>& sprite : pictures_) {
        if (!sprite || sprite->spriteName.ends_with(PRESSED) == isPressed) continue;
        if (isPressed)
            sprite->spriteName += PRESSED;
        else
            sprite->spriteName.resize(sprite->spriteName.size() - PRESSED.size());
    }
}

/// Moves everything only by the difference, so that other movements of the button are not disturbed.
void UIButtonSink::Sink(float to) {
    for (const Ref<Object>& other : others_)
        if (other) other->LocalPosition(other->LocalPosition() - vec3(0, to - sunk_, 0));
    sunk_ = to;
}

void UIButtonSink::OnPress(bool isPressed) {
    if (isPressed && sunk_ == 0) Gather();
    ShowPressed(isPressed);
    Tween::Cancel(tween_);
    TweenOptions options;
    options.ease = TweenType::easeOutQuad;
    options.useEstimatedTime = true;
    // The tween belongs to no object. Otherwise the button would stay sunk if all of its tweens were cancelled.
    tween_ = Tween::Value(
        nullptr, sunk_, isPressed ? depth : 0, isPressed ? sinkTime : riseTime,
        [self = Ref<UIButtonSink>(this)](float to) { self->Sink(to); }, options);
}

void UIButtonSink::OnDisabled() {
    Tween::Cancel(tween_);
    ShowPressed(false);
    Sink(0);
}
