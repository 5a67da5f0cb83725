#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

/// A shape that can be touched, by fingers and by other shapes. It pushes nothing.
class Collider : public Behaviour {
public:
    /// In the object's space.
    vec3 center{0};
    /// The layers whose colliders it is told of. The fewer, the cheaper.
    LayerMask hears = ~0u;
    DESCRIBE(Collider, (), center, hears)

    /// Another collider that this one hears has come to touch it, or touches it no more. On the ground only x and z
    /// matter. What is switched off or destroyed ends its contacts, what is switched on begins them anew.
    Event<Collider*> onContact;
    Event<Collider*> onContactEnded;

    vec3 WorldCenter() const;

    ~Collider() override;
    void OnCreated() override;
    void OnEnabled() override { ++onCount_; }
    void OnDestroyed() override;

    /// How far it reaches from its middle along the axes of the world.
    virtual vec3 Reach() const = 0;
    /// How far along the ray it is met; below 0 if it is not.
    virtual float Meet(vec3 from, vec3 direction) const = 0;
    virtual bool IsRound() const { return false; }

private:
    friend class Touches;
    /// Somebody who touches this and is heard.
    struct Neighbour {
        Collider* collider;
        // How often the two were switched on: to be off for a moment ends a contact, too.
        std::uint32_t onCounts;
    };
    std::vector<Neighbour> neighbours_;
    std::size_t met_ = 0;       // how many of them, from the first on, this update has met again
    std::uint32_t number_ = 0;  // the younger the higher
    std::uint32_t onCount_ = 0;
};

class BoxCollider : public Collider {
public:
    vec3 size{1};
    DESCRIBE(BoxCollider, (Collider), size)

    vec3 Reach() const override;
    float Meet(vec3 from, vec3 direction) const override;
};

class SphereCollider : public Collider {
public:
    float radius = 0.5f;
    DESCRIBE(SphereCollider, (Collider), radius)

    vec3 Reach() const override;
    float Meet(vec3 from, vec3 direction) const override;
    bool IsRound() const override { return true; }
};

/// Says that an object is moved by the game alone. Nothing falls and nothing is pushed here, so there is no more to it.
class Body : public Behaviour {
public:
    bool kinematic = true;
    bool gravity = false;
    DESCRIBE(Body, (), kinematic, gravity)
};
