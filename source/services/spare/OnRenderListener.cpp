/*
 * Passes on the camera's `onDrawn` event while this behaviour is enabled; without a camera on the
 * object, nothing fires.
 */
#include "services/spare/OnRenderListener.h"

#include "engine/draw/Camera.h"

DESCRIBED_BEHAVIOUR(OnRenderListener);

void OnRenderListener::OnEnabled() {
    if (auto* camera = object->Get<Camera>()) camera->onDrawn.Add(this, &OnRenderListener::OnDrawn);
}

void OnRenderListener::OnDisabled() {
    if (auto* camera = object->Get<Camera>()) camera->onDrawn.Remove(this, &OnRenderListener::OnDrawn);
}
