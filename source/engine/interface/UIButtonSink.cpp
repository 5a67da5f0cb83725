#include "engine/interface/UIButtonSink.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Object.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UIButtonSink);

namespace {
const std::string PRESSED_SPRITE_SUFFIX = "_down";
}

/// Prepares the button for a press. Divides its widgets into two lists: sprites that have a pressed form, such as
/// "button_down" for "button", and all other widgets, which move down instead.
void UIButtonSink::CollectWidgets() {
    // Give sprites that look pressed their normal names back. Otherwise the loop would look for "button_down_down".
    ShowPressedSprites(false);

    pressableSprites_.clear();
    sinkingObjects_.clear();
    for (UIWidget* widget : object->AllBelow<UIWidget>()) {
        auto* sprite = dynamic_cast<UISprite*>(widget);
        const bool hasPressedForm =
            sprite && sprite->atlas && sprite->atlas->Has(sprite->spriteName + PRESSED_SPRITE_SUFFIX);
        if (hasPressedForm)
            pressableSprites_.emplace_back(sprite);
        else
            sinkingObjects_.emplace_back(widget->object);
    }
}

/// Changes each sprite to its pressed form, "button_down", or back to its normal form, "button".
void UIButtonSink::ShowPressedSprites(bool isPressed) {
    for (const Ref<UISprite>& sprite : pressableSprites_) {
        if (!sprite) continue;
        const bool looksPressed = sprite->spriteName.ends_with(PRESSED_SPRITE_SUFFIX);
        if (looksPressed == isPressed) continue;
        if (isPressed)
            sprite->spriteName += PRESSED_SPRITE_SUFFIX;
        else
            sprite->spriteName.resize(sprite->spriteName.size() - PRESSED_SPRITE_SUFFIX.size());
    }
}

/// Moves the widgets of the button down, to this distance from where they were before the press. They move only by the
/// difference to their current depth, so that other movements of the button are not disturbed.
void UIButtonSink::MoveToDepth(float newDepth) {
    for (const Ref<Object>& sinkingObject : sinkingObjects_)
        if (sinkingObject)
            sinkingObject->LocalPosition(sinkingObject->LocalPosition() - vec3(0, newDepth - currentDepth_, 0));
    currentDepth_ = newDepth;
}

/// Lets the button sink when it is pressed, and rise when it is released.
void UIButtonSink::OnPress(bool isPressed) {
    if (isPressed && currentDepth_ == 0) CollectWidgets();
    ShowPressedSprites(isPressed);
    Tween::Cancel(tweenId_);
    TweenOptions options;
    options.ease = TweenType::easeOutQuad;
    options.isRealTime = true;  // also while the game is paused
    // The tween has no owner, so that the button also rises if other code cancels all tweens of the button's object.
    // `OnDisabled` ends the tween.
    tweenId_ = Tween::Value(
        /*owner=*/nullptr, currentDepth_, isPressed ? depth : 0, isPressed ? sinkTime : riseTime,
        [self = Ref<UIButtonSink>(this)](float newDepth) { self->MoveToDepth(newDepth); }, options);
}

void UIButtonSink::OnDisabled() {
    Tween::Cancel(tweenId_);
    ShowPressedSprites(false);
    MoveToDepth(0);
}
