#pragma once

/// Handles the events that end a game on a desktop and that SDL does not report.
namespace Desktop {

/// Makes sure that nothing is lost when the player closes the game's terminal or logs out. Call this after the window
/// has been opened.
void SaveWhenSessionEnds();

}  // namespace Desktop
