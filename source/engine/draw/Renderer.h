#pragma once

#include <cstdint>

struct SDL_Renderer;
struct SDL_Window;

/// SDL's renderer. It draws to the window. If there is none, it draws to a hidden window, which is created for the
/// first screenshot.
namespace Renderer {

/// Opens the window and creates its renderer. Throws if there is no display.
void OpenWindow(int width, int height);
void Close();

/// Returns null if no renderer has been created yet.
SDL_Renderer* Get();
SDL_Renderer* GetOrCreate();
/// Returns null if there is no visible window.
SDL_Window* Window();
/// Returns a number that changes whenever the textures are lost, because the renderer was replaced or
/// `MarkTexturesLost` was called.
std::uint32_t Generation();
/// Called when the system has discarded all textures, so that they are loaded again.
void MarkTexturesLost();
/// Whether the colours of pictures are multiplied by their alpha. This gives clean edges at every size. SDL's software
/// renderer cannot blend such pictures, so this is false there.
bool UsesPremultipliedAlpha();

}  // namespace Renderer
