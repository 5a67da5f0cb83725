#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Space.h"
#include "engine/input/Collider.h"

/// Keeps a list of all colliders, finds those that touch each other, and raises their contact events.
class ColliderContacts {
public:
    static ColliderContacts& Get();
    void Add(Collider& collider);
    /// Removes a collider and ends its contacts. The events `onContactEnded` are raised inside this call.
    void Remove(Collider& collider);
    void Update();

    /// A copy of the values of a collider that the search for contacts needs. These copies lie side by side in memory,
    /// which makes the search faster.
    struct Shape {
        // The collider's bounds on the ground. Infinitely far away if the collider is off or belongs to the interface,
        // because it can have no contacts then.
        vec2 minCorner, maxCorner;
        std::uint32_t layer, hears;
        Collider* collider;
    };
    /// Returns the shapes of all colliders, sorted by their left edges. Their positions are those of the last `Update`.
    const std::vector<Shape>& Shapes() const { return shapes_; }
    /// Returns the shape of a collider with its current bounds.
    static Shape ShapeOf(Collider& collider);
    static bool IsOlder(const Collider* a, const Collider* b) { return a->creationNumber_ < b->creationNumber_; }

private:
    /// A contact between two colliders that has begun or ended. The collider `listener` fires the event, which passes
    /// the collider `other`.
    struct ContactChange {
        Collider *listener, *other;
        bool hasBegun;

        /// Sorts the changes into the order in which their events are raised: all contacts that have ended, then all
        /// that have begun. In both groups, those of older colliders come first.
        bool operator<(const ContactChange& later) const;
    };
    void UpdateAndSortShapes();
    void FindContacts();
    void ConfirmContact(Collider& listener, Collider& other);
    void RaiseContactEvents();

    std::vector<Shape> shapes_;
    std::vector<ContactChange> changes_;
    std::uint32_t lastCreationNumber_ = 0;
};
