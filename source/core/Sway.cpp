#include "core/Sway.h"

#include <cmath>
#include <numbers>

DESCRIBED_BEHAVIOUR(Sway);

void Sway::OnStarted() {
    place = object->LocalPosition();
    size = object->LocalScale();
    angles = object->LocalEulerAngles();
}

void Sway::OnFrame() {
    const float round = 2 * std::numbers::pi_v<float> * (Time::Now() / seconds + phase);
    const float side = std::sin(round);
    if (way != vec3(0)) object->LocalPosition(place + way * side);
    if (turn != 0) object->LocalEulerAngles(angles + vec3(0, 0, turn * side));
    if (swell != vec3(0)) object->LocalScale(size * (1.0f + swell * (0.5f - 0.5f * std::cos(round))));
}
