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

/// A picture of the screen.
struct Screenshot {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;  // red, green and blue of each pixel, row by row from the top

    /// Returns the picture in the format of a PNG file, or an empty text if that fails.
    std::string ToPng() const;
    /// Returns the picture in the format of a JPEG file, or an empty text if that fails. `quality` is a percentage.
    std::string ToJpeg(int quality = 90) const;
    std::shared_ptr<Texture> ToTexture(std::string name = {}) const;
};

/// The screen that the game draws to. Without a window, as in tests, it only has a size.
namespace Screen {

/// Opens the window if `environment` asks for one. Throws if no window can be opened.
void Open(const HostEnvironment& environment);
void Close();
/// Draws what all cameras see. Called once a frame.
void Draw();
/// Waits for the next frame, and lets it begin at once, without the usual delay between frames. Used while a loading
/// screen is shown, to split long work into frames: `co_await Screen::NextFrameWithoutDelay();`.
NextFrame NextFrameWithoutDelay();
/// Returns whether the next frame begins at once, without the usual delay. This is so while the game is loading.
bool SkipsFrameDelay();

/// The height of the screen for which the layouts are designed, in pixels.
constexpr int DESIGN_HEIGHT = 768;
/// Returns the width of the game's picture, in the same pixels as `Height`. The width is between 4/3 and 35/16 of the
/// height. In windows with another shape, dark bars fill the rest.
int Width();
/// Returns the height of the game's picture in screen pixels, the unit of all positions on the screen. Normally, these
/// are the pixels of the window. In a small window, the height is still 768, and the picture is shrunk to fit.
int Height();
/// Converts a position in the window to screen pixels from the lower left corner of the screen. `x` and `y` are
/// fractions of the window's size, from its upper left corner.
vec2 FromWindowFraction(float x, float y);
/// Changes the size of the window, or of the screen if there is no window.
void Resize(int width, int height);
extern Event<> onResized;
/// Fires in each frame before the cameras draw. Handlers can still move objects for this frame.
extern Event<> onDraw;
/// Returns the factor by which the game's picture is shrunk to fit into a small window: 0.5 is half its size. Returns 1
/// if the picture is not shrunk.
float PixelDensity();
/// Updates the size of the screen if the player has resized the window.
void UpdateSize();
void ToggleFullScreen();
/// Sets the title and the icon of the window. `icon` is a path in the game's content.
void SetTitleAndIcon(const std::string& title, const std::string& icon);

/// Returns a picture of what all cameras see. In a handler of `Camera::onDrawn`, the picture only shows what has been
/// drawn so far.
Screenshot TakeScreenshot();

/// Returns the resolution of the interface's pictures, which the game chooses for this screen: "1x" or "2x". The
/// pictures of characters depend on `UsesHdArt` instead.
const std::string& ArtScale();
void ArtScale(std::string scale);
/// Returns whether the pictures of characters are loaded in HD, the high resolution. This needs enough memory, and a
/// screen that is not tiny.
bool UsesHdArt();
/// Returns whether the device has enough memory for pictures in HD, the high resolution.
bool HasMemoryForHdArt();
/// Returns how many bytes of memory the pictures of all characters in a battle may take together.
std::size_t FigureMemoryLimitInBytes();

}  // namespace Screen
