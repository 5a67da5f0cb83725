#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/time/Sequence.h"

struct HostEnvironment;
class Texture;

/// A picture of the screen: red, green and blue, row by row from the top.
struct Screenshot {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;

    std::string ToPng() const;
    std::string ToJpeg(int quality = 90) const;
    std::shared_ptr<Texture> ToTexture(std::string name = {}) const;
};

/// The screen that the game draws to. Without a window, as in tests, it only has a size.
namespace Screen {

/// Opens the window if `environment` asks for one. Throws if there is no display.
void Open(const HostEnvironment& environment);
void Close();
/// Draws all cameras. This is step 9 of a frame.
void Draw();
/// Waits for the next frame, which begins at once instead of at the usual frame rate. Splits long work into frames
/// while a loading screen is shown: `co_await Screen::NextFrameWithoutDelay();`.
NextFrame NextFrameWithoutDelay();
/// Returns whether the next frame begins at once, because the game is loading.
bool SkipsFrameDelay();

constexpr int DESIGN_HEIGHT = 768;
/// The size of the screen in screen pixels, which layouts use. A screen pixel is a real pixel of the window. Only if
/// the window is less than 768 pixels high, the screen still counts as 768 high and is drawn smaller. If the window is
/// narrower than 4:3 or wider than 35:16, the screen has that shape and lies between two dark bars.
int Width();
int Height();
/// Converts a position in the window to screen pixels. x and y are fractions from the window's upper left corner.
vec2 FromWindowFraction(float x, float y);
/// Changes the size of the window, or of the screen if there is no window.
void Resize(int width, int height);
extern Event<> onResized;
/// Fires in each frame before the cameras draw. Handlers can still move objects for this frame.
extern Event<> onDraw;
/// Returns how many real pixels a screen pixel takes: 1, or less in a small window.
float PixelDensity();
/// Updates the size of the screen if the player has resized the window.
void UpdateSize();
void ToggleFullScreen();
/// Sets the title and the icon of the window. `icon` is a path in the game's content.
void SetTitleAndIcon(const std::string& title, const std::string& icon);

/// Draws all cameras into a picture. During `Camera::onDrawn` it contains only what has been drawn so far.
Screenshot TakeScreenshot();

/// The resolution of the pictures that the game has chosen for this screen, "1x" or "2x". Layouts do not depend on it.
const std::string& ArtScale();
void ArtScale(std::string scale);
/// Returns whether figures are loaded in HD. This needs a screen that is large enough to show the difference, and
/// enough memory.
bool UsesHdArt();
/// Returns whether the device has enough memory for HD pictures, whatever its screen.
bool HasMemoryForHdArt();
/// Returns how many bytes of memory the pictures of all figures in a battle may take.
std::size_t FigureMemoryInBytes();

}  // namespace Screen
