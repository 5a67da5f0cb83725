#include "engine/draw/Texture.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <fstream>
#include <unordered_map>
#include <utility>

#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/Workers.h"
#include "engine/draw/Detail.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/time/Time.h"

namespace {
constexpr int BYTES_A_FRAME = 8 << 20;  // to the renderer
constexpr int BYTES_DECODED_A_FRAME = 2 << 20;
constexpr int FRAMES_THAT_SHARE = 10;          // what is left to wait for a promised picture
constexpr int SHARE_OF_A_FRAME = 12;           // milliseconds
constexpr int PATIENCE = 2;                    // milliseconds between two looks at the window while the game waits
constexpr int GRAIN = 4;                       // pixels of which one tells whether something is seen there
constexpr std::uint8_t IS_SEEN = 64;           // alpha
constexpr std::streamsize HEAD_OF_A_PNG = 32;  // tells its size
constexpr std::streamsize HEAD_OF_A_JPEG = 64 * 1024;  // it may carry a lot before that

std::vector<Texture*>& Living() {
    static auto& living = *new std::vector<Texture*>;  // never freed: a static may hold the last picture
    return living;
}

std::unordered_map<std::string, std::weak_ptr<Texture>>& ByFile() {
    static std::unordered_map<std::string, std::weak_ptr<Texture>> byFile;
    return byFile;
}

struct Head {
    int width = 0, height = 0;
    bool hasAlpha = false;
};

/// What the first bytes of a picture's file tell about it; width 0 if it is none.
Head HeadOf(std::string_view bytes) {
    const auto at = [&](std::size_t i) { return i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0; };
    const auto pair = [&](std::size_t i) { return at(i) << 8 | at(i + 1); };
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) {
        const int colour = at(25);
        return {pair(16) << 16 | pair(18), pair(20) << 16 | pair(22), colour == 4 || colour == 6 || colour == 3};
    }
    if (!bytes.starts_with("\xff\xd8")) return {};
    for (std::size_t i = 2; i + 9 < bytes.size() && at(i) == 0xff; i += 2 + pair(i + 2)) {
        const int marker = at(i + 1);
        const bool tellsSize = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (tellsSize) return {pair(i + 7), pair(i + 5), false};
    }
    return {};
}

/// Of the picture in a file.
Head ReadHead(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string bytes(HEAD_OF_A_JPEG, '\0');
    stream.read(bytes.data(), HEAD_OF_A_PNG);
    if (const Head head = HeadOf(bytes); head.width > 0) return head;
    stream.read(bytes.data() + HEAD_OF_A_PNG, HEAD_OF_A_JPEG - HEAD_OF_A_PNG);
    return HeadOf(bytes);
}

void Premultiply(std::uint8_t* pixels, std::size_t count) {
    for (std::uint8_t* pixel = pixels; count > 0; --count, pixel += 4) {
        const unsigned alpha = pixel[3];
        if (alpha == 255) continue;
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = alpha > 0 ? static_cast<std::uint8_t>((pixel[channel] * alpha + 127) / 255) : 0;
    }
}

/// A smaller copy. Each of its pixels is the mean of all that it covers, weighed by how much can be seen of them.
SDL_Surface* Shrunk(const SDL_Surface& from, int width, int height) {
    SDL_Surface* to = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!to) return nullptr;
    const float across = float(from.w) / float(width), down = float(from.h) / float(height);
    // Which pixels one covers along a side, and how much of each.
    const auto cover = [](int i, float size, int end, const auto& take) {
        const float begin = float(i) * size, stop = std::min(begin + size, float(end));
        for (int at = int(begin); float(at) < stop; ++at)
            take(at, std::min(float(at + 1), stop) - std::max(float(at), begin));
    };
    for (int y = 0; y < height; ++y) {
        auto* pixel = static_cast<std::uint8_t*>(to->pixels) + y * to->pitch;
        for (int x = 0; x < width; ++x, pixel += 4) {
            float colours[3] = {}, seen = 0, all = 0;
            cover(y, down, from.h, [&](int row, float high) {
                const auto* line = static_cast<const std::uint8_t*>(from.pixels) + row * from.pitch;
                cover(x, across, from.w, [&](int column, float wide) {
                    const std::uint8_t* part = line + column * 4;
                    const float share = high * wide * float(part[3]);
                    for (int i = 0; i < 3; ++i) colours[i] += share * float(part[i]);
                    seen += share;
                    all += high * wide;
                });
            });
            for (int i = 0; i < 3; ++i) pixel[i] = seen > 0 ? std::uint8_t(colours[i] / seen + 0.5f) : 0;
            pixel[3] = std::uint8_t(seen / all + 0.5f);
        }
    }
    return to;
}

