#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/ItemType.h"

/// Lets an object, such as an item that an enemy drops, jump up and bounce on the ground. To jump, the object moves
/// along the z axis, which points up the screen.
class ItemDropController : public CachedTransformObject {
public:
    using Direction = ItemDropDirection;

    float distance = 50;  // how far the object moves to the side in all bounces together, in world units
    float startHeight = 20;
    float time = 1;
    Direction dropDirection = Direction::None;
    /// How far the object moves to the side in each bounce, in world units. If the list is empty, it is calculated from
    /// `distance`.
    std::vector<float> distances;

    Object* ThisTransform() const { return object; }
    void Drop();
    Event<> onItemDrop;  // fires when the object has landed
    void ItemDropped() { onItemDrop(); }

private:
    void CalculateDistances();
    Sequence Bounce(std::vector<float> bounceDistances);
    Sequence DropUp();
    void Rise(float height, float seconds);
    void Fall(float seconds);

    float ground = 0;  // the z position at which the object starts and lands
    DESCRIBE(ItemDropController, (CachedTransformObject), distance, startHeight, time, dropDirection, distances)
};
