#pragma once

#include <string>

/// A crowd that imitates a very full battle, to measure what moving and drawing it costs. Two groups of animated
/// figures with shadows and health bars walk towards each other and attack, and arrows fly over them.
namespace Crowd {

/// Creates the crowd and a camera. The crowd covers this share of the field's width and depth. The smaller the share,
/// the more figures touch each other.
void Create(int fighterCount = 200, float fieldShare = 1);
/// Draws one frame, up to the point where the graphics card takes over.
void DrawFrame();
/// Draws one frame, and records the draw calls that the game makes for it.
void RecordDrawCalls();
/// Repeats the recorded draw calls without the game's own work. `DrawFrame` cannot be faster than that.
void RepeatDrawCalls();
/// Runs the crowd for some seconds, then saves a picture of it.
void SavePicture(const std::string& file, float secondsBefore);

}  // namespace Crowd
