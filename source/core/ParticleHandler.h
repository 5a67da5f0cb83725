#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class ParticleSystem;

/// Plays all particle systems on its object and below it together. It is enabled while they play.
class ParticleHandler : public CachedTransformObject {
public:
    /// Plays the particles. With `disableAfterwards` it disables itself afterwards, unless they loop.
    void Emit(bool disableAfterwards);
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
