#pragma once

#include <cstdint>

struct SDL_Renderer;
struct SDL_Window;

/// The window of the game, and SDL's renderer, which draws to it. Tests show no window: there, the renderer uses a
/// hidden one to take screenshots.
namespace Renderer {

/// Opens the window and creates its renderer. Throws if no window can be opened.
void OpenWindow(int width, int height);
/// Closes the window and its renderer. A hidden window, which tests use for screenshots, stays open for the next one.
void Close();

/// Returns the renderer, or null if none has been created yet.
SDL_Renderer* Get();
/// Returns the renderer. If there is none, creates one with a hidden window. Returns null if that fails.
SDL_Renderer* GetOrCreate();
/// Returns the visible window, or null if there is none.
SDL_Window* Window();
/// Returns a number that changes whenever the renderer loses all textures. A texture is valid only as long as the
/// number is the same as when it was created.
std::uint32_t Generation();
/// Makes all textures invalid, so that they are loaded again. Call this when the system has discarded them.
void MarkTexturesLost();
/// Returns whether pictures must be stored with premultiplied alpha: red, green and blue multiplied by alpha, which
/// gives clean edges. This is false for SDL's software renderer, which cannot draw such pictures.
bool UsesPremultipliedAlpha();

}  // namespace Renderer