std::vector<bool> ShapeOf(const SDL_Surface& picture) {
    std::vector<bool> shape;
    shape.reserve(static_cast<std::size_t>(picture.w / GRAIN + 1) * (picture.h / GRAIN + 1));
    for (int y = 0; y < picture.h; y += GRAIN) {
        const auto* row = static_cast<const std::uint8_t*>(picture.pixels) + y * picture.pitch;
        for (int x = 0; x < picture.w; x += GRAIN) shape.push_back(row[x * 4 + 3] >= IS_SEEN);
    }
    return shape;
}
}  // namespace

/// A file on its way to the renderer. Workers know nothing else of a picture.
struct Texture::Decoding {
    std::filesystem::path file;
    bool premultiply = false;
    int width = 0, height = 0;  // as it lies in memory
    SDL_Surface* surface = nullptr;
    std::vector<bool> shape;
    int rows = 0;  // handed on so far
    std::atomic<bool> done = false;

    ~Decoding() { SDL_FreeSurface(surface); }

    void Run() {
        surface = IMG_Load(file.string().c_str());
        if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
            SDL_FreeSurface(std::exchange(surface, SDL_ConvertSurfaceFormat(surface, SDL_PIXELFORMAT_RGBA32, 0)));
        if (surface && surface->w > width) SDL_FreeSurface(std::exchange(surface, Shrunk(*surface, width, height)));
        if (surface) shape = ShapeOf(*surface);
        if (surface && premultiply)
            for (int y = 0; y < surface->h; ++y)
                Premultiply(static_cast<std::uint8_t*>(surface->pixels) + y * surface->pitch, surface->w);
        done = true;
        done.notify_all();
    }
};

Texture::Texture(int width, int height, std::string name) : name_(std::move(name)), width_(width), height_(height) {
    Living().push_back(this);
}

Texture::~Texture() {
    std::erase(Living(), this);
    if (HasHandle()) SDL_DestroyTexture(handle_);
}

const std::vector<Texture*>& Texture::All() { return Living(); }

std::shared_ptr<Texture> Texture::Load(std::string_view path) {
    std::filesystem::path file;
    for (const char* ending : {"", ".png", ".jpg"})
        if (file.empty()) file = Resources::File(std::string(path) + ending);
    std::weak_ptr<Texture>& known = ByFile()[file.string()];
    if (std::shared_ptr<Texture> texture = known.lock()) return texture;

    const Head head = ReadHead(file);
    if (head.width <= 0 || head.height <= 0) {
        Log::Error("There is no picture \"{}\"", path);
        return nullptr;
    }
    const float detail = Detail::Of(path);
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
    written_ = {std::min(written_.first, y), std::max(written_.second, y + height)};
}

void Texture::Send() {
    const auto [y, end] = std::exchange(written_, {height_, 0});
    const int height = end - y;
    const std::size_t row = static_cast<std::size_t>(width_) * 4;
    std::vector<std::uint8_t> part(pixels_.begin() + y * row, pixels_.begin() + end * row);
    if (Renderer::Premultiplies()) Premultiply(part.data(), static_cast<std::size_t>(width_) * height);
    const SDL_Rect area{0, y, width_, height};
    SDL_UpdateTexture(handle_, &area, part.data(), static_cast<int>(row));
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
    return place >= shape_.size() || shape_[place];  // of a broken file one takes the frame
}

