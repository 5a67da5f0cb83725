#pragma once

#include <cstdint>

#include "engine/data/DateTime.h"

/// The game's clocks. All of them stand still between frames.
namespace Time {

/// Seconds of game time since the start; stands still while the scale is 0.
float Now();
/// Seconds since the start that no pause stops.
float RealNow();
/// Seconds of game time that this frame has moved on; a long frame counts as at most 0.1.
float Delta();
float RealDelta();

float Scale();
void Scale(float scale);

/// Frames since the start.
std::uint64_t Frame();
int TargetFrameRate();
void TargetFrameRate(int framesPerSecond);

/// Local calendar time.
DateTime Calendar();

}  // namespace Time
