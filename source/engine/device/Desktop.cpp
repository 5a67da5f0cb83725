#include "engine/device/Desktop.h"

#include <SDL.h>

#include <csignal>
#include <cstdlib>
#include <string>

#include "engine/device/Device.h"

namespace {
/// Lets the game save and end in the normal way when its terminal is closed.
void HandleClosedTerminal() {
    // A game that was started with `nohup` ignores this signal, and must continue to do so.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);  // otherwise the log would end the game if the program that reads it has ended
}

/// Makes sure that the game saves when the player logs out. Without this handler, the X library would end the process
/// at once. Other display systems need no handler.
void HandleClosedDisplay() {
    if (SDL_GetCurrentVideoDriver() != std::string("x11")) return;
    void* library = SDL_LoadObject("libX11.so.6");  // loaded by name, because it may be missing
    void* function = library ? SDL_LoadFunction(library, "XSetIOErrorHandler") : nullptr;
    if (!function) return;
    using ErrorHandler = int (*)(void* display);
    const auto setErrorHandler = reinterpret_cast<ErrorHandler (*)(ErrorHandler newHandler)>(function);
    setErrorHandler([](void*) -> int {
        Device::PauseForExit();  // the game saves when it is paused
        std::_Exit(0);           // without a display the game cannot end in the normal way
    });
}
}  // namespace

void Desktop::SaveWhenSessionEnds() {
    HandleClosedTerminal();
    HandleClosedDisplay();
}
