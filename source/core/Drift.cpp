/*
 * Calculates position, scale and alpha in each frame from the clock and the values saved in
 * `OnStarted`, so rounding errors do not add up over the cycles.
 */
#include "core/Drift.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(Drift);

void Drift::OnStarted() {
    widget = object->Get<UIWidget>();
    authoredPosition = object->LocalPosition();
    authoredScale = object->LocalScale();
    if (widget) authoredAlpha = widget->Alpha();
}

void Drift::OnFrame() {
    const float cycles = Time::Now() / seconds + phase;
    // Keeps only the fraction of the current cycle: 3.25 cycles give 0.25.
    const float progress = cycles - std::floor(cycles);
    if (way != vec3(0)) object->LocalPosition(authoredPosition + way * progress);
    if (from != to) object->LocalScale(authoredScale * (from + (to - from) * progress));
    // With a `fade` of 0.2, alpha is at half its authored value at a progress of 0.1 and at its
    // full value from 0.2 to 0.8.
    if (widget && fade > 0) widget->Alpha(authoredAlpha * std::min(std::min(progress, 1 - progress) / fade, 1.0f));
}
