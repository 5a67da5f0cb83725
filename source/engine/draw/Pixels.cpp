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
using Rgba = std::array<std::uint8_t, 4>;
constexpr std::streamsize PNG_HEADER_BYTES = 32;          // contains the size
constexpr std::streamsize JPEG_HEADER_BYTES = 64 * 1024;  // much other data may come before the size

/// Finds the size of a PNG or JPEG picture in the first bytes of its file. Returns the size 0 if there is none.
Pixels::Header ParseHeader(std::string_view bytes) {
    const auto byteAt = [&](std::size_t i) { return i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0; };
    const auto uint16At = [&](std::size_t i) { return byteAt(i) << 8 | byteAt(i + 1); };
    const bool isPng = bytes.starts_with("\x89PNG\r\n\x1a\n"), isJpeg = bytes.starts_with("\xff\xd8");

    if (isPng) {
        // The width and the height have four bytes each.
        const int width = uint16At(16) << 16 | uint16At(18), height = uint16At(20) << 16 | uint16At(22);
        const int colorType = byteAt(25);
        const bool hasPalette = colorType == 3, hasAlphaChannel = colorType == 4 || colorType == 6;
        return {width, height, hasPalette || hasAlphaChannel};  // the colours of a palette may be transparent
    }
    if (!isJpeg) return {};

    // A JPEG file consists of segments. Each begins with 0xff, a marker, and the number of bytes after the marker.
    // This number has two bytes, which are counted, too.
    constexpr std::size_t SIZE_END = 9;  // the picture's size is in the bytes 5 to 8 of one segment, counted from 0
    for (std::size_t start = 2; start + SIZE_END < bytes.size() && byteAt(start) == 0xff;
         start += 2 + uint16At(start + 2)) {
        const int marker = byteAt(start + 1);
        const bool containsSize =
            marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (containsSize) {
            const int width = uint16At(start + 7), height = uint16At(start + 5);
            return {width, height, /*hasAlpha=*/false};
        }
    }
    return {};
}

