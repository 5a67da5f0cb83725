#pragma once

#include "core/CachedTransformObject.h"

class Camera;

/// Fires an event when the camera on the same object has finished drawing a frame.
class OnRenderListener : public Behaviour {
public:
    Event<OnRenderListener*> OnPostRenderEventHandler;

    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(OnRenderListener, ())

private:
    void OnDrawn(Camera*) { OnPostRenderEventHandler(this); }
};
