#include "engine/draw/Pixels.h"

#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

namespace {
using Colour = std::array<std::uint8_t, 4>;
constexpr std::streamsize HEAD_OF_A_PNG = 32;          // contains the size
constexpr std::streamsize HEAD_OF_A_JPEG = 64 * 1024;  // much other data may come before the size

/// Reads the size of a picture from the first bytes of its file.
Pixels::Head HeadOf(std::string_view bytes) {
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

/// A picture in the format of its file. Most pictures of the game have a palette. In that format they take a quarter of
/// the memory and are read in a third of the time. Other PNG files are read without a conversion, because the pages of
/// the interface are large.
class Source {
public:
    explicit Source(const std::filesystem::path& file) {
        if (ReadPng(file)) return;
        SDL_Surface* read = IMG_Load(file.c_str());
        if (!read) return;
        surface_ = {SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface};
        SDL_FreeSurface(read);
        if (surface_) width = surface_->w, height = surface_->h;
    }

    void Premultiply() {
        premultiplied_ = true;
        Pixels::Premultiply(palette_.front().data(), palette_.size());
    }

    void Row(int y, std::uint8_t* to) const {
        const std::size_t begin = static_cast<std::size_t>(y) * width;
        if (hasPalette_) {
            for (int x = 0; x < width; ++x, to += 4) std::copy_n(palette_[bytes_[begin + x]].data(), 4, to);
            return;
        }
        const auto* drawn =
            surface_ ? static_cast<const std::uint8_t*>(surface_->pixels) + y * surface_->pitch : &bytes_[begin * 4];
        std::copy_n(drawn, width * 4, to);
        if (premultiplied_) Pixels::Premultiply(to, width);
    }

    int width = 0, height = 0;  // 0 if the file cannot be read

private:
    bool ReadPng(const std::filesystem::path& file) {
        png_image png{};
        png.version = PNG_IMAGE_VERSION;
        bool isRead = png_image_begin_read_from_file(&png, file.c_str());
        if (isRead) {
            hasPalette_ = png.format & PNG_FORMAT_FLAG_COLORMAP;
            png.format = hasPalette_ ? PNG_FORMAT_RGBA_COLORMAP : PNG_FORMAT_RGBA;
            bytes_ = std::make_unique_for_overwrite<std::uint8_t[]>(PNG_IMAGE_SIZE(png));
            isRead = png_image_finish_read(&png, nullptr, bytes_.get(), 0, palette_.data());
        }
        if (isRead) width = static_cast<int>(png.width), height = static_cast<int>(png.height);
        hasPalette_ = hasPalette_ && isRead;
        png_image_free(&png);
        return isRead;
    }

    bool premultiplied_ = false;
    std::array<Colour, 256> palette_{};
    bool hasPalette_ = false;
    std::unique_ptr<std::uint8_t[]> bytes_;  // of a PNG: the palette index of each pixel, or its colour
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> surface_{nullptr, SDL_FreeSurface};
};

/// Red, green, blue and alpha at once.
using Light [[gnu::vector_size(16)]] = float;

/// How a pixel is shared out when a side is shrunk. `share` goes to the current target pixel. If this one is complete
/// then, `rest` goes to the next one.
struct Fall {
    float share, rest;
    bool completes;
};
std::vector<Fall> Falls(int from, int to) {
    std::vector<Fall> falls;
    for (int i = 0; i < from; ++i) {
        const double begin = static_cast<double>(i) * to / from, end = static_cast<double>(i + 1) * to / from;
        const double border = std::floor(begin) + 1;
        falls.push_back({static_cast<float>(std::min(end, border) - begin),
                         static_cast<float>(std::max(end - border, 0.0)), end >= border});
    }
    return falls;
}

/// Each target pixel is the mean of all source pixels that it covers, weighted by their alpha. `from` is premultiplied.
void Shrink(const Source& from, Pixels& to, bool premultiplied) {
    const std::vector<Fall> across = Falls(from.width, to.width), down = Falls(from.height, to.height);
    std::vector<std::uint8_t> row(static_cast<std::size_t>(from.width) * 4);
    std::vector<Light> line(to.width), sum(to.width);
    std::uint8_t* pixel = to.bytes.get();
    for (int y = 0; y < from.height; ++y) {
        from.Row(y, row.data());
        const std::uint8_t* part = row.data();
        auto made = line.begin();
        Light light{};
        for (const Fall& fall : across) {
            const Light its{float(part[0]), float(part[1]), float(part[2]), float(part[3])};
            part += 4;
            light += its * fall.share;
            if (!fall.completes) continue;
            *made++ = light;
            light = its * fall.rest;
        }
        for (int x = 0; x < to.width; ++x) sum[x] += line[x] * down[y].share;
        if (!down[y].completes) continue;
        for (const Light seen : sum) {
            const float more = premultiplied ? 1 : seen[3] > 0 ? 255 / seen[3] : 0;
            for (int i = 0; i < 3; ++i) pixel[i] = static_cast<std::uint8_t>(std::min(seen[i] * more, 255.0f) + 0.5f);
            pixel[3] = static_cast<std::uint8_t>(seen[3] + 0.5f);
            pixel += 4;
        }
        for (int x = 0; x < to.width; ++x) sum[x] = line[x] * down[y].rest;
    }
}
}  // namespace

Pixels::Head Pixels::ReadHead(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string bytes(HEAD_OF_A_JPEG, '\0');
    stream.read(bytes.data(), HEAD_OF_A_PNG);
    if (const Head head = HeadOf(bytes); head.width > 0) return head;
    stream.read(bytes.data() + HEAD_OF_A_PNG, HEAD_OF_A_JPEG - HEAD_OF_A_PNG);
    return HeadOf(bytes);
}

Pixels Pixels::Read(const std::filesystem::path& file, int width, int height, bool premultiplied) {
    Source source(file);
    if (source.width < width || source.height < height) return {};
    const bool shrinks = width < source.width || height < source.height;
    if (premultiplied || shrinks) source.Premultiply();
    Pixels pixels{width, height, std::make_unique_for_overwrite<std::uint8_t[]>(std::size_t(width) * height * 4)};
    if (shrinks)
        Shrink(source, pixels, premultiplied);
    else
        for (int y = 0; y < height; ++y) source.Row(y, &pixels.bytes[std::size_t(y) * width * 4]);
    return pixels;
}

void Pixels::Premultiply(std::uint8_t* pixels, std::size_t count) {
    for (std::uint8_t* pixel = pixels; count > 0; --count, pixel += 4) {
        const unsigned alpha = pixel[3];
        if (alpha == 255) continue;
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = alpha > 0 ? static_cast<std::uint8_t>((pixel[channel] * alpha + 127) / 255) : 0;
    }
}
