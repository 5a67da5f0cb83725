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
#include "engine/draw/Bands.h"
#include "engine/draw/Detail.h"
#include "engine/draw/Pixels.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"

namespace {
constexpr int BYTES_DECODED_A_FRAME = 2 << 20;
constexpr int FRAMES_THAT_SHARE = 10;  // the last frames before a promised picture, which share the waiting time
constexpr int SHARE_OF_A_FRAME = 12;   // milliseconds that a frame may spend on pictures that are not due yet
// While a loading picture is shown, a frame stops loading after this number of milliseconds, if the frames after it can
// load the rest with this number of bytes each.
constexpr int ENOUGH_BEHIND_A_PICTURE = 10;
constexpr std::size_t BYTES_BEHIND_A_PICTURE = 6 << 20;
constexpr int PATIENCE = 2;  // milliseconds between two checks for window events while the game waits
// `IsSeenAt` knows one pixel of each square of this size. Figures are placed on their pages at multiples of it, so the
// result does not depend on their place.
constexpr int GRAIN = 3;
constexpr std::uint8_t IS_SEEN = 64;  // the lowest alpha of a visible pixel

std::uint64_t takingOver = 0;  // milliseconds that `TakeOver` has taken in this frame

std::vector<Texture*>& Living() {
    static auto& living = *new std::vector<Texture*>;  // never freed: a static variable may hold the last picture
    return living;
}

/// By file and by the fraction of its size that is kept in memory.
std::map<std::pair<std::string, float>, std::weak_ptr<Texture>>& KnownTextures() {
    static std::map<std::pair<std::string, float>, std::weak_ptr<Texture>> known;
    return known;
}

std::vector<bool> ShapeOf(const Pixels& picture) {
    std::vector<bool> shape;
    shape.reserve(static_cast<std::size_t>(picture.width / GRAIN + 1) * (picture.height / GRAIN + 1));
    for (int y = 0; y < picture.height; y += GRAIN)
        for (int x = 0; x < picture.width; x += GRAIN) shape.push_back(picture.Row(y)[x * 4 + 3] >= IS_SEEN);
    return shape;
}
}  // namespace

/// A file that is being loaded. Worker threads use nothing else of a picture.
struct Texture::Decoding {
    std::filesystem::path file;
    bool premultiply = false;
    int width = 0, height = 0;  // the size in memory
    Pixels pixels;
    std::vector<bool> shape;
    int rows = 0;  // rows that the renderer has already
    std::atomic<bool> done = false;

    void Run() {
        pixels = Pixels::Read(file, width, height, premultiply);
        if (pixels.bytes) shape = ShapeOf(pixels);
        done = true;
        done.notify_all();
    }

    /// Returns how many bytes of the promised pictures the renderer does not have yet.
    static std::size_t Missing() {
        std::size_t bytes = 0;
        for (const Texture* texture : Living())
            if (texture->promised_ > 0 && texture->decoding_)
                bytes += texture->Size() - texture->decoding_->rows * texture->width_ * std::size_t(4);
        return bytes;
    }
    /// Returns how many of these bytes can be left to the frames after the next one, while a loading picture is shown.
    static std::size_t LeftForLater(std::uint64_t next) {
        std::uint64_t last = next;
        for (const Texture* texture : Living())
            if (texture->decoding_) last = std::max(last, texture->promised_);
        const std::size_t later = last - next;
        return later * std::max(BYTES_BEHIND_A_PICTURE, Missing() / (later + 1));
    }
};

Texture::Texture(int width, int height, std::string name) : name_(std::move(name)), width_(width), height_(height) {
    Living().push_back(this);
}

Texture::~Texture() {
    std::erase(Living(), this);
    if (HasHandle()) Bands::Destroy(handle_);
}

const std::vector<Texture*>& Texture::All() { return Living(); }

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
    std::filesystem::path file;
    for (const char* ending : {"", ".png", ".jpg"})
        if (file.empty()) file = Resources::File(Detail::SourceOf(path) + ending);
    const float detail = Detail::Of(path);
    std::weak_ptr<Texture>& known = KnownTextures()[{file.string(), detail}];
    if (std::shared_ptr<Texture> texture = known.lock()) return texture;

    const Pixels::Head head = Pixels::ReadHead(file);
    if (head.width <= 0 || head.height <= 0) {
        Log::Error("There is no picture \"{}\"", path);
        return nullptr;
    }
    const auto kept = [detail](int side) { return std::max(1, int(std::lround(float(side) * detail))); };
    std::shared_ptr<Texture> texture(new Texture(kept(head.width), kept(head.height), std::string(path)));
    texture->file_ = file;
    texture->hasAlpha_ = head.hasAlpha;
    known = texture;
    return texture;
}

std::shared_ptr<Texture> Texture::Blank(int width, int height, std::string name) {
    std::shared_ptr<Texture> texture(new Texture(width, height, std::move(name)));
    texture->pixels_.resize(texture->Size());
    return texture;
}

void Texture::Write(int x, int y, int width, int height, const std::uint8_t* pixels) {
    if (pixels_.empty() || x < 0 || y < 0 || x + width > width_ || y + height > height_) return;
    const std::size_t row = static_cast<std::size_t>(width) * 4;
    for (int i = 0; i < height; ++i)
        std::copy_n(pixels + i * row, row, &pixels_[(static_cast<std::size_t>(y + i) * width_ + x) * 4]);
    if (HasHandle()) Send(x, y, width, height, pixels);
}

void Texture::Send(int x, int y, int width, int height, const std::uint8_t* pixels) {
    const std::size_t count = static_cast<std::size_t>(width) * height;
    std::vector<std::uint8_t> part(pixels, pixels + count * 4);
    if (Renderer::Premultiplies()) Pixels::Premultiply(part.data(), count);
    const SDL_Rect area{x, y, width, height};
    SDL_UpdateTexture(handle_, &area, part.data(), width * 4);
}

