#include "engine/draw/Texture.h"

#include <SDL.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>
#include <map>
#include <utility>

#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/Workers.h"
#include "engine/draw/ArtResolution.h"
#include "engine/draw/Bands.h"
#include "engine/draw/Pixels.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"

namespace {
constexpr int DECODED_BYTES_PER_FRAME = 2 << 20;  // what a slow machine reads in the time of a frame
constexpr int WORK_AHEAD_FRAMES = 10;             // how far ahead pictures are loaded if a frame has time left
constexpr int WORK_AHEAD_MILLISECONDS = 12;       // how long a frame may wait for pictures that are not due yet
// While a loading screen is shown, each frame loads pictures until this number of milliseconds has passed since the
// frame began.
constexpr int LOADING_SCREEN_FRAME_MILLISECONDS = 10;
// After that, the frame goes on only if more than this number of bytes would be left for each later frame. If there is
// too much to load for this limit, each frame loads an equal share.
constexpr std::size_t LOADING_SCREEN_FRAME_BYTES = 6 << 20;
constexpr int MILLISECONDS_BETWEEN_EVENT_CHECKS = 2;  // while the game waits for a picture
// The opacity mask contains one pixel of each square of this size. In HD, the pictures of characters lie in their
// texture at multiples of this size, so the mask of a picture does not depend on where the picture lies.
constexpr int OPACITY_MASK_STEP = 3;
constexpr std::uint8_t MIN_VISIBLE_ALPHA = 64;

std::uint64_t uploadMilliseconds = 0;  // how long `UploadNextDecoded` has taken in this frame

std::vector<Texture*>& AllTextures() {
    static auto& textures = *new std::vector<Texture*>;  // never freed: static variables may hold textures
    return textures;
}

/// The textures that were read from files: by the file, and by the fraction of its size that is kept in memory.
std::map<std::pair<std::string, float>, std::weak_ptr<Texture>>& KnownTextures() {
    static std::map<std::pair<std::string, float>, std::weak_ptr<Texture>> known;
    return known;
}

/// Returns where the picture is visible. To save memory, the result has one value for each small square of pixels.
std::vector<bool> OpacityMaskOf(const Pixels& picture) {
    std::vector<bool> opacityMask;
    opacityMask.reserve(static_cast<std::size_t>(picture.width / OPACITY_MASK_STEP + 1) *
                        (picture.height / OPACITY_MASK_STEP + 1));
    for (int y = 0; y < picture.height; y += OPACITY_MASK_STEP)
        for (int x = 0; x < picture.width; x += OPACITY_MASK_STEP)
            opacityMask.push_back(picture.Row(y)[x * 4 + 3] >= MIN_VISIBLE_ALPHA);  // the fourth byte is the alpha
    return opacityMask;
}
}  // namespace

/// The data of a texture that is being loaded. Worker threads use nothing else of the texture.
struct Texture::Decoding {
    std::filesystem::path file;
    bool shouldPremultiply = false;
    int width = 0, height = 0;  // the size in memory
    Pixels pixels;
    std::vector<bool> opacityMask;
    int uploadedRows = 0;
    std::atomic<bool> isDecoded = false;

    void Run() {
        pixels = Pixels::Read(file, width, height, shouldPremultiply);
        if (pixels.bytes) opacityMask = OpacityMaskOf(pixels);
        isDecoded = true;
        isDecoded.notify_all();
    }

    /// Returns how many bytes of all textures with a deadline must still be uploaded to the renderer.
    static std::size_t BytesToUpload() {
        std::size_t bytes = 0;
        for (const Texture* texture : AllTextures())
            if (texture->deadlineFrame_ > 0 && texture->decoding_)
                bytes += texture->SizeInBytes() - texture->decoding_->uploadedRows * texture->width_ * std::size_t(4);
        return bytes;
    }
    /// Returns how many bytes this frame of a loading screen may leave to the frames after it.
    static std::size_t BytesForLaterFrames(std::uint64_t nextFrame) {
        std::uint64_t lastDeadline = nextFrame;
        for (const Texture* texture : AllTextures())
            if (texture->decoding_) lastDeadline = std::max(lastDeadline, texture->deadlineFrame_);
        const std::size_t laterFrameCount = lastDeadline - nextFrame;
        return laterFrameCount * std::max(LOADING_SCREEN_FRAME_BYTES, BytesToUpload() / (laterFrameCount + 1));
    }
};

