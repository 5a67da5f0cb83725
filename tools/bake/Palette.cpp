#include "Palette.h"

#include <libimagequant.h>
#include <omp.h>

#include <algorithm>
#include <array>
#include <boost/unordered/unordered_flat_map.hpp>
#include <glm/glm.hpp>
#include <limits>
#include <memory>
#include <span>
#include <stdexcept>

namespace bake {
namespace {

/// The number of palette colours for each ArtKind. More colours make larger files without a visible difference.
constexpr int COLOUR_COUNTS[] = {144, 256};
constexpr int MAX_COLOURS = 256;
/// The lowest quality, from 0 to 100, that is accepted. If COLOUR_COUNTS gives a lower quality, the picture gets all
/// 256 colours.
constexpr int MIN_QUALITY = 65;
/// The speed of the search, from 1 (slow) to 10. Slower searches hardly find better colours.
constexpr int SEARCH_SPEED = 6;
/// The number of colours that are passed to libimagequant at once. The memory that the library needs grows with the
/// square of this number.
constexpr std::size_t COLOURS_PER_CALL = 2048;
/// Alpha values that differ from 0 or 255 by less than this are rounded, because such pixels would shimmer over the
/// ground.
constexpr int ALPHA_ROUNDING = 4;
/// The few half-transparent pixels at the edge of a shape decide whether the shape looks smooth. Such a pixel belongs
/// to an edge if its alpha differs from a neighbour's by more than MIN_EDGE_ALPHA_DIFFERENCE. Then the pixel counts as
/// EDGE_PIXEL_WEIGHT pixels.
constexpr int MIN_EDGE_ALPHA_DIFFERENCE = 40, EDGE_PIXEL_WEIGHT = 6;
/// The dither pattern: the order in which the pixels of each 4x4 square get the second colour.
constexpr int DITHER_PATTERN[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

/// Lets a std::unique_ptr delete an object of libimagequant with the library's own function.
template <class T, void (*DELETE)(T*)>
struct Deleter {
    void operator()(T* object) const { DELETE(object); }
};
template <class T, void (*DELETE)(T*)>
using LibraryPointer = std::unique_ptr<T, Deleter<T, DELETE>>;

/// A colour of the original picture: its weight in the search, the palette colour that replaces it, and the second
/// colour for dithering.
struct SourceColour {
    unsigned weight = 0;
    std::uint8_t colourIndex = 0, ditherColourIndex = 0;
    int ditherPixelCount = 0;  // the number of pixels with the second colour, out of 16
};
using SourceColours = boost::unordered_flat_map<std::uint32_t, SourceColour>;  // by premultiplied ARGB pixel

/// Whether a pixel is half-transparent and differs much from one of its neighbours.
bool IsEdgePixel(const std::vector<std::uint32_t>& pixels, int width, std::size_t i) {
    const int alpha = pixels[i] >> 24;
    if (alpha == 0 || alpha == 255) return false;
    // A neighbour above the first row has a very large index, because the index is unsigned.
    const auto differsFrom = [&](std::size_t neighbour) {
        return neighbour < pixels.size() && std::abs(alpha - int(pixels[neighbour] >> 24)) > MIN_EDGE_ALPHA_DIFFERENCE;
    };
    return differsFrom(i - 1) || differsFrom(i + 1) || differsFrom(i - width) || differsFrom(i + width);
}

/// Returns all colours of a picture. The weight of a colour is the number of its pixels; pixels at edges count more. In
/// a run of equal pixels, the first one decides whether the run is at an edge.
SourceColours CountColours(const std::vector<std::uint32_t>& pixels, int width) {
    SourceColours sourceColours;
    for (std::size_t i = 0; i < pixels.size();) {
        std::size_t runEnd = i + 1;
        while (runEnd < pixels.size() && pixels[runEnd] == pixels[i]) runEnd++;
        sourceColours[pixels[i]].weight +=
            unsigned(runEnd - i) * (IsEdgePixel(pixels, width, i) ? EDGE_PIXEL_WEIGHT : 1);
        i = runEnd;
    }
    return sourceColours;
}

/// Returns the palette that represents the colours of a picture best. If `maxColours` are too few for MIN_QUALITY, the
/// palette has up to MAX_COLOURS.
std::vector<Colour> ChoosePalette(const SourceColours& sourceColours, int maxColours) {
    omp_set_num_threads(1);  // other threads work on other pictures, and a single thread always finds the same colours
    const LibraryPointer<liq_attr, liq_attr_destroy> options(liq_attr_create());
    liq_set_speed(options.get(), SEARCH_SPEED);
    liq_set_max_colors(options.get(), maxColours);
    const LibraryPointer<liq_histogram, liq_histogram_destroy> histogram(liq_histogram_create(options.get()));
    constexpr double DEFAULT_GAMMA = 0;
    // The palette must contain full transparency.
    liq_histogram_add_fixed_color(histogram.get(), {0, 0, 0, 0}, DEFAULT_GAMMA);
    std::vector<liq_histogram_entry> entries;
    for (auto& [pixel, sourceColour] : sourceColours) {
        const auto [red, green, blue, alpha] = Unpremultiply(pixel);
        entries.push_back({{red, green, blue, alpha}, sourceColour.weight});
    }
    for (std::size_t i = 0; i < entries.size(); i += COLOURS_PER_CALL) {
        const int count = int(std::min(COLOURS_PER_CALL, entries.size() - i));
        liq_histogram_add_colors(histogram.get(), options.get(), &entries[i], count, DEFAULT_GAMMA);
    }

    liq_result* newResult = nullptr;
    if (liq_histogram_quantize(histogram.get(), options.get(), &newResult) != LIQ_OK)
        throw std::runtime_error("no colours were found for a picture");
    const LibraryPointer<liq_result, liq_result_destroy> result(newResult);
    if (maxColours < MAX_COLOURS && liq_get_quantization_quality(newResult) < MIN_QUALITY)
        return ChoosePalette(sourceColours, MAX_COLOURS);

    std::vector<Colour> colours;
    const liq_palette* palette = liq_get_palette(newResult);
    for (auto& [red, green, blue, alpha] : std::span(palette->entries, palette->count)) {
        if (alpha < ALPHA_ROUNDING)
            colours.push_back({0, 0, 0, 0});
        else
            colours.push_back({red, green, blue, alpha > 255 - ALPHA_ROUNDING ? std::uint8_t(255) : alpha});
    }
    return colours;
}

/// Blue, green, red and alpha, premultiplied.
using Channels = glm::ivec4;

int DotProduct(const Channels& first, const Channels& second) {
    const Channels products = first * second;
    return products.x + products.y + products.z + products.w;
}

/// The palette, stored so that the search for the nearest colour is fast.
class PaletteSearch {
public:
    /// Fills unused places with the first colour. NearestIndex never returns them, because it prefers lower indices.
    explicit PaletteSearch(const std::vector<Colour>& colours) {
        for (std::size_t i = 0; i < MAX_COLOURS; i++) {
            const auto& [red, green, blue, alpha] = colours[i < colours.size() ? i : 0];
            const Channels colour = (Channels(blue, green, red, 255) * int(alpha) + 127) / 255;
            for (int channel = 0; channel < 4; channel++) channels[channel][i] = std::int16_t(colour[channel]);
        }
    }
    Channels operator[](int i) const { return {channels[0][i], channels[1][i], channels[2][i], channels[3][i]}; }

    std::uint8_t NearestIndex(const Channels& colour) const {
        // The smallest squared distance times MAX_COLOURS, plus the index of the colour with this distance.
        int bestDistanceAndIndex = std::numeric_limits<int>::max();
        for (int i = 0; i < MAX_COLOURS; i++) {
            int squaredDistance = 0;
            for (int channel = 0; channel < 4; channel++) {
                const std::int16_t difference = std::int16_t(channels[channel][i] - colour[channel]);
                squaredDistance += difference * difference;
            }
            bestDistanceAndIndex = std::min(bestDistanceAndIndex, squaredDistance * MAX_COLOURS + i);
        }
        return std::uint8_t(bestDistanceAndIndex % MAX_COLOURS);
    }

private:
    /// Stored by channel, so that the compiler can compare eight colours at a time.
    std::array<std::array<std::int16_t, MAX_COLOURS>, 4> channels;
};

/// Finds the palette colour that is nearest to a colour of the picture. If `isDithered`, also finds a second one on the
/// other side of the wanted colour, and the proportion in which both must be mixed.
void MatchColour(std::uint32_t pixel, SourceColour& sourceColour, const PaletteSearch& palette, bool isDithered) {
    const Channels wanted(pixel & 255, pixel >> 8 & 255, pixel >> 16 & 255, pixel >> 24);
    sourceColour.colourIndex = palette.NearestIndex(wanted);
    if (!isDithered) return;

    const Channels remainder = wanted - palette[sourceColour.colourIndex];
    sourceColour.ditherColourIndex = palette.NearestIndex(wanted + remainder);
    const Channels towardsDitherColour = palette[sourceColour.ditherColourIndex] - palette[sourceColour.colourIndex];
    // The number of pixels out of 16 is the rounded share of the way to the second colour.
    if (const int squaredLength = DotProduct(towardsDitherColour, towardsDitherColour))
        sourceColour.ditherPixelCount =
            (16 * DotProduct(towardsDitherColour, remainder) + squaredLength / 2) / squaredLength;
}

}  // namespace

Colour Unpremultiply(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    if (!alpha) return {};
    const auto channel = [&](int shift) { return std::uint8_t(((pixel >> shift & 255) * 255 + alpha / 2) / alpha); };
    return {channel(16), channel(8), channel(0), std::uint8_t(alpha)};
}

/// Replaces each pixel by the index of its palette colour, or by that of its dither colour, as the dither pattern says.
/// Pixels at edges are not dithered.
IndexedPicture ReduceColours(const std::vector<std::uint32_t>& pixels, int width, ArtKind artKind) {
    SourceColours sourceColours = CountColours(pixels, width);
    IndexedPicture indexed{ChoosePalette(sourceColours, COLOUR_COUNTS[int(artKind)]), {}};
    const PaletteSearch palette(indexed.colours);
    for (auto& [pixel, sourceColour] : sourceColours)
        MatchColour(pixel, sourceColour, palette, artKind == ArtKind::Painting);

    indexed.colourIndices.reserve(pixels.size());
    const SourceColour* sourceColour = nullptr;
    for (std::size_t rowStart = 0; rowStart < pixels.size(); rowStart += width) {
        const auto& ditherRow = DITHER_PATTERN[rowStart / width % 4];
        for (int x = 0; x < width; x++) {
            const std::size_t i = rowStart + x;
            const bool isNewColour = !i || pixels[i] != pixels[i - 1];
            if (isNewColour) sourceColour = &sourceColours.at(pixels[i]);
            const bool usesDitherColour =
                ditherRow[x % 4] < sourceColour->ditherPixelCount && !IsEdgePixel(pixels, width, i);
            indexed.colourIndices.push_back(usesDitherColour ? sourceColour->ditherColourIndex
                                                             : sourceColour->colourIndex);
        }
    }
    return indexed;
}

}  // namespace bake
