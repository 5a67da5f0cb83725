#pragma once

/// Handles events that end the game on a desktop computer, but that the SDL library does not report.
namespace Desktop {

/// Makes sure that the game is saved when the player logs out, or closes the terminal in which the game was started.
/// Call this after the window has been opened.
void SaveWhenSessionEnds();

}  // namespace Desktop
