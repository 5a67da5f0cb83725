#include "engine/draw/Screen.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/device/Device.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/time/Time.h"

Event<> Screen::onResized;
Event<> Screen::onDraw;

namespace {
constexpr int LEAST_WIDTH = 1024;
constexpr int MOST_WIDTH = 1680;  // at the design height; the scenery is not wider
// Fine pictures are used on screens higher than this. Battles enlarge figures up to 1.7 times, so fine pictures are
// worth it on all but tiny screens.
constexpr int FINE_ART_FROM = 480;
constexpr int FINE_ART_MEMORY = 1800;  // megabytes that a device with 2 GB reports
// Pictures may take a tenth of the device's memory, up to a limit. The interface and the ground need a fifth of that.
constexpr int PART_FOR_PICTURES = 10;
constexpr int MOST_FOR_PICTURES = 320;  // megabytes
constexpr double PART_FOR_FIGURES = 0.8;
constexpr std::uint64_t SHOWN_EVERY = 50;  // milliseconds between two visible pictures while frames hurry

int realWidth = 1366, realHeight = 768;
// The dark bands between the window's edges and the picture, in real pixels: on both sides in a window that is too
// wide, above and below in one that is too narrow.
int bandBeside = 0, bandAbove = 0;
int memoryInMegabytes = 0;
bool hasWindow = false;
std::string artScale = "1x";
std::uint64_t hurriedFrame = 0, lastShown = 0;

void TakeSize(int width, int height) {
    if (width <= 0 || height <= 0) return;
    const int pictureHeight = std::clamp(width * Screen::DESIGN_HEIGHT / LEAST_WIDTH, 1, height);
    const int pictureWidth = std::clamp(height * MOST_WIDTH / Screen::DESIGN_HEIGHT, 1, width);
    bandAbove = (height - pictureHeight) / 2;
    bandBeside = (width - pictureWidth) / 2;
    if (pictureWidth == realWidth && pictureHeight == realHeight) return;
    realWidth = pictureWidth;
    realHeight = pictureHeight;
    Screen::onResized();
}

std::string Encode(const Photo& photo, int (*write)(SDL_Surface*, SDL_RWops*, int), int quality) {
    if (photo.pixels.empty()) return {};
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(photo.pixels.data()), photo.width, photo.height,
                                           24, photo.width * 3, SDL_PIXELFORMAT_RGB24);
    // No encoded file is much larger than its pixels.
    std::string file(photo.pixels.size() + photo.pixels.size() / 8 + 4096, '\0');
    SDL_RWops* out = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    const bool written = write(surface, out, quality) == 0;
    file.resize(written ? static_cast<std::size_t>(SDL_RWtell(out)) : 0);
    SDL_RWclose(out);
    SDL_FreeSurface(surface);
    if (!written) Log::Error("A picture could not be encoded: {}", SDL_GetError());
    return file;
}
}  // namespace

std::string Photo::ToPng() const {
    return Encode(
        *this, [](SDL_Surface* surface, SDL_RWops* out, int) { return IMG_SavePNG_RW(surface, out, 0); }, 0);
}

std::string Photo::ToJpeg(int quality) const {
    return Encode(
        *this, [](SDL_Surface* surface, SDL_RWops* out, int fine) { return IMG_SaveJPG_RW(surface, out, 0, fine); },
        quality);
}

std::shared_ptr<Texture> Photo::ToTexture(std::string name) const {
    std::shared_ptr<Texture> texture = Texture::Blank(width, height, std::move(name));
    std::vector<std::uint8_t> row(static_cast<std::size_t>(width) * 4, 255);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            std::copy_n(&pixels[(static_cast<std::size_t>(y) * width + x) * 3], 3,
                        &row[static_cast<std::size_t>(x) * 4]);
        texture->Write(0, y, width, 1, row.data());
    }
    return texture;
}

void Screen::Open(const Surroundings& surroundings) {
    TakeSize(surroundings.screenWidth, surroundings.screenHeight);
    memoryInMegabytes = surroundings.memoryInMegabytes;
    artScale = "1x";
    hasWindow = surroundings.window;
    if (!hasWindow) return;
    Renderer::OpenWindow(surroundings.screenWidth, surroundings.screenHeight);
    NoticeSize();
}

void Screen::Close() {
    onResized.Clear();
    onDraw.Clear();
    Overlay::Close();
    Drawable::SortingLayers({});
    Collection::Forget();
    Renderer::Close();
}

