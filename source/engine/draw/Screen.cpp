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
constexpr int MIN_WIDTH_AT_DESIGN_HEIGHT = 1024;
constexpr int MAX_WIDTH_AT_DESIGN_HEIGHT = 1680;  // the scenery is hardly wider
// Higher screens show HD pictures. Battles enlarge figures up to 1.7 times, so HD is worth it on all but tiny screens.
constexpr int MAX_SD_SCREEN_HEIGHT = 480;
constexpr int MIN_HD_MEMORY_MEGABYTES = 1800;  // what a device with 2 GB reports
// All pictures together may take a tenth of the device's memory, but at most `MAX_PICTURE_MEGABYTES`.
constexpr int PICTURE_MEMORY_DIVISOR = 10;
constexpr int MAX_PICTURE_MEGABYTES = 320;
constexpr double FIGURE_SHARE_OF_PICTURES = 0.8;                 // the rest is for the interface and the ground
constexpr std::uint64_t MILLISECONDS_BETWEEN_SHOWN_FRAMES = 50;  // while the game is loading

int drawnWidth = 1366, drawnHeight = 768;  // the size of the game's picture in the window, in real pixels
// The size of the dark bars between the window's edges and this picture, in real pixels. A window that is too wide has
// bars on the left and right, and one that is too narrow has bars above and below.
int letterboxLeft = 0, letterboxTop = 0;
int memoryInMegabytes = 0;
bool hasWindow = false;
std::string artScale = "1x";
std::uint64_t lastFrameWithoutDelay = 0;  // the last frame that no delay followed
std::uint64_t lastShownMilliseconds = 0;

/// Chooses the size of the game's picture in the window. Dark bars fill the rest of windows that are narrower than 4:3
/// or wider than 35:16.
void FitPictureIntoWindow(int windowWidth, int windowHeight) {
    if (windowWidth <= 0 || windowHeight <= 0) return;

    // The height at 4:3. In a window of 600 x 600 pixels, the picture is only 450 pixels high.
    const int maxHeight = windowWidth * Screen::DESIGN_HEIGHT / MIN_WIDTH_AT_DESIGN_HEIGHT;
    const int fittedHeight = std::clamp(maxHeight, 1, windowHeight);
    // The width at 35:16. In a window of 1600 x 480 pixels, the picture is only 1050 pixels wide.
    const int maxWidth = windowHeight * MAX_WIDTH_AT_DESIGN_HEIGHT / Screen::DESIGN_HEIGHT;
    const int fittedWidth = std::clamp(maxWidth, 1, windowWidth);
    letterboxTop = (windowHeight - fittedHeight) / 2;
    letterboxLeft = (windowWidth - fittedWidth) / 2;

    if (fittedWidth == drawnWidth && fittedHeight == drawnHeight) return;
    drawnWidth = fittedWidth;
    drawnHeight = fittedHeight;
    Screen::onResized();
}

/// Returns the content of an image file, or an empty text if that fails. `writeFormat` writes the picture in the format
/// of the file, and returns 0 if it succeeds.
std::string Encode(const Screenshot& screenshot, int (*writeFormat)(SDL_Surface*, SDL_RWops*, int), int quality) {
    if (screenshot.pixels.empty()) return {};
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(screenshot.pixels.data()),
                                                              screenshot.width, screenshot.height, /*depth=*/24,
                                                              /*pitch=*/screenshot.width * 3, SDL_PIXELFORMAT_RGB24);
    // Enough room for the file: no format needs much more than the pixels themselves.
    std::string file(screenshot.pixels.size() + screenshot.pixels.size() / 8 + 4096, '\0');
    SDL_RWops* stream = SDL_RWFromMem(file.data(), static_cast<int>(file.size()));
    const bool isWritten = writeFormat(surface, stream, quality) == 0;
    file.resize(isWritten ? static_cast<std::size_t>(SDL_RWtell(stream)) : 0);
    SDL_RWclose(stream);
    SDL_FreeSurface(surface);
    if (!isWritten) Log::Error("A picture could not be encoded: {}", SDL_GetError());
    return file;
}
}  // namespace

std::string Screenshot::ToPng() const {
    return Encode(
        *this, [](SDL_Surface* surface, SDL_RWops* out, int) { return IMG_SavePNG_RW(surface, out, /*freedst=*/0); },
        /*quality=*/0);
}

/// Returns the picture in the format of a JPEG file. `quality` is a percentage.
std::string Screenshot::ToJpeg(int quality) const {
    return Encode(
        *this,
        [](SDL_Surface* surface, SDL_RWops* out, int jpegQuality) {
            return IMG_SaveJPG_RW(surface, out, /*freedst=*/0, jpegQuality);
        },
        quality);
}

