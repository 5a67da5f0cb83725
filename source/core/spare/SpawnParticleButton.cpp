/*
 * Keeps the particle objects inactive from creation until a click activates and plays them.
 */
#include "core/spare/SpawnParticleButton.h"

#include "engine/draw/Particles.h"

DESCRIBED_BEHAVIOUR(SpawnParticleButton);

void SpawnParticleButton::OnCreated() {
    // Must be assigned, unlike `particle2`, because it is used without a check.
    particle->object->Active(false);
    if (particle2) particle2->object->Active(false);
}

void SpawnParticleButton::OnClick() {
    for (const Ref<ParticleSystem>& system : {particle, particle2}) {
        if (!system) continue;
        system->object->Active(true);
        system->Play();
    }
}
