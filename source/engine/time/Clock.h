#pragma once

#include "engine/data/DateTime.h"

/// The part of the clocks that only the engine uses.
namespace Clock {

/// Starts the clocks. If `followSystemTime` is true, the calendar shows the date and time of the system, and
/// `startDateTime` is ignored.
void Open(const DateTime& startDateTime, bool followSystemTime);
/// Advances the clocks at the start of a frame, by a tenth of a second at most.
void Advance(float seconds);
/// Returns Time::RealNow if `realTime` is true, else Time::Now, but as an exact double, so that equal waits end in the
/// same frame.
double Now(bool realTime);
/// Returns how many milliseconds of real time this frame has taken so far. Game rules must not depend on it.
int MillisecondsIntoFrame();

}  // namespace Clock
