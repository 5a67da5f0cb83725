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
        std::uint32_t layer, hears;
        Collider* collider;
    };
    /// From left to right, as they lay when the contacts were looked at last.
    const std::vector<Shape>& Shapes() const { return shapes_; }
    static Shape ShapeOf(Collider& collider);
    static bool IsOlder(const Collider* a, const Collider* b) { return a->number_ < b->number_; }

private:
    struct Change {
        Collider *hearer, *other;
        bool begins;

        /// Ends come first, then the older pair, then its older side.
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
