#include "engine/device/Desktop.h"

#include <SDL.h>

#include <csignal>
#include <cstdlib>
#include <string>

#include "engine/device/Device.h"

namespace {
/// Ends the game in the normal way when its terminal is closed.
void HandleClosedTerminal() {
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);  // without a terminal, writing to the log would end the game
}

/// Saves the game when the player logs out, which closes the display first. SDL reports that on Wayland. But X ends the
/// process as soon as the game uses the closed display, so this sets a handler that saves before. The function of the X
/// library is loaded by its name, because the library may be missing.
void HandleClosedDisplay() {
    using DisplayErrorHandler = int (*)(void* display);
    if (SDL_GetCurrentVideoDriver() != std::string("x11")) return;
    void* library = SDL_LoadObject("libX11.so.6");
    void* setErrorHandler = library ? SDL_LoadFunction(library, "XSetIOErrorHandler") : nullptr;
    if (!setErrorHandler) return;
    reinterpret_cast<DisplayErrorHandler (*)(DisplayErrorHandler)>(setErrorHandler)([](void*) -> int {
        Device::PauseForExit();
        std::_Exit(0);  // without a display the game cannot end in the normal way
    });
}
}  // namespace

void Desktop::SaveWhenSessionEnds() {
    HandleClosedTerminal();
    HandleClosedDisplay();
}
