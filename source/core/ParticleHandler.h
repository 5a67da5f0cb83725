#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class ParticleSystem;

/// A burst of particles: all particle systems on an object and below it, played together. It is enabled while it plays.
class ParticleHandler : public CachedTransformObject {
public:
    /// With `disableOnComplete` it disables itself when the burst is over, unless it loops.
    void Emit(bool disableOnComplete);
    void Emit_Start();
    /// Seconds.
    float ParticleEmitTime() const;
    void EnableLoop() { Loop(true); }
    void DisableLoop() { Loop(false); }
    void EnableRenderer(bool enable);

    void OnCreated() override;
    void OnDisabled() override;

protected:
    std::vector<Ref<ParticleSystem>> particleSys;

private:
    Sequence EmitAndDisable();
    void Loop(bool loops);
    DESCRIBE(ParticleHandler, (CachedTransformObject), Emit_Start)
};
