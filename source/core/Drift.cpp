#include "core/Drift.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(Drift);

void Drift::OnStarted() {
    widget = object->Get<UIWidget>();
    place = object->LocalPosition();
    size = object->LocalScale();
    if (widget) alpha = widget->Alpha();
}

void Drift::OnFrame() {
    const float rounds = Time::Now() / seconds + phase;
    const float part = rounds - std::floor(rounds);
    if (way != vec3(0)) object->LocalPosition(place + way * part);
    if (from != to) object->LocalScale(size * (from + (to - from) * part));
    if (widget && fade > 0) widget->Alpha(alpha * std::min(std::min(part, 1 - part) / fade, 1.0f));
}
