#pragma once

/// What ends a game on a desktop, but for its window and the system's signals, which SDL hears.
namespace Desktop {

/// From now on nothing is lost either when somebody closes the terminal behind the game, or logs out. Only after the
/// window has been opened.
void HearItsEnd();

}  // namespace Desktop
