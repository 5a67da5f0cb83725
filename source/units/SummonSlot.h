#pragma once

#include "engine/draw/Animator.h"
#include "engine/scene/Object.h"

/// A place beside the summoner where one unit walks. Her slots form a circle around her, the wheel. Store a
/// `Ref<SummonSlot>` instead of a pointer: the `Ref` becomes null when the summoner is destroyed.
class SummonSlot final : public Referable {
public:
    bool isTaken = false;
    Rect screenPos2d;  // the area of the screen where a touch hits the slot, in pixels from the upper left corner
    Ref<Object> transform;
    Ref<AnimatedSprite> effectSprite;  // a mark on the ground, visible while the player can choose this slot
};
