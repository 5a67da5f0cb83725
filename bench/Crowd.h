#pragma once

#include <string>

/// Measures what drawing and moving a very full battle costs. Two groups of animated figures with shadows and health
/// bars walk towards each other, collide and shoot, seen by a battle camera.
namespace Crowd {

/// Creates the crowd. `part` is the share of the field's width and depth that it covers: the smaller, the denser.
void Fill(int figures = 200, float part = 1);
/// Does all the work of drawing the crowd, up to passing it to the graphics card.
void Submit();
/// Records the draw calls that the game makes for one frame.
void Remember();
/// Repeats the recorded draw calls without the game's own work. This is the least that drawing can cost.
void SubmitBare();
/// Runs the crowd for some seconds, then saves a picture of it.
void Picture(const std::string& file, float seconds);

}  // namespace Crowd
