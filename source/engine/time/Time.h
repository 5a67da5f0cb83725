#pragma once

#include <cstdint>

#include "engine/data/DateTime.h"

/// The game's clocks. They advance only at the start of a frame, except for the calendar.
namespace Time {

/// Returns the seconds of game time since the start. Game time stands still while the game is paused.
float Now();
/// Returns the seconds of real time since the start. Real time also passes while the game is paused.
float RealNow();
/// Returns the seconds of game time from the previous frame to this one. A frame that took longer than 0.1 seconds
/// counts as 0.1 seconds.
float Delta();
float RealDelta();

/// Returns how fast game time passes: 1 is the normal speed, and 0 pauses the game.
float Scale();
void Scale(float scale);

/// Returns the number of frames since the start.
std::uint64_t Frame();
int TargetFrameRate();
void TargetFrameRate(int framesPerSecond);

/// Returns the local date and time. If the game has no window, as in tests, the calendar starts at a fixed date and
/// advances with `RealNow`.
DateTime Calendar();

}  // namespace Time
