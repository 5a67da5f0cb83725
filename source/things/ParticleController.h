#pragma once

#include "core/ParticleHandler.h"

/// A burst on the battlefield: something was picked up or granted. It is free while it is disabled.
class ParticleController : public ParticleHandler {
public:
    NESTED_ENUM(Type, Sparkling, Potion, Ether, SelectCard, Stars, UnlockCard)

    /// The burst, or none when all of the kind are busy.
    static ParticleController* Emit(Type type, vec3 place);
    /// The same where it stands: its particle systems.
    static std::vector<Ref<ParticleSystem>> Emit(Type type);
    /// Back to where it hung when it was created.
    void ResetParent();

    Type type = Type::Sparkling;
    vec3 displayAngle{0};

    inline static Registry<ParticleController> particles;

    void OnCreated() override;
    void OnEnabled() override;

private:
    static ParticleController* Free(Type type);
    Ref<Object> oriParent;
    DESCRIBE(ParticleController, (ParticleHandler), type, displayAngle)
};
