#pragma once

#include "engine/data/DateTime.h"

/// What only the world does to the clocks.
namespace Clock {

void Open(const DateTime& calendar, bool followSystem);
/// Begins a frame.
void MoveOn(float seconds);
/// Exact forms of Time::Now and Time::RealNow, so that equal waits end in the same frame.
double Now(bool real);
/// How many milliseconds this frame has taken up to now. Nothing that the game does may depend on it.
int Taken();

}  // namespace Clock