/// Copies the screenshot to a texture. Each pixel has 3 bytes here and 4 in the texture, which also has an alpha.
std::shared_ptr<Texture> Screenshot::ToTexture(std::string name) const {
    std::shared_ptr<Texture> texture = Texture::Blank(width, height, std::move(name));
    std::vector<std::uint8_t> row(static_cast<std::size_t>(width) * 4, 255);  // the alpha stays at 255
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            std::copy_n(&pixels[(static_cast<std::size_t>(y) * width + x) * 3], 3,
                        &row[static_cast<std::size_t>(x) * 4]);
        texture->Write(0, y, width, 1, row.data());
    }
    return texture;
}

/// Opens the window if `environment` asks for one. Without a window, as in tests, the screen only has a size.
void Screen::Open(const HostEnvironment& environment) {
    FitPictureIntoWindow(environment.screenWidth, environment.screenHeight);
    memoryInMegabytes = environment.memoryInMegabytes;
    artScale = "1x";  // until the game chooses the resolution of its pictures
    hasWindow = environment.hasWindow;
    if (!hasWindow) return;
    Renderer::OpenWindow(environment.screenWidth, environment.screenHeight);
    UpdateSize();  // the window can be smaller than requested, or have more pixels on a high-resolution display
}

/// Closes the window and frees all collections of pictures.
void Screen::Close() {
    onResized.Clear();
    onDraw.Clear();
    Overlay::Close();
    Drawable::SortingLayers(/*backToFront=*/{});  // forgets the layers that the game has named
    Collection::UnloadAll();
    Renderer::Close();
}

int Screen::Width() {
    return drawnHeight >= Screen::DESIGN_HEIGHT
               ? drawnWidth
               : static_cast<int>(std::lround(float(drawnWidth) * Screen::DESIGN_HEIGHT / drawnHeight));
}
int Screen::Height() { return std::max(drawnHeight, Screen::DESIGN_HEIGHT); }
vec2 Screen::FromWindowFraction(float x, float y) {
    const float letterboxWidth = float(letterboxLeft) / float(drawnWidth),
                letterboxHeight = float(letterboxTop) / float(drawnHeight);
    return {(x * (1 + 2 * letterboxWidth) - letterboxWidth) * float(Width()),
            (1 + letterboxHeight - y * (1 + 2 * letterboxHeight)) * float(Height())};
}
/// The game arranges everything on a picture that is at least 768 pixels high. If the window is too small, the picture
/// is shrunk. Returns the factor: 0.5 if only 384 pixels fit into the window, and 1 if the picture need not be shrunk.
float Screen::PixelDensity() {
    const int heightInWindow = drawnHeight, fullHeight = Height();
    return float(heightInWindow) / float(fullHeight);
}

/// Changes the size of the window. The game's picture is fitted into the window in the next frame. If there is no
/// window, as in tests, changes the size of the picture at once.
void Screen::Resize(int width, int height) {
    if (hasWindow)
        SDL_SetWindowSize(Renderer::Window(), width, height);
    else
        FitPictureIntoWindow(width, height);
}

void Screen::UpdateSize() {
    if (!hasWindow) return;
    int width = 0, height = 0;
    if (SDL_GetRendererOutputSize(Renderer::Get(), &width, &height) == 0) FitPictureIntoWindow(width, height);
}

