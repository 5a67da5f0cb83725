#pragma once

/// A console that lets developers change the running game. It is only drawn in developer builds.
namespace DebugConsole {

void Open();
void Close();

}  // namespace DebugConsole
