#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/ItemType.h"

/// How something jumps out of whoever drops it. Height is shown as depth: up the screen.
class ItemDropController : public CachedTransformObject {
public:
    using Direction = ItemDropDirection;

    float distance = 50;  // sideways, over all bounces
    float startHeight = 20;
    float time = 1;
    Direction dropDirection = Direction::None;
    std::vector<float> distances;  // of each bounce; made from `distance` if there are none

    Object* ThisTransform() const { return object; }
    void Drop();
    Event<> onItemDrop;  // it has landed
    void ItemDropped() { onItemDrop(); }

private:
    void CalculateDistances();
    Sequence Bounce(std::vector<float> ways);
    Sequence DropUp();
    void Rise(float height, float seconds);
    void Fall(float seconds);

    float ground = 0;  // its depth before the drop
    DESCRIBE(ItemDropController, (CachedTransformObject), distance, startHeight, time, dropDirection, distances)
};
