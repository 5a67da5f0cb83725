#pragma once

#include <cstdint>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

/// A shape that can be touched, by fingers and by other shapes. It pushes nothing.
class Collider : public Behaviour {
public:
    /// In the object's space.
    vec3 center{0};
    DESCRIBE(Collider, (), center)

    /// Another collider has come to touch this one, or touches it no more; both sides are told. On the ground only x
    /// and z matter. What is switched off or destroyed ends its contacts, what is switched on begins them anew.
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
    std::uint32_t number_ = 0;   // the younger the higher
    std::uint32_t onCount_ = 0;  // how often it was switched on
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
