#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class ParticleSystem;

/// Plays all particle systems of its object, and of all objects below it, at the same time.
class ParticleHandler : public CachedTransformObject {
public:
    /// Enables this handler and plays the particles. If `disableAfterwards` is true, the handler is disabled as soon as
    /// the first particle system emits no more particles. This also hides the particles that are still flying. If the
    /// first particle system loops, the handler stays enabled.
    void Emit(bool disableAfterwards);
    /// Plays the particles without enabling or disabling this handler.
    void Emit_Start();
    /// Returns for how many seconds the first particle system emits particles.
    float ParticleEmitTime() const;
    void EnableLoop() { SetLooping(true); }
    void DisableLoop() { SetLooping(false); }
    void EnableRenderer(bool isVisible);

    void OnCreated() override;
    void OnDisabled() override;

protected:
    std::vector<Ref<ParticleSystem>> particleSys;

private:
    Sequence EmitAndDisable();
    void SetLooping(bool shouldLoop);
    DESCRIBE(ParticleHandler, (CachedTransformObject), Emit_Start)
};
