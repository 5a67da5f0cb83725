#pragma once

/// Handles events that end the game on a desktop computer, but that the SDL library does not report.
namespace Desktop {

/// Makes sure that the game is saved when the player closes its terminal or logs out. Call this after the window has
/// been opened.
void SaveWhenSessionEnds();

}  // namespace Desktop