Texture::Texture(int width, int height, std::string name) : name_(std::move(name)), width_(width), height_(height) {
    AllTextures().push_back(this);
}

Texture::~Texture() {
    std::erase(AllTextures(), this);
    if (IsSdlTextureValid()) Bands::DestroyAll(sdlTexture_);
}

const std::vector<Texture*>& Texture::All() { return AllTextures(); }

/// Returns the picture at a path in the game's content. Reads only the size of the picture. The rest of the file is
/// read when the picture is needed.
std::shared_ptr<Texture> Texture::Load(std::string_view path) {
    // Find the file.
    const std::string sourcePath = ArtResolution::SourcePath(path);  // another path if the picture exists only in HD
    const float memoryScale = ArtResolution::ScaleInMemory(path);    // below 1 if the picture is shrunk when it is read
    std::filesystem::path file;
    for (const char* ending : {"", ".png", ".jpg"})  // `path` may lack the file's ending
        if (file.empty()) file = Resources::PathOf(sourcePath + ending);

    // The picture may be in memory already.
    std::weak_ptr<Texture>& knownTexture = KnownTextures()[{file.string(), memoryScale}];
    if (std::shared_ptr<Texture> texture = knownTexture.lock()) return texture;

    const Pixels::Header header = Pixels::ReadHeader(file);
    if (header.width <= 0 || header.height <= 0) {
        Log::Error("There is no picture \"{}\"", path);
        return nullptr;
    }
    const auto sizeInMemory = [memoryScale](int side) {
        return std::max(1, int(std::lround(float(side) * memoryScale)));
    };
    std::shared_ptr<Texture> texture(
        new Texture(sizeInMemory(header.width), sizeInMemory(header.height), std::string(path)));
    texture->file_ = file;
    texture->hasAlpha_ = header.hasAlpha;
    knownTexture = texture;
    return texture;
}

std::shared_ptr<Texture> Texture::Blank(int width, int height, std::string name) {
    std::shared_ptr<Texture> texture(new Texture(width, height, std::move(name)));
    texture->pixels_.resize(texture->SizeInBytes());
    return texture;
}

void Texture::Write(int x, int y, int width, int height, const std::uint8_t* pixels) {
    if (pixels_.empty() || x < 0 || y < 0 || x + width > width_ || y + height > height_) return;
    const std::size_t rowBytes = static_cast<std::size_t>(width) * 4;
    for (int i = 0; i < height; ++i)
        std::copy_n(pixels + i * rowBytes, rowBytes, &pixels_[(static_cast<std::size_t>(y + i) * width_ + x) * 4]);
    if (IsSdlTextureValid()) UploadArea(x, y, width, height, pixels);
}

void Texture::UploadArea(int x, int y, int width, int height, const std::uint8_t* pixels) {
    const std::size_t count = static_cast<std::size_t>(width) * height;
    std::vector<std::uint8_t> uploadedPixels(pixels, pixels + count * 4);
    if (Renderer::UsesPremultipliedAlpha()) Pixels::Premultiply(uploadedPixels.data(), count);
    const SDL_Rect area{x, y, width, height};
    SDL_UpdateTexture(sdlTexture_, &area, uploadedPixels.data(), width * 4);
}

bool Texture::IsSdlTextureValid() const { return sdlTexture_ && rendererGeneration_ == Renderer::Generation(); }

bool Texture::IsLoaded() const {
    return isBroken_ || !Renderer::Get() || !pixels_.empty() || (IsSdlTextureValid() && !decoding_);
}

/// Lets a worker thread read and decode the file.
void Texture::StartLoading() {
    if (decoding_ || IsLoaded()) return;
    decoding_ = NewDecoding();
    Workers::Add([decoding = decoding_] {
        const bool isStillNeeded = decoding.use_count() > 1;  // the texture is the other owner
        if (isStillNeeded) decoding->Run();
    });
}

/// Returns a new task for a worker thread: what it must know to read the picture.
std::shared_ptr<Texture::Decoding> Texture::NewDecoding() const {
    auto decoding = std::make_shared<Decoding>();
    decoding->file = file_;
    decoding->shouldPremultiply = Renderer::UsesPremultipliedAlpha();
    decoding->width = width_;
    decoding->height = height_;
    return decoding;
}

