#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class ParticleSystem;

/// Plays particles when it is clicked.
class SpawnParticleButton : public Behaviour, public Touchable {
public:
    Ref<ParticleSystem> particle, particle2;  // both are played at each click; `particle2` may be null
    DESCRIBE(SpawnParticleButton, (), particle, particle2)

    void OnCreated() override;
    void OnClick() override;
};
