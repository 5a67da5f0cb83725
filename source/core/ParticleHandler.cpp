#include "core/ParticleHandler.h"

#include <algorithm>

#include "engine/draw/Particles.h"

DESCRIBED_BEHAVIOUR(ParticleHandler);

void ParticleHandler::OnCreated() {
    particleSys.clear();
    for (ParticleSystem* system : object->AllBelow<ParticleSystem>(Inactive::Include)) particleSys.push_back(system);
    Enabled(false);
    OnDisabled();  // `Enabled(false)` does not call it, because the handler is not on yet
}

void ParticleHandler::OnDisabled() {
    EnableRenderer(false);
    for (const auto& system : particleSys) {
        system->EmissionEnabled(false);
        system->Stop();
    }
}

void ParticleHandler::Emit(bool disableAfterwards) {
    Enabled(true);
    if (!disableAfterwards) return Emit_Start();
    Stop(&ParticleHandler::EmitAndDisable);
    Start(EmitAndDisable());
}

/// Plays the particles, and disables this handler when the first particle system emits no more. If this system loops,
/// the handler stays enabled.
Sequence ParticleHandler::EmitAndDisable() {
    if (!particleSys.empty()) {
        Emit_Start();
        if (particleSys.front()->loop) co_return;
        co_await Seconds(ParticleEmitTime());
    }
    Enabled(false);
}

void ParticleHandler::Emit_Start() {
    EnableRenderer(true);
    for (const auto& system : particleSys) {
        system->EmissionEnabled(true);
        system->Play();
    }
}

float ParticleHandler::ParticleEmitTime() const {
    return particleSys.empty() ? 0 : std::max(particleSys.front()->duration, particleSys.front()->PlayTime());
}

void ParticleHandler::EnableRenderer(bool isVisible) {
    for (const auto& system : particleSys) system->Visible(isVisible);
}

void ParticleHandler::SetLooping(bool shouldLoop) {
    // A panel may call this in its OnCreated, before `particleSys` is filled.
    for (ParticleSystem* system : object->AllBelow<ParticleSystem>(Inactive::Include)) system->loop = shouldLoop;
}