void Screen::ToggleFullScreen() {
    if (!hasWindow) return;
    const bool isFullScreen = SDL_GetWindowFlags(Renderer::Window()) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(Renderer::Window(), isFullScreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Screen::SetTitleAndIcon(const std::string& title, const std::string& icon) {
    if (!hasWindow) return;
    SDL_SetWindowTitle(Renderer::Window(), title.c_str());
    SDL_Surface* iconSurface = IMG_Load(Resources::PathOf(icon + ".png").c_str());
    if (!iconSurface) return Log::Error("The window has no icon: {}", SDL_GetError());
    SDL_SetWindowIcon(Renderer::Window(), iconSurface);
    SDL_FreeSurface(iconSurface);
}

/// Draws this frame. Nothing is drawn if the game has no window or is in the background. While the game is loading,
/// most frames are not drawn either, which saves time.
void Screen::Draw() {
    onDraw();
    Overlay::Update();
    Painter& painter = Painter::Get();
    if (!hasWindow) {
        painter.RaiseDrawnEvents();  // listeners get these events in each frame, even if nothing is drawn
        return;
    }

    const bool isLoading = SkipsFrameDelay();  // the usual delay between frames is skipped only during loading
    const bool wasDrawnJustNow = SDL_GetTicks64() < lastShownMilliseconds + MILLISECONDS_BETWEEN_SHOWN_FRAMES;
    const bool shouldSkipDrawing = Device::InBackground() || (isLoading && wasDrawnJustNow);
    if (shouldSkipDrawing) {
        Texture::UploadNextDecoded();  // passes a loaded picture to the renderer
        painter.RaiseDrawnEvents();
    } else {
        if (!isLoading) Texture::UploadNextDecoded();  // during loading, the frames that are not drawn do this

        const SDL_Rect pictureArea{letterboxLeft, letterboxTop, drawnWidth, drawnHeight};
        SDL_RenderSetViewport(Renderer::Get(), &pictureArea);
        painter.Paint(drawnWidth, drawnHeight, PixelDensity(), /*lastCamera=*/nullptr, /*raisesDrawnEvents=*/true);
        SDL_RenderPresent(Renderer::Get());
        lastShownMilliseconds = SDL_GetTicks64();
    }

    Texture::FinishDueTextures();  // waits for pictures that the next frame needs
}

NextFrame Screen::NextFrameWithoutDelay() {
    lastFrameWithoutDelay = Time::Frame();
    return {};
}
/// Returns whether the next frame begins at once. This is so while the game is loading.
bool Screen::SkipsFrameDelay() { return lastFrameWithoutDelay == Time::Frame(); }

/// Returns a picture of what all cameras see.
Screenshot Screen::TakeScreenshot() {
    SDL_Renderer* renderer = Renderer::GetOrCreate();
    if (!renderer) return {};
    SDL_Texture* previousTarget = SDL_GetRenderTarget(renderer);
    SDL_Texture* target =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, drawnWidth, drawnHeight);
    if (!target || SDL_SetRenderTarget(renderer, target) != 0) {
        Log::Error("No picture can be taken: {}", SDL_GetError());
        if (target) SDL_DestroyTexture(target);
        return {};
    }

    // The cameras draw one after the other, and the event `Camera::onDrawn` is fired after each. If the screenshot is
    // taken during this event, it leaves out the cameras that have not drawn yet.
    Painter& painter = Painter::Get();
    const Camera* lastCamera = painter.CameraRaisingEvent();  // null at other times: all cameras draw
    painter.Paint(drawnWidth, drawnHeight, PixelDensity(), lastCamera, /*raisesDrawnEvents=*/false);

    constexpr int BYTES_PER_PIXEL = 3;  // red, green and blue
    Screenshot screenshot{
        drawnWidth, drawnHeight,
        std::vector<std::uint8_t>(static_cast<std::size_t>(drawnWidth) * drawnHeight * BYTES_PER_PIXEL)};
    SDL_RenderReadPixels(renderer, /*rect=*/nullptr, SDL_PIXELFORMAT_RGB24, screenshot.pixels.data(),
                         drawnWidth * BYTES_PER_PIXEL);
    SDL_SetRenderTarget(renderer, previousTarget);
    SDL_DestroyTexture(target);
    return screenshot;
}

// The interface has pictures for the scales "1x" and "2x", and the game chooses one of them.
const std::string& Screen::ArtScale() { return artScale; }
void Screen::ArtScale(std::string scale) { artScale = std::move(scale); }
/// Returns whether the pictures of characters are loaded in HD. This needs enough memory. Also, the interface must be
/// in HD, or the screen must not be tiny.
bool Screen::UsesHdArt() {
    const bool isInterfaceInHd = artScale == "2x";
    const bool isHdUseful = isInterfaceInHd || drawnHeight > MAX_SD_SCREEN_HEIGHT;
    return isHdUseful && HasMemoryForHdArt();
}
bool Screen::HasMemoryForHdArt() { return memoryInMegabytes >= MIN_HD_MEMORY_MEGABYTES; }
/// Returns how much memory the pictures of all characters in a battle may take together. This is a fixed share of the
/// memory for all pictures of the game.
std::size_t Screen::FigureMemoryLimitInBytes() {
    const int megabytesForAllPictures = std::min(memoryInMegabytes / PICTURE_MEMORY_DIVISOR, MAX_PICTURE_MEGABYTES);
    const double megabytesForFigures = megabytesForAllPictures * FIGURE_SHARE_OF_PICTURES;
    return static_cast<std::size_t>(megabytesForFigures * (1 << 20));  // 1 << 20 bytes are a megabyte
}
