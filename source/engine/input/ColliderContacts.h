#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"
#include "engine/input/Collider.h"

/// Keeps a list of all colliders, finds those that touch each other, and raises their events.
class ColliderContacts {
public:
    static ColliderContacts& Get();
    void Add(Collider& collider);
    /// Removes a collider and ends its contacts at once.
    void Remove(Collider& collider);
    void Update();

    /// What is needed of a collider to find its contacts quickly.
    struct Shape {
        vec2 minCorner, maxCorner;  // its bounds on the ground; infinitely far away while the collider is off
        std::uint32_t layer, hears;
        Collider* collider;
    };
    /// Returns the shapes from left to right, with their bounds from the last update.
    const std::vector<Shape>& Shapes() const { return shapes_; }
    static Shape ShapeOf(Collider& collider);
    static bool IsOlder(const Collider* a, const Collider* b) { return a->creationNumber_ < b->creationNumber_; }

private:
    struct ContactChange {
        Collider *listener, *other;
        bool hasBegun;

        /// Sorts the changes into the order in which their events are raised: ended contacts first, then older
        /// colliders before younger ones.
        bool operator<(const ContactChange& later) const;
    };
    void UpdateAndSortShapes();
    void FindContacts();
    /// Called in each update for each collider that touches `listener` and is on one of its layers.
    void ConfirmContact(Collider& listener, Collider& other);
    void RaiseContactEvents();

    std::vector<Shape> shapes_;
    std::vector<ContactChange> changes_;
    std::uint32_t lastCreationNumber_ = 0;
};
