#include "engine/draw/Renderer.h"

#include <SDL.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/data/Log.h"

namespace {
// Without a visible window everything is drawn into textures, so the hidden window may be small.
constexpr int HIDDEN_WINDOW_SIZE = 16;
constexpr int MAX_TITLE_BAR_HEIGHT = 40;  // an estimate; the real height is known only after the window has been opened

SDL_Window* window = nullptr;
SDL_Renderer* renderer = nullptr;
std::uint32_t generation = 0;
bool usesPremultipliedAlpha = false;
bool usesHiddenWindow = false;

void UseRenderer(SDL_Renderer* newRenderer) {
    renderer = newRenderer;
    ++generation;
    SDL_RendererInfo info;
    usesPremultipliedAlpha = SDL_GetRendererInfo(renderer, &info) == 0 && !(info.flags & SDL_RENDERER_SOFTWARE);
}

/// Creates a renderer with a hidden window, which draws only to textures. Returns false if this driver does not work
/// here.
bool CreateHiddenRenderer(const char* videoDriver) {
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, videoDriver, SDL_HINT_OVERRIDE);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    window = SDL_CreateWindow("", 0, 0, HIDDEN_WINDOW_SIZE, HIDDEN_WINDOW_SIZE, SDL_WINDOW_HIDDEN);
    if (window)
        if (SDL_Renderer* newRenderer = SDL_CreateRenderer(window, /*index=*/-1, SDL_RENDERER_TARGETTEXTURE))
            UseRenderer(newRenderer);
    usesHiddenWindow = renderer != nullptr;
    if (usesHiddenWindow) return true;
    // Remove what has been created, so that another driver can be tried.
    Renderer::Close();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
}
}  // namespace

#ifdef __SANITIZE_ADDRESS__
// Switches off the leak check in processes that used the hidden renderer. The threads of the renderer's driver can
// crash this check.
int __lsan_is_turned_off() { return usesHiddenWindow; }
#endif

/// Opens the window of the game and creates its renderer. Throws if no window can be opened.
void Renderer::OpenWindow(int width, int height) {
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a click that brings the window to the front also counts
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");        // otherwise every touch would also arrive as mouse events
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");

    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        throw std::runtime_error(std::string("There is no display to open a window on (") + SDL_GetError() + ").");
    // Without a display, SDL chooses a driver that shows no window.
    const bool hasChosenInvisibleDriver =
        SDL_GetCurrentVideoDriver() == std::string("offscreen") && !SDL_GetHint(SDL_HINT_VIDEODRIVER);
    if (hasChosenInvisibleDriver) throw std::runtime_error("There is no display to open a window on.");

    // Maximise a window that would not fit on the display.
    bool shouldMaximize = false;
    SDL_Rect usableArea;
    if (SDL_GetDisplayUsableBounds(0, &usableArea) == 0) {
        usableArea.h -= MAX_TITLE_BAR_HEIGHT;  // `height` does not include the title bar
        shouldMaximize = width > usableArea.w || height > usableArea.h;
        width = std::min(width, usableArea.w);
        height = std::min(height, usableArea.h);
    }

    window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                              SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    SDL_Renderer* newRenderer =
        window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC | SDL_RENDERER_TARGETTEXTURE) : nullptr;
    if (!newRenderer) throw std::runtime_error(std::string("No window could be opened (") + SDL_GetError() + ").");
    UseRenderer(newRenderer);
    if (shouldMaximize) SDL_MaximizeWindow(window);  // only now: Wayland kills games that create a maximised window
}

void Renderer::Close() {
    // The hidden window is kept and used again, because graphics drivers do not free everything when a window is
    // closed.
    if (usesHiddenWindow) return;
    if (renderer) SDL_DestroyRenderer(renderer);
    if (window) SDL_DestroyWindow(window);
    renderer = nullptr;
    window = nullptr;
    ++generation;  // marks all textures as lost, because they belonged to this renderer
}

SDL_Renderer* Renderer::Get() { return renderer; }

/// Returns the renderer. If no window has been opened, creates one with a hidden window, to draw into textures.
SDL_Renderer* Renderer::GetOrCreate() {
    // "offscreen" draws through OpenGL. If OpenGL is missing, "dummy" still draws in memory.
    if (!renderer && !CreateHiddenRenderer("offscreen") && !CreateHiddenRenderer("dummy"))
        Log::Error("No picture can be drawn: {}", SDL_GetError());
    return renderer;
}

SDL_Window* Renderer::Window() { return usesHiddenWindow ? nullptr : window; }
std::uint32_t Renderer::Generation() { return generation; }
void Renderer::MarkTexturesLost() { ++generation; }
bool Renderer::UsesPremultipliedAlpha() { return usesPremultipliedAlpha; }