/// Returns whether the picture is visible at a pixel. Waits until the file has been read, so that the result is the
/// same on slow machines.
bool Texture::IsSeenAt(vec2 pixel) {
    const bool isLeftOrAbove = pixel.x < 0 || pixel.y < 0,
               isRightOrBelow = pixel.x >= float(width_) || pixel.y >= float(height_);
    if (isLeftOrAbove || isRightOrBelow) return false;
    const bool hasNoFile = !pixels_.empty();  // the game has created the picture itself; it counts as opaque
    if (!hasAlpha_ || hasNoFile) return true;

    // The mask says which parts of the picture are visible. It is made when the file is read: by a worker thread that
    // has already begun, or else here.
    if (opacityMask_.empty()) {
        std::shared_ptr<Decoding> decoding = decoding_;
        if (decoding) {
            decoding->isDecoded.wait(false);  // until the worker thread sets it to true
        } else {
            decoding = NewDecoding();
            decoding->Run();
        }
        opacityMask_ = decoding->opacityMask;
    }

    const int columns = (width_ + OPACITY_MASK_STEP - 1) / OPACITY_MASK_STEP;
    const auto maskIndex =
        static_cast<std::size_t>(int(pixel.y) / OPACITY_MASK_STEP * columns + int(pixel.x) / OPACITY_MASK_STEP);
    // If the file is broken, the mask is empty, and every pixel counts as visible.
    return maskIndex >= opacityMask_.size() || opacityMask_[maskIndex];
}

/// Starts to load the picture. If it cannot be drawn after this number of frames, the game waits.
void Texture::LoadWithDeadline(int frameCount) {
    const std::uint64_t deadlineFrame = Time::Frame() + std::max(frameCount, 1);
    if (deadlineFrame_ == 0 || deadlineFrame_ > deadlineFrame) deadlineFrame_ = deadlineFrame;
    StartLoading();
}

/// Starts to load the picture. The larger the picture is, the later is its deadline.
void Texture::LoadWithDeadline() { LoadWithDeadline(1 + static_cast<int>(SizeInBytes() / DECODED_BYTES_PER_FRAME)); }

/// Returns whether the deadline for loading has come. From then on the picture can be drawn.
bool Texture::IsReady() const { return deadlineFrame_ > 0 && Time::Frame() >= deadlineFrame_; }

/// Takes one picture that a worker thread has read, and passes it to the renderer. Of a large picture, passes only the
/// next horizontal band.
void Texture::UploadNextDecoded() {
    const std::uint64_t startMilliseconds = SDL_GetTicks64();
    const auto decoded = std::ranges::find_if(
        AllTextures(), [](const Texture* texture) { return texture->decoding_ && texture->decoding_->isDecoded; });
    // Only whole bands can be passed. So one row means one band.
    if (decoded != AllTextures().end()) (*decoded)->UploadDecodedRows(/*minRowCount=*/1);
    uploadMilliseconds = SDL_GetTicks64() - startMilliseconds;
}

/// Loads textures at the end of each frame. A texture can have a deadline: the frame in which it must be complete.
///
/// - Textures with a deadline in the next frame are always completed, even if the game has to wait for them.
/// - If this frame has time left, the function works ahead: it also loads textures with later deadlines.
/// - While a loading screen is shown, each frame loads at least its share of all textures, even if this takes longer.
void Texture::FinishDueTextures() {
    const std::uint64_t nextFrame = Time::Frame() + 1;
    const std::uint64_t spareTimeEnd = SDL_GetTicks64() + WORK_AHEAD_MILLISECONDS - uploadMilliseconds;
    const bool isLoadingScreen = Screen::SkipsFrameDelay();
    const std::size_t shareOfLaterFrames = isLoadingScreen ? Decoding::BytesForLaterFrames(nextFrame) : 0;  // in bytes

    const auto shouldWorkAhead = [&] {
        if (!isLoadingScreen) return SDL_GetTicks64() < spareTimeEnd;
        const bool hasTimeLeft = Clock::MillisecondsIntoFrame() < LOADING_SCREEN_FRAME_MILLISECONDS;
        if (hasTimeLeft) return true;
        const std::size_t bytesLeft = Decoding::BytesToUpload();
        const bool isOwnShareLoaded = bytesLeft <= shareOfLaterFrames;
        return !isOwnShareLoaded;
    };
    // A loading screen works ahead for all later frames, the running game only for the next few.
    const std::uint64_t lastFrameToWorkFor =
        isLoadingScreen ? std::numeric_limits<std::uint64_t>::max() : nextFrame + WORK_AHEAD_FRAMES;

    for (;;) {
        // Stop when all textures that are wanted now have been loaded.
        const std::uint64_t lastDeadline = shouldWorkAhead() ? lastFrameToWorkFor : nextFrame;
        const auto isStillMissing = [lastDeadline](const Texture* texture) {
            const bool isWanted = texture->deadlineFrame_ > 0 && texture->deadlineFrame_ <= lastDeadline;
            const bool isBeingLoaded = texture->decoding_ != nullptr;
            return isWanted && isBeingLoaded;
        };
        if (std::none_of(AllTextures().begin(), AllTextures().end(), isStillMissing)) return;

        // Worker threads read the files. When a file has been read, pass a part of its picture to the renderer.
        const auto textureToUpload = std::find_if(
            AllTextures().begin(), AllTextures().end(),
            [&](const Texture* texture) { return isStillMissing(texture) && texture->decoding_->isDecoded; });
        if (textureToUpload != AllTextures().end()) {
            (*textureToUpload)->UploadDecodedRows(/*minRowCount=*/1);
            continue;
        }

        // All these files are still being read, so wait a moment.
        SDL_PumpEvents();  // otherwise the system reports that the game does not respond
        SDL_Delay(MILLISECONDS_BETWEEN_EVENT_CHECKS);
    }
}

