#pragma once

#include "engine/draw/Animator.h"
#include "engine/scene/Object.h"

/// A place on the summoner's wheel for one unit. Store a `Ref<SummonSlot>` instead of a pointer: the `Ref` becomes null
/// when the summoner is destroyed.
class SummonSlot final : public Referable {
public:
    bool isTaken = false;
    Rect screenPos2d;  // the touch area, in pixels with y downward
    Ref<Object> transform;
    Ref<AnimatedSprite> effectSprite;  // marks the slot while the player can choose it
};
