#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/time/Sequence.h"

struct Surroundings;
class Texture;

/// A picture that was taken: red, green and blue, row by row from the top.
struct Photo {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;

    std::string ToPng() const;
    std::string ToJpeg(int quality = 90) const;
    std::shared_ptr<Texture> ToTexture(std::string name = {}) const;
};

/// What the player looks at.
namespace Screen {

/// Throws if a window is wanted and there is no display.
void Open(const Surroundings& surroundings);
void Close();
/// Step 9 of a frame: every camera draws what it sees.
void Draw();
/// The next frame, at once and without waiting for the display: `co_await Screen::Hurry();` shares work out among
/// frames behind a picture that stands still.
NextFrame Hurry();
bool Hurries();

constexpr int DESIGN_HEIGHT = 768;
/// The size that the game lays itself out for: that of the window in real pixels, but never less than 768 high. A
/// window narrower than 4:3, or wider than 35:16, shows a picture of that shape between two dark bands.
int Width();
int Height();
/// The screen pixel at a place in the window, which is given in parts of the window from its upper left corner.
vec2 FromFraction(float x, float y);
/// Another size, of the window if there is one.
void Resize(int width, int height);
extern Event<> onResized;
/// A picture is about to be drawn: the last moment to put things in their places.
extern Event<> onDraw;
/// How many real pixels a screen pixel takes: 1, or less in a small window.
float Density();
/// Looks whether the player has changed the window.
void NoticeSize();
void ToggleFullScreen();
/// What stands on the window's frame, and the picture that stands for it: its path in the game's content.
void Title(const std::string& title, const std::string& icon);

/// What the screen shows now. Inside `Camera::onDrawn` it is what has been drawn up to then.
Photo TakePicture();

/// Which art the game has chosen for the screen, "1x" or "2x". No size depends on it.
const std::string& ArtScale();
void ArtScale(std::string scale);
/// Whether figures are loaded with their fine pictures, where there is room for them.
bool WantsFineArt();
/// Whether the device has the memory for fine art at all.
bool HasRoomForFineArt();
/// How many bytes the pictures of all figures in a battle may take.
std::size_t RoomForFigures();

}  // namespace Screen
