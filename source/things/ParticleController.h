#pragma once

#include "core/ParticleHandler.h"

/// A burst of particles in a battle, for example when the player collects an item. A disabled burst can be used again.
class ParticleController : public ParticleHandler {
public:
    NESTED_ENUM(Type, Sparkling, Potion, Ether, SelectCard, Stars, UnlockCard)

    /// Shows a burst at this position. Returns null if all bursts of this type are in use.
    static ParticleController* Emit(Type type, vec3 position);
    /// Starts an unused burst without moving it, and returns its particle systems. Returns an empty list if all bursts
    /// of this type are in use.
    static std::vector<Ref<ParticleSystem>> Emit(Type type);
    /// Moves the burst back to the parent object that it had when it was created. Does nothing if it had none.
    void ResetParent();

    Type type = Type::Sparkling;
    vec3 displayAngle{0};

    inline static Registry<ParticleController> particles;

    void OnCreated() override;
    void OnEnabled() override;

private:
    static ParticleController* FindFree(Type type);
    Ref<Object> oriParent;
    DESCRIBE(ParticleController, (ParticleHandler), type, displayAngle)
};
