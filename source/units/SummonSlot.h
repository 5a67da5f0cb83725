#pragma once

#include "engine/draw/Animator.h"
#include "engine/scene/Object.h"

/// A place on the summoner's wheel, where one unit walks. Keep a `Ref<SummonSlot>`.
class SummonSlot final : public Referable {
public:
    bool isTaken = false;
    Rect screenPos2d;  // what a finger can touch, in pixels with y downward
    Ref<Object> transform;
    Ref<AnimatedSprite> effectSprite;  // its hint
};
