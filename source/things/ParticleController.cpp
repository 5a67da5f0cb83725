#include "things/ParticleController.h"

#include "core/Helper.Choice.h"
#include "engine/draw/Particles.h"

DESCRIBED_BEHAVIOUR(ParticleController);

void ParticleController::OnCreated() {
    particles.Add(this);
    oriParent = object->Parent();
    ParticleHandler::OnCreated();
}

void ParticleController::OnEnabled() { ParticleHandler::Emit(/*disableAfterwards=*/true); }

ParticleController* ParticleController::FindFree(Type type) {
    return Helper::FirstFree(particles, &ParticleController::type, type);
}

/// Shows a burst of particles at this position. Returns null if all bursts of this type are in use.
ParticleController* ParticleController::Emit(Type type, vec3 position) {
    ParticleController* burst = FindFree(type);
    if (!burst) return nullptr;
    burst->ResetParent();
    burst->object->Position(position);
    burst->object->EulerAngles(burst->displayAngle);
    burst->Enabled(true);  // the first particles appear at once
    return burst;
}

std::vector<Ref<ParticleSystem>> ParticleController::Emit(Type type) {
    ParticleController* burst = FindFree(type);
    if (!burst) return {};
    burst->Enabled(true);
    return burst->particleSys;
}

void ParticleController::ResetParent() {
    // The bursts of a stage get their parent only after they have been created. So their `oriParent` is null.
    if (oriParent && object->Parent() != oriParent) object->Parent(oriParent);
}
