#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

/// A shape that detects touches by fingers and contacts with other shapes. It never blocks or pushes other objects.
class Collider : public Behaviour {
public:
    /// The middle of the shape, in the local coordinates of its object.
    vec3 center{0};
    /// This collider fires `onContact` and `onContactEnded` only for colliders on these layers. A layer is a group of
    /// objects, such as "Enemy". Fewer layers save time.
    LayerMask hears = ~0u;
    DESCRIBE(Collider, (), center, hears)

    /// Fires when another collider begins to touch this one, or when one of the two is switched on while they touch.
    /// Passes the other collider. Two colliders touch if they overlap when seen from above, even at different heights.
    Event<Collider*> onContact;
    /// Fires when another collider no longer touches this one. Switching off or destroying one of the two also ends the
    /// contact. Passes the other collider.
    Event<Collider*> onContactEnded;

    vec3 WorldCenter() const;

    ~Collider() override;
    void OnCreated() override;
    void OnEnabled() override { ++enableCount_; }
    void OnDestroyed() override;

    /// Returns half of the shape's size along each axis of the world.
    virtual vec3 HalfExtents() const = 0;
    /// Returns the distance from the start of a ray to the point where it hits the shape, or a negative number if it
    /// misses the shape. `rayDirection` must have the length 1.
    virtual float DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const = 0;
    virtual bool IsRound() const { return false; }

private:
    friend class ColliderContacts;
    /// Another collider that touches this one.
    struct Neighbour {
        Collider* collider;
        // The sum of both colliders' `enableCount_` when the contact began. If it has grown since, one of them was off
        // for a moment, which has ended the contact.
        std::uint32_t enableCountSum;
    };
    std::vector<Neighbour> neighbours_;
    /// During an update of the contacts, the colliders that are found to touch this one move to the front of
    /// `neighbours_`. This is their number so far. 0 if no update is running.
    std::size_t confirmedCount_ = 0;
    std::uint32_t creationNumber_ = 0;  // higher for younger colliders; 0 if not in the list of `ColliderContacts`
    std::uint32_t enableCount_ = 0;     // how often this collider has been switched on
};

class BoxCollider : public Collider {
public:
    vec3 size{1};
    DESCRIBE(BoxCollider, (Collider), size)

    vec3 HalfExtents() const override;
    float DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const override;
};

class SphereCollider : public Collider {
public:
    float radius = 0.5f;
    DESCRIBE(SphereCollider, (Collider), radius)

    vec3 HalfExtents() const override;
    float DistanceAlongRay(vec3 rayOrigin, vec3 rayDirection) const override;
    bool IsRound() const override { return true; }
};

/// Has no effect, because the engine simulates no physics. Exists because objects in the content have it.
class Body : public Behaviour {
public:
    bool kinematic = true;
    bool gravity = false;
    DESCRIBE(Body, (), kinematic, gravity)
};
