#pragma once

#include <cstdint>

struct SDL_Renderer;
struct SDL_Window;

/// SDL's renderer: that of the window, or one without a window, which is made when the first picture is taken.
namespace Renderer {

/// Throws if there is no display.
void OpenWindow(int width, int height);
void Close();

/// None before somebody needed it.
SDL_Renderer* Get();
SDL_Renderer* GetOrMake();
/// None if there is none to look at.
SDL_Window* Window();
/// Another number after every change: what was made for the old renderer is gone with it.
std::uint32_t Generation();
/// The system took all textures away.
void Forget();
/// Pictures with their colours multiplied by their alpha have clean edges at every size. SDL's own drawing in memory,
/// the last resort, cannot mix them.
bool Premultiplies();

}  // namespace Renderer
