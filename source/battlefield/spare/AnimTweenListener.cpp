#include "battlefield/spare/AnimTweenListener.h"

#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(AnimTweenListener);

namespace {
constexpr const char* TOUCHES = "tap1";  // the finger touches; any other event means that it lets go
constexpr float SCALE = 48, GROWS_TO = 1.5f;
constexpr float SECONDS = 0.2f;
}  // namespace

void AnimTweenListener::OnEnabled() {
    if (animator) animator->onFrameEvent.Add(this, &AnimTweenListener::OnFrameEvent);
}
void AnimTweenListener::OnDisabled() {
    if (animator) animator->onFrameEvent.Remove(this, &AnimTweenListener::OnFrameEvent);
}

void AnimTweenListener::OnFrameEvent(AnimatedSprite*, const Clip* clip, int frame) {
    if (!sprite) return;
    if (*clip->EventText(frame) == TOUCHES) {
        UpdateSpriteScale(1);
        sprite->Alpha(1);
        return;
    }
    Tween::Value(this, 1.0f, GROWS_TO, SECONDS, [this](float value) { UpdateSpriteScale(value); });
    Tween::Value(this, 1.0f, 0.0f, SECONDS, [this](float alpha) { sprite->Alpha(alpha); });
}

void AnimTweenListener::UpdateSpriteScale(float value) { sprite->Scale(vec3(value * SCALE)); }
