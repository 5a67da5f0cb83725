#pragma once

#include <string>

/// Two camps of animated figures that walk against each other, touch, carry shadows and health bars and shoot, seen by
/// the battle camera: what a frame of a very full battle costs.
namespace Crowd {

/// On a part of the field's width and depth: the smaller, the denser.
void Fill(int figures = 200, float part = 1);
/// The whole drawing work for the crowd, up to handing it to the graphics card.
void Submit();
/// Remembers what the game hands to SDL for a picture.
void Remember();
/// The same by SDL alone: what drawing cannot do without.
void SubmitBare();
/// Lets it run for some seconds and draws what is to be seen then.
void Picture(const std::string& file, float seconds);

}  // namespace Crowd