void Texture::Expect(int frames) {
    const std::uint64_t frame = Time::Frame() + std::max(frames, 1);
    if (promised_ == 0 || promised_ > frame) promised_ = frame;
    Prepare();
}

void Texture::Expect() { Expect(1 + static_cast<int>(Size() / BYTES_DECODED_A_FRAME)); }

bool Texture::IsReady() const { return promised_ > 0 && Time::Frame() >= promised_; }

void Texture::TakeOver() {
    for (Texture* texture : Living())
        if (texture->decoding_ && texture->decoding_->done)
            return texture->Upload(BYTES_A_FRAME / (texture->width_ * 4) + 1);
}

void Texture::KeepPromises() {
    const std::uint64_t next = Time::Frame() + 1, end = SDL_GetTicks64() + SHARE_OF_A_FRAME;
    const auto isAwaited = [next, end](const Texture* texture) {
        if (texture->promised_ == 0 || !texture->decoding_) return false;
        // The last frames share the waiting, or one would be long; so do all that hurry.
        const bool isNear = Screen::Hurries() || texture->promised_ <= next + FRAMES_THAT_SHARE;
        return texture->promised_ <= next || (isNear && SDL_GetTicks64() < end);
    };
    while (std::any_of(Living().begin(), Living().end(), isAwaited)) {
        const auto decoded = std::find_if(Living().begin(), Living().end(), [&](const Texture* texture) {
            return isAwaited(texture) && texture->decoding_->done;
        });
        if (decoded != Living().end()) {
            (*decoded)->Upload(BYTES_A_FRAME / ((*decoded)->width_ * 4) + 1);
            continue;
        }
        SDL_PumpEvents();  // or the system thinks that the game hangs
        SDL_Delay(PATIENCE);
    }
}

void Texture::MakeHandle() {
    handle_ = SDL_CreateTexture(Renderer::Get(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width_, height_);
    renderer_ = Renderer::Generation();
    // Smooth even where a pixel of the art is one of the screen: what rests stands on whole pixels and stays crisp, and
    // what is turned or moves has no torn edges.
    if (handle_) SDL_SetTextureScaleMode(handle_, SDL_ScaleModeLinear);
}

void Texture::Upload(int rows) {
    Decoding& from = *decoding_;
    if (!HasHandle()) {
        MakeHandle();
        from.rows = 0;
    }
    if (!handle_ || !from.surface || from.surface->w != width_ || from.surface->h != height_) {
        Log::Error("The picture \"{}\" cannot be drawn: {}", name_, SDL_GetError());
        isBroken_ = true;
        decoding_.reset();
        return;
    }
    const SDL_Rect area{0, from.rows, width_, std::min(rows, height_ - from.rows)};
    const auto* pixels = static_cast<const std::uint8_t*>(from.surface->pixels);
    SDL_UpdateTexture(handle_, &area, pixels + static_cast<std::size_t>(from.rows) * from.surface->pitch,
                      from.surface->pitch);
    from.rows += area.h;
    if (from.rows < height_) return;
    shape_ = std::move(from.shape);
    decoding_.reset();
}

SDL_Texture* Texture::Handle() {
    if (isBroken_ || !Renderer::Get()) return nullptr;
    if (!pixels_.empty()) {
        if (!HasHandle()) {
            MakeHandle();
            written_ = {0, height_};
        }
        if (handle_ && written_.first < written_.second) Send();
        return handle_;
    }
    if (IsLoaded()) return handle_;
    if (Renderer::Window()) {
        const bool wasLost = handle_ && !HasHandle();  // a moment ago it was to be seen
        wasLost ? Expect(1) : Prepare();
        return nullptr;
    }
    Prepare();
    decoding_->done.wait(false);
    Upload(height_);
    return isBroken_ ? nullptr : handle_;
}
