#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"
#include "engine/input/Collider.h"

/// All colliders, and who touches whom.
class Touches {
public:
    static Touches& Get();
    void Join(Collider& collider);
    /// Ends its contacts at once.
    void Leave(Collider& collider);
    void Update();

    struct Shape {
        vec2 low, high;  // on the ground; beyond everything while it is off
        Collider* collider;
    };
    /// From left to right, as they lay when the contacts were looked at last.
    const std::vector<Shape>& Shapes() const { return shapes_; }
    static Shape ShapeOf(Collider& collider);
    static bool IsOlder(const Collider* a, const Collider* b) { return a->number_ < b->number_; }

private:
    struct Touch {
        Collider *older, *younger;
        // Which time each of them was on: to be off for a moment ends a contact, too.
        std::uint32_t olderOn, youngerOn;

        bool operator<(const Touch& other) const;
    };
    void Place();
    void Sweep();
    static void Tell(const Touch& touch, Event<Collider*> Collider::*event);

    std::vector<Shape> shapes_;
    std::vector<Touch> touches_, before_, changed_;
    std::uint32_t numbers_ = 0;
};
