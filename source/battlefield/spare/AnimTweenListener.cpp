#include "battlefield/spare/AnimTweenListener.h"

#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(AnimTweenListener);

namespace {
constexpr const char* FINGER_TOUCH_EVENT = "tap1";  // any other event means that the finger lets go
constexpr float RIPPLE_SCALE = 48, RIPPLE_GROWTH_FACTOR = 1.5f;
constexpr float RIPPLE_SECONDS = 0.2f;
}  // namespace

void AnimTweenListener::OnEnabled() {
    if (animator) animator->onFrameEvent.Add(this, &AnimTweenListener::OnFrameEvent);
}
void AnimTweenListener::OnDisabled() {
    if (animator) animator->onFrameEvent.Remove(this, &AnimTweenListener::OnFrameEvent);
}

/// Shows the ripple when the animated finger touches. When the finger lets go, the ripple grows and fades out.
void AnimTweenListener::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    if (!sprite) return;
    const bool isTouching = *clip->EventText(frame) == FINGER_TOUCH_EVENT;
    if (isTouching) {
        UpdateSpriteScale(1);
        sprite->Alpha(1);
        return;
    }
    Tween::Value(this, 1.0f, RIPPLE_GROWTH_FACTOR, RIPPLE_SECONDS, [this](float value) { UpdateSpriteScale(value); });
    Tween::Value(this, 1.0f, 0.0f, RIPPLE_SECONDS, [this](float alpha) { sprite->Alpha(alpha); });
}

void AnimTweenListener::UpdateSpriteScale(float scaleFactor) { sprite->Scale(vec3(scaleFactor * RIPPLE_SCALE)); }
