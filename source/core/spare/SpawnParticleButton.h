#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class ParticleSystem;

/// Lets sparks fly when it is clicked.
class SpawnParticleButton : public Behaviour, public Touchable {
public:
    Ref<ParticleSystem> particle, particle2;  // the second may be missing
    DESCRIBE(SpawnParticleButton, (), particle, particle2)

    void OnCreated() override;
    void OnClick() override;
};
