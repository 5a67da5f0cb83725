#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class ParticleSystem;

/// Plays all particle systems of its object, and of all objects below it, at the same time.
class ParticleHandler : public CachedTransformObject {
public:
    /// Enables this handler and plays the particles. With `disableAfterwards`, disables the handler when the particles
    /// have ended. Particles that loop never end.
    void Emit(bool disableAfterwards);
    /// Plays the particles without enabling or disabling this handler.
    void Emit_Start();
    /// Returns how long the particles play, in seconds.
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