/// A picture that was read from a file. Most pictures of the game have a palette, which is kept: so they take a quarter
/// of the memory and are read in a third of the time.
class SourceImage {
public:
    explicit SourceImage(const std::filesystem::path& file) {
        const bool isPng = ReadPng(file);
        if (isPng) return;
        SDL_Surface* loadedSurface = IMG_Load(file.c_str());
        if (!loadedSurface) return;
        surface_ = {SDL_ConvertSurfaceFormat(loadedSurface, SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface};
        SDL_FreeSurface(loadedSurface);
        if (surface_) width = surface_->w, height = surface_->h;
    }

    /// From now on, `CopyRow` gives colours that are multiplied by their alpha.
    void Premultiply() {
        isPremultiplied_ = true;
        Pixels::Premultiply(palette_.front().data(), palette_.size());
    }

    /// Converts the row `y` of the picture to red, green, blue and alpha, and writes it to `target`.
    void CopyRow(int y, std::uint8_t* target) const {
        const std::size_t rowStart = static_cast<std::size_t>(y) * width;
        if (hasPalette_) {  // each byte is the index of a colour
            for (int x = 0; x < width; ++x, target += 4) std::copy_n(palette_[bytes_[rowStart + x]].data(), 4, target);
            return;
        }
        const auto* sourceRow =
            surface_ ? static_cast<const std::uint8_t*>(surface_->pixels) + y * surface_->pitch : &bytes_[rowStart * 4];
        std::copy_n(sourceRow, width * 4, target);
        if (isPremultiplied_) Pixels::Premultiply(target, width);
    }

    int width = 0, height = 0;  // 0 if the file cannot be read

private:
    /// Reads a PNG file. Keeps its palette if it has one. Returns false if this is not a valid PNG file.
    bool ReadPng(const std::filesystem::path& file) {
        png_image png{};
        png.version = PNG_IMAGE_VERSION;
        bool isRead = png_image_begin_read_from_file(&png, file.c_str());
        if (isRead) {
            hasPalette_ = png.format & PNG_FORMAT_FLAG_COLORMAP;
            png.format = hasPalette_ ? PNG_FORMAT_RGBA_COLORMAP : PNG_FORMAT_RGBA;
            bytes_ = std::make_unique_for_overwrite<std::uint8_t[]>(PNG_IMAGE_SIZE(png));
            isRead =
                png_image_finish_read(&png, /*background=*/nullptr, bytes_.get(), /*row_stride=*/0, palette_.data());
        }
        if (isRead) width = static_cast<int>(png.width), height = static_cast<int>(png.height);
        hasPalette_ = hasPalette_ && isRead;  // if this is no PNG file, SDL reads it without a palette
        png_image_free(&png);
        return isRead;
    }

    bool isPremultiplied_ = false;
    std::array<Rgba, 256> palette_{};
    bool hasPalette_ = false;
    std::unique_ptr<std::uint8_t[]> bytes_;  // of a PNG: the palette index of each pixel, or its colour
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> surface_{nullptr, SDL_FreeSurface};
};

/// Red, green, blue and alpha, which the processor calculates at once.
using FloatRgba [[gnu::vector_size(16)]] = float;

/// What one source pixel covers when a row or column is shrunk.
struct PixelSplit {
    float targetCoverage;      // the fraction of the current target pixel that the source pixel covers
    float nextTargetCoverage;  // the fraction of the next target pixel; 0 if the source pixel does not reach that one
    bool completesTarget;      // whether the current target pixel is full now, so that the next one follows
};
/// Prepares to shrink a row or a column of pixels. Returns for each source pixel how much it fills of the current
/// target pixel, and how much of the next one. The first target pixel is the current one until it is full, then the
/// second, and so on.
///
/// Example: 5 source pixels become 2 target pixels, so each source pixel fills 0.4 of a target pixel. The first two
/// fill 0.8 of the first target pixel. The third fills the missing 0.2, and 0.2 of the second target pixel.
std::vector<PixelSplit> SplitPixels(int sourceSize, int targetSize) {
    std::vector<PixelSplit> splits;
    for (int i = 0; i < sourceSize; ++i) {
        // Where the source pixel begins and ends, measured in target pixels: in the example, the third one begins at
        // 0.8 and ends at 1.2.
        const double begin = static_cast<double>(i) * targetSize / sourceSize,
                     end = static_cast<double>(i + 1) * targetSize / sourceSize;
        const double currentTargetEnd = std::floor(begin) + 1;  // 1 in the example
        splits.push_back({.targetCoverage = static_cast<float>(std::min(end, currentTargetEnd) - begin),
                          .nextTargetCoverage = static_cast<float>(std::max(end - currentTargetEnd, 0.0)),
                          .completesTarget = end >= currentTargetEnd});
    }
    return splits;
}

/// Shrinks a picture. Each target pixel becomes the mean of all source pixels that it covers, weighted by their alpha.
/// `source` must be premultiplied.
void Shrink(const SourceImage& source, Pixels& target, bool shouldStayPremultiplied) {
    const std::vector<PixelSplit> columnSplits = SplitPixels(source.width, target.width),
                                  rowSplits = SplitPixels(source.height, target.height);
    std::vector<std::uint8_t> sourceRow(static_cast<std::size_t>(source.width) * 4);
    std::vector<FloatRgba> shrunkRow(target.width), targetRow(target.width);
    std::uint8_t* targetPixel = target.bytes.get();
    for (int y = 0; y < source.height; ++y) {
        // Shrink the width of this row.
        source.CopyRow(y, sourceRow.data());
        const std::uint8_t* sourcePixel = sourceRow.data();
        auto nextShrunkPixel = shrunkRow.begin();
        FloatRgba pixelSum{};
        for (const PixelSplit& split : columnSplits) {
            const FloatRgba sourceColor{float(sourcePixel[0]), float(sourcePixel[1]), float(sourcePixel[2]),
                                        float(sourcePixel[3])};
            sourcePixel += 4;
            pixelSum += sourceColor * split.targetCoverage;
            if (!split.completesTarget) continue;
            *nextShrunkPixel++ = pixelSum;
            pixelSum = sourceColor * split.nextTargetCoverage;
        }
        // Add it to the current row of the target. Several source rows become one target row.
        for (int x = 0; x < target.width; ++x) targetRow[x] += shrunkRow[x] * rowSplits[y].targetCoverage;
        if (!rowSplits[y].completesTarget) continue;
        for (const FloatRgba color : targetRow) {
            // Red, green and blue are still multiplied by the alpha, which is `color[3]`. Undo that, unless the target
            // shall stay premultiplied. Where the alpha is 0, there is no colour.
            const float colorFactor = shouldStayPremultiplied ? 1 : color[3] > 0 ? 255 / color[3] : 0;
            for (int i = 0; i < 3; ++i)
                targetPixel[i] = static_cast<std::uint8_t>(std::min(color[i] * colorFactor, 255.0f) + 0.5f);
            targetPixel[3] = static_cast<std::uint8_t>(color[3] + 0.5f);
            targetPixel += 4;
        }
        for (int x = 0; x < target.width; ++x) targetRow[x] = shrunkRow[x] * rowSplits[y].nextTargetCoverage;
    }
}
}  // namespace

/// Reads the size of a picture from the beginning of its file.
Pixels::Header Pixels::ReadHeader(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string bytes(JPEG_HEADER_BYTES, '\0');
    stream.read(bytes.data(), PNG_HEADER_BYTES);
    if (const Header header = ParseHeader(bytes); header.width > 0) return header;
    // A JPEG file can contain much other data before the size.
    stream.read(bytes.data() + PNG_HEADER_BYTES, JPEG_HEADER_BYTES - PNG_HEADER_BYTES);
    return ParseHeader(bytes);
}

/// Reads a picture, and shrinks it to `width` and `height` if the file contains a larger one. Returns an empty picture
/// if the file cannot be read or contains a smaller one.
Pixels Pixels::Read(const std::filesystem::path& file, int width, int height, bool shouldPremultiply) {
    SourceImage source(file);
    if (source.width < width || source.height < height) return {};  // never enlarges; an unreadable file has size 0
    const bool mustShrink = width < source.width || height < source.height;
    if (shouldPremultiply || mustShrink) source.Premultiply();  // `Shrink` needs premultiplied colours, too
    Pixels pixels{width, height, std::make_unique_for_overwrite<std::uint8_t[]>(std::size_t(width) * height * 4)};
    if (mustShrink)
        Shrink(source, pixels, /*shouldStayPremultiplied=*/shouldPremultiply);
    else
        for (int y = 0; y < height; ++y) source.CopyRow(y, &pixels.bytes[std::size_t(y) * width * 4]);
    return pixels;
}

/// Multiplies red, green and blue of `count` pixels by their alpha.
void Pixels::Premultiply(std::uint8_t* pixels, std::size_t count) {
    for (std::uint8_t* pixel = pixels; count > 0; --count, pixel += 4) {
        const unsigned alpha = pixel[3];
        if (alpha == 255) continue;
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = static_cast<std::uint8_t>((pixel[channel] * alpha + 127) / 255);  // rounded
    }
}
