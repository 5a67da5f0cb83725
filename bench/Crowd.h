#pragma once

#include <string>

/// Measures what drawing and moving a very full battle costs. Two groups of animated figures with shadows and health
/// bars walk towards each other, collide and shoot, seen by a battle camera.
namespace Crowd {

/// Creates the crowd. `fieldShare` is the share of the field's width and depth that it covers: the smaller, the denser.
void Create(int fighterCount = 200, float fieldShare = 1);
/// Does all the work of drawing the crowd, up to passing it to the graphics card.
void DrawFrame();
/// Records the draw calls that the game makes for one frame.
void RecordDrawCalls();
/// Repeats the recorded draw calls without the game's own work. This is the least that drawing can cost.
void RepeatDrawCalls();
/// Runs the crowd for some seconds, then saves a picture of it.
void SavePicture(const std::string& file, float secondsBefore);

}  // namespace Crowd
