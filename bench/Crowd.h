#pragma once

#include <string>

/// Measures what drawing and moving a very full battle costs. Two groups of animated figures with shadows and health
/// bars walk towards each other, collide and shoot, seen by a battle camera.
namespace Crowd {

/// Creates the crowd. It covers this share of the field's width and depth: the smaller, the denser.
void Create(int fighterCount = 200, float fieldShare = 1);
/// Draws one frame, up to the point where the graphics card takes over.
void DrawFrame();
/// Records the draw calls that the game makes for one frame.
void RecordDrawCalls();
/// Repeats the recorded draw calls without the game's own work. Drawing cannot be faster than that.
void RepeatDrawCalls();
/// Runs the crowd for some seconds, then saves a picture of it.
void SavePicture(const std::string& file, float secondsBefore);

}  // namespace Crowd
