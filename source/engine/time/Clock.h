#pragma once

#include "engine/data/DateTime.h"

/// The functions of the clocks that only the engine itself uses. The game uses `Time`.
namespace Clock {

/// Starts the clocks. If `followSystemTime` is true, the calendar shows the date and time of the system, and
/// `startDateTime` is ignored.
void Open(const DateTime& startDateTime, bool followSystemTime);
/// Advances the clocks at the start of a frame. `seconds` above 0.1 count as 0.1.
void Advance(float seconds);
/// Returns the seconds since the start. If `realTime` is false, this is game time, which stands still while the game is
/// paused. Waits and tweens use this function, because it is more exact than `Time::Now()`.
double Now(bool realTime);
/// Returns how many milliseconds the computer has spent on this frame so far. Game rules must not depend on this,
/// because it differs from run to run.
int MillisecondsIntoFrame();

}  // namespace Clock