bool Texture::HasHandle() const { return handle_ && renderer_ == Renderer::Generation(); }

bool Texture::IsLoaded() const {
    return isBroken_ || !Renderer::Get() || !pixels_.empty() || (HasHandle() && !decoding_);
}

void Texture::Prepare() {
    if (decoding_ || IsLoaded()) return;
    decoding_ = Decode();
    Workers::Add([decoding = decoding_] {
        const bool isWanted = decoding.use_count() > 1;
        if (isWanted) decoding->Run();
    });
}

std::shared_ptr<Texture::Decoding> Texture::Decode() const {
    auto decoding = std::make_shared<Decoding>();
    decoding->file = file_;
    decoding->premultiply = Renderer::Premultiplies();
    decoding->width = width_;
    decoding->height = height_;
    return decoding;
}

bool Texture::IsSeenAt(vec2 pixel) {
    if (pixel.x < 0 || pixel.y < 0 || pixel.x >= float(width_) || pixel.y >= float(height_)) return false;
    if (!hasAlpha_ || !pixels_.empty()) return true;
    if (shape_.empty()) {
        std::shared_ptr<Decoding> decoding = decoding_;
        if (decoding) {
            decoding->done.wait(false);
        } else {
            decoding = Decode();
            decoding->Run();
        }
        shape_ = decoding->shape;
    }
    const int columns = (width_ + GRAIN - 1) / GRAIN;
    const auto place = static_cast<std::size_t>(int(pixel.y) / GRAIN * columns + int(pixel.x) / GRAIN);
    return place >= shape_.size() || shape_[place];  // if the file is broken, every pixel counts as visible
}

void Texture::Expect(int frames) {
    const std::uint64_t frame = Time::Frame() + std::max(frames, 1);
    if (promised_ == 0 || promised_ > frame) promised_ = frame;
    Prepare();
}

void Texture::Expect() { Expect(1 + static_cast<int>(Size() / BYTES_DECODED_A_FRAME)); }

bool Texture::IsReady() const { return promised_ > 0 && Time::Frame() >= promised_; }

void Texture::TakeOver() {
    const std::uint64_t began = SDL_GetTicks64();
    const auto decoded = std::ranges::find_if(
        Living(), [](const Texture* texture) { return texture->decoding_ && texture->decoding_->done; });
    if (decoded != Living().end()) (*decoded)->Upload(1);
    takingOver = SDL_GetTicks64() - began;
}

void Texture::KeepPromises() {
    const std::uint64_t next = Time::Frame() + 1, end = SDL_GetTicks64() + SHARE_OF_A_FRAME - takingOver;
    const bool hurries = Screen::Hurries();
    const std::size_t forLater = hurries ? Decoding::LeftForLater(next) : 0;
    const auto hasTime = [&] {
        if (!hurries) return SDL_GetTicks64() < end;
        return Clock::Taken() < ENOUGH_BEHIND_A_PICTURE || Decoding::Missing() > forLater;
    };
    // The last frames before a promise share the waiting time, so that no frame gets long. While frames hurry, all of
    // them share it.
    const std::uint64_t sharing = hurries ? std::numeric_limits<std::uint64_t>::max() : next + FRAMES_THAT_SHARE;
    for (;;) {
        const auto isAwaited = [until = hasTime() ? sharing : next](const Texture* texture) {
            return texture->promised_ > 0 && texture->promised_ <= until && texture->decoding_;
        };
        if (std::none_of(Living().begin(), Living().end(), isAwaited)) return;
        const auto decoded = std::find_if(Living().begin(), Living().end(), [&](const Texture* texture) {
            return isAwaited(texture) && texture->decoding_->done;
        });
        if (decoded != Living().end()) {
            (*decoded)->Upload(1);
            continue;
        }
        SDL_PumpEvents();  // otherwise the system reports that the game does not respond
        SDL_Delay(PATIENCE);
    }
}

void Texture::MakeHandle() {
    handle_ = Bands::Make(width_, height_);
    renderer_ = Renderer::Generation();
}

void Texture::Upload(int rows) {
    Decoding& from = *decoding_;
    if (!HasHandle()) {
        handle_ = nullptr;
        renderer_ = Renderer::Generation();
        from.rows = 0;
    }
    for (const int end = std::min(from.rows + rows, height_); from.rows < end;) {
        const int next = from.pixels.bytes ? Bands::Add(handle_, from.pixels, from.rows) : 0;
        if (next == 0) {
            Log::Error("The picture \"{}\" cannot be drawn: {}", name_, SDL_GetError());
            isBroken_ = true;
            decoding_.reset();
            return;
        }
        from.rows = next;
    }
    if (from.rows < height_) return;
    shape_ = std::move(from.shape);
    // Freeing the memory of a whole figure takes too long for a visible frame, so a worker thread does it.
    if (!Screen::Hurries()) Workers::Add([handedOn = std::move(decoding_)] {});
    decoding_.reset();
}

SDL_Texture* Texture::Handle() {
    if (isBroken_ || !Renderer::Get()) return nullptr;
    if (!pixels_.empty()) {
        if (HasHandle()) return handle_;
        MakeHandle();
        if (handle_) Send(0, 0, width_, height_, pixels_.data());
        return handle_;
    }
    if (IsLoaded()) return handle_;
    if (Renderer::Window()) {
        const bool wasLost = handle_ && !HasHandle();  // it was visible until the renderer lost its textures
        wasLost ? Expect(1) : Prepare();
        return nullptr;
    }
    Prepare();
    decoding_->done.wait(false);
    Upload(height_);
    return isBroken_ ? nullptr : handle_;
}
