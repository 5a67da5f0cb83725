#include "engine/device/Desktop.h"

#include <SDL.h>

#include <csignal>
#include <cstdlib>
#include <string>

#include "engine/device/Device.h"

namespace {
/// Whoever closes the terminal wants the game to end, not to lose anything.
void HearTerminal() {
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);  // nobody reads the log any more
}

/// Whoever logs out takes the screen away first. Wayland tells SDL; X ends the game within whatever call finds out. It
/// is asked for by name, since it need not be there.
void HearScreen() {
    using Gone = int (*)(void* display);
    if (SDL_GetCurrentVideoDriver() != std::string("x11")) return;
    void* library = SDL_LoadObject("libX11.so.6");
    void* tell = library ? SDL_LoadFunction(library, "XSetIOErrorHandler") : nullptr;
    if (!tell) return;
    reinterpret_cast<Gone (*)(Gone)>(tell)([](void*) -> int {
        Device::PutAway();
        std::_Exit(0);  // no other step can end as it should
    });
}
}  // namespace

void Desktop::HearItsEnd() {
    HearTerminal();
    HearScreen();
}