int Screen::Width() {
    return realHeight >= Screen::DESIGN_HEIGHT
               ? realWidth
               : static_cast<int>(std::lround(float(realWidth) * Screen::DESIGN_HEIGHT / realHeight));
}
int Screen::Height() { return std::max(realHeight, Screen::DESIGN_HEIGHT); }
vec2 Screen::FromFraction(float x, float y) {
    const float beside = float(bandBeside) / float(realWidth), above = float(bandAbove) / float(realHeight);
    return {(x * (1 + 2 * beside) - beside) * float(Width()), (1 + above - y * (1 + 2 * above)) * float(Height())};
}
float Screen::Density() { return float(realHeight) / float(Height()); }

void Screen::Resize(int width, int height) {
    if (hasWindow)
        SDL_SetWindowSize(Renderer::Window(), width, height);
    else
        TakeSize(width, height);
}

void Screen::NoticeSize() {
    if (!hasWindow) return;
    int width = 0, height = 0;
    if (SDL_GetRendererOutputSize(Renderer::Get(), &width, &height) == 0) TakeSize(width, height);
}

void Screen::ToggleFullScreen() {
    if (!hasWindow) return;
    const bool full = SDL_GetWindowFlags(Renderer::Window()) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(Renderer::Window(), full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Screen::Title(const std::string& title, const std::string& icon) {
    if (!hasWindow) return;
    SDL_SetWindowTitle(Renderer::Window(), title.c_str());
    SDL_Surface* picture = IMG_Load(Resources::File(icon + ".png").c_str());
    if (!picture) return Log::Error("The window has no icon: {}", SDL_GetError());
    SDL_SetWindowIcon(Renderer::Window(), picture);
    SDL_FreeSurface(picture);
}

void Screen::Draw() {
    onDraw();
    Overlay::Update();
    Painter& painter = Painter::Get();
    if (!hasWindow) {
        painter.Tell();
        return;
    }
    const bool isShown = !Device::InBackground() && !(Hurries() && SDL_GetTicks64() < lastShown + SHOWN_EVERY);
    if (!Hurries() || !isShown) Texture::TakeOver();  // a hurrying frame that is also shown has enough to do
    if (!isShown) {
        painter.Tell();
    } else {
        const SDL_Rect picture{bandBeside, bandAbove, realWidth, realHeight};
        SDL_RenderSetViewport(Renderer::Get(), &picture);
        painter.Paint(realWidth, realHeight, Density(), nullptr, true);
        SDL_RenderPresent(Renderer::Get());
        lastShown = SDL_GetTicks64();
    }
    Texture::KeepPromises();
}

NextFrame Screen::Hurry() {
    hurriedFrame = Time::Frame();
    return {};
}
bool Screen::Hurries() { return hurriedFrame == Time::Frame(); }

Photo Screen::TakePicture() {
    SDL_Renderer* renderer = Renderer::GetOrMake();
    if (!renderer) return {};
    SDL_Texture* before = SDL_GetRenderTarget(renderer);
    SDL_Texture* target =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, realWidth, realHeight);
    if (!target || SDL_SetRenderTarget(renderer, target) != 0) {
        Log::Error("No picture can be taken: {}", SDL_GetError());
        if (target) SDL_DestroyTexture(target);
        return {};
    }
    Painter& painter = Painter::Get();
    painter.Paint(realWidth, realHeight, Density(), painter.Telling(), false);
    Photo photo{realWidth, realHeight, std::vector<std::uint8_t>(static_cast<std::size_t>(realWidth) * realHeight * 3)};
    SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_RGB24, photo.pixels.data(), realWidth * 3);
    SDL_SetRenderTarget(renderer, before);
    SDL_DestroyTexture(target);
    return photo;
}

const std::string& Screen::ArtScale() { return artScale; }
void Screen::ArtScale(std::string scale) { artScale = std::move(scale); }
bool Screen::WantsFineArt() { return (artScale == "2x" || realHeight > FINE_ART_FROM) && HasRoomForFineArt(); }
bool Screen::HasRoomForFineArt() { return memoryInMegabytes >= FINE_ART_MEMORY; }
std::size_t Screen::RoomForFigures() {
    const int megabytes = std::min(memoryInMegabytes / PART_FOR_PICTURES, MOST_FOR_PICTURES);
    return static_cast<std::size_t>(megabytes * PART_FOR_FIGURES * (1 << 20));
}