void Texture::CreateSdlTexture() {
    sdlTexture_ = Bands::CreateTexture(width_, height_);
    rendererGeneration_ = Renderer::Generation();
}

/// Copies the next part of this picture from memory to the renderer. The picture is divided into horizontal bands, and
/// each band has many rows. With a `minRowCount` of 1, copies one band. With the height of the picture, copies all
/// bands that are left.
void Texture::UploadDecodedRows(int minRowCount) {
    Decoding& decoding = *decoding_;
    const bool mustBeginAtTop = !IsSdlTextureValid();  // at first, and when the system has discarded all textures
    if (mustBeginAtTop) {
        sdlTexture_ = nullptr;  // `UploadBand` creates a new one
        rendererGeneration_ = Renderer::Generation();
        decoding.uploadedRows = 0;
    }

    const int wantedRows = std::min(decoding.uploadedRows + minRowCount, height_);
    while (decoding.uploadedRows < wantedRows) {
        // `UploadBand` returns the row at which the next band begins, or 0 if it fails.
        const bool isFileBroken = !decoding.pixels.bytes;
        const int nextRow = isFileBroken ? 0 : Bands::UploadBand(sdlTexture_, decoding.pixels, decoding.uploadedRows);
        if (nextRow == 0) {
            Log::Error("The picture \"{}\" cannot be drawn: {}", name_, SDL_GetError());
            isBroken_ = true;
            decoding_.reset();
            return;
        }
        decoding.uploadedRows = nextRow;
    }
    const bool isComplete = decoding.uploadedRows >= height_;
    if (!isComplete) return;
    opacityMask_ = std::move(decoding.opacityMask);

    // The pixels in `decoding_` are not needed any more. Freeing them takes long, but a loading screen has the time.
    const bool isLoadingScreen = Screen::SkipsFrameDelay();
    if (isLoadingScreen) {
        decoding_.reset();
        return;
    }
    // During the game, a worker thread frees the pixels. They are stored in the empty function below, and the
    // thread deletes this function with everything in it.
    Workers::Add([pixelsToFree = std::move(decoding_)] {});
}

/// Returns the texture for drawing, or null if the file is broken or there is no renderer. If the picture is not loaded
/// yet, starts to load it and returns null. Without a window, waits for the picture instead.
SDL_Texture* Texture::RequestSdlTexture() {
    if (isBroken_ || !Renderer::Get()) return nullptr;

    const bool hasNoFile = !pixels_.empty();  // the game has created the picture itself
    if (hasNoFile) {
        if (IsSdlTextureValid()) return sdlTexture_;
        CreateSdlTexture();
        if (sdlTexture_) UploadArea(0, 0, width_, height_, pixels_.data());
        return sdlTexture_;
    }
    if (IsLoaded()) return sdlTexture_;

    if (Renderer::Window()) {
        const bool wasLostByRenderer = sdlTexture_ && !IsSdlTextureValid();
        if (wasLostByRenderer)
            LoadWithDeadline(/*frameCount=*/1);  // a picture that was visible must be back in the next frame
        else
            StartLoading();
        return nullptr;
    }

    // Without a window, as in tests, wait for the picture.
    StartLoading();
    decoding_->isDecoded.wait(false);  // until the worker thread sets it to true
    UploadDecodedRows(height_);
    return isBroken_ ? nullptr : sdlTexture_;
}
