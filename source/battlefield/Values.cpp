/*
 * Fits the camera's extra strip to the shape of the screen.
 */
#include "battlefield/Values.h"

#include "engine/draw/Camera.h"

DESCRIBED_BEHAVIOUR(Values);

namespace {
constexpr float NARROWEST_SCREEN_ASPECT = 4 / 3.0f;
}

float Values::CameraFocusExtra() {
    const Camera* camera = Camera::Main();
    // At 16:9 the factor is 0.75, so 6.5 becomes 4.875.
    return Instance()->cameraFocusExtra * (camera ? NARROWEST_SCREEN_ASPECT / camera->Aspect() : 1);
}
