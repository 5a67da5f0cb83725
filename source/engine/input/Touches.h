#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"
#include "engine/input/Collider.h"

/// All colliders, and the contacts between them.
class Touches {
public:
    static Touches& Get();
    void Join(Collider& collider);
    /// Removes a collider and ends its contacts at once.
    void Leave(Collider& collider);
    void Update();

    struct Shape {
        vec2 low, high;  // its bounds on the ground; infinitely far away while the collider is off
        std::uint32_t layer, hears;
        Collider* collider;
    };
    /// Returns the shapes from left to right, with their bounds from the last update.
    const std::vector<Shape>& Shapes() const { return shapes_; }
    static Shape ShapeOf(Collider& collider);
    static bool IsOlder(const Collider* a, const Collider* b) { return a->number_ < b->number_; }

private:
    struct Change {
        Collider *hearer, *other;
        bool begins;

        /// Sorts the changes into the order in which their events are raised: ended contacts first, then older
        /// colliders before younger ones.
        bool operator<(const Change& later) const;
    };
    void Place();
    void Sweep();
    void Note(Collider& hearer, Collider& other);
    void Tell();

    std::vector<Shape> shapes_;
    std::vector<Change> changes_;
    std::uint32_t numbers_ = 0;
};
