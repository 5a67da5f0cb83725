/*
 * Computes each frame's pose from the clock and the layout values stored at the start, so the
 * movement never drifts.
 */
#include "core/Sway.h"

#include <cmath>
#include <numbers>

DESCRIBED_BEHAVIOUR(Sway);

void Sway::OnStarted() {
    authoredPosition = object->LocalPosition();
    authoredScale = object->LocalScale();
    authoredAngles = object->LocalEulerAngles();
}

void Sway::OnFrame() {
    const float cycleAngle = 2 * std::numbers::pi_v<float> * (Time::Now() / seconds + phase);
    const float swing = std::sin(cycleAngle);
    if (way != vec3(0)) object->LocalPosition(authoredPosition + way * swing);
    if (turn != 0) object->LocalEulerAngles(authoredAngles + vec3(0, 0, turn * swing));
    // The cosine term runs from 0 to 1, so a swell of 0.1 scales between 1.0 and 1.1.
    if (swell != vec3(0)) object->LocalScale(authoredScale * (1.0f + swell * (0.5f - 0.5f * std::cos(cycleAngle))));
}
