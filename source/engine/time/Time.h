#pragma once

#include <cstdint>

#include "engine/data/DateTime.h"

/// The game's clocks. They advance only at the start of a frame, except for the calendar.
namespace Time {

/// Seconds of game time since the start. Does not advance while the scale is 0.
float Now();
/// Seconds since the start. Also advances while the game is paused.
float RealNow();
/// Seconds of game time from the previous frame to this one. A frame longer than 0.1 seconds counts as 0.1.
float Delta();
float RealDelta();

float Scale();
void Scale(float scale);

/// Number of frames since the start.
std::uint64_t Frame();
int TargetFrameRate();
void TargetFrameRate(int framesPerSecond);

/// Returns the local date and time.
DateTime Calendar();

}  // namespace Time
