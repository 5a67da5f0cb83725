#pragma once

/// What developers may do to the running game. Only their builds draw it, so nobody else can open it.
namespace DebugConsole {

void Open();
void Close();

}  // namespace DebugConsole
