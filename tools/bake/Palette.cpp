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

/// The number of colours for each kind of Art. More colours make larger files without a visible difference.
constexpr int COLOURS[] = {144, 256};
constexpr int MOST_COLOURS = 256;
/// The lowest quality, from 0 to 100, that is accepted. Below it the picture gets all 256 colours.
constexpr int GOOD_ENOUGH = 65;
/// The speed of the search, from 1 to 10. Slower searches hardly find better colours.
constexpr int SPEED = 6;
/// The number of colours that are passed to the library at once. Its memory use grows with the square of this number.
constexpr std::size_t TOLD_AT_ONCE = 2048;
/// Alpha values this close to 0 or 255 are rounded to them, because such pixels would shimmer over the ground.
constexpr int NEARLY = 4;
/// The few half-transparent pixels at the edge of a shape decide whether it looks smooth. A pixel counts
/// COUNTS_AT_AN_EDGE times if its alpha differs from a neighbour's by more than STEEP.
constexpr int STEEP = 40, COUNTS_AT_AN_EDGE = 6;
/// The dither pattern: the order in which the pixels of each 4x4 square get the second colour.
constexpr int SPECKS[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

template <class T, void (*END)(T*)>
struct Ends {
    void operator()(T* it) const { END(it); }
};
template <class T, void (*END)(T*)>
using Held = std::unique_ptr<T, Ends<T, END>>;

/// A colour of the original picture: its weight in the search, the palette colour that replaces it, and the second
/// colour for dithering.
struct Shade {
    unsigned weight = 0;
    std::uint8_t colour = 0, speck = 0;
    int specks = 0;  // the number of pixels with the second colour, out of 16
};
using Shades = boost::unordered_flat_map<std::uint32_t, Shade>;

bool IsEdge(const std::vector<std::uint32_t>& pixels, int width, std::size_t i) {
    const int alpha = pixels[i] >> 24;
    if (alpha == 0 || alpha == 255) return false;
    const auto isSteep = [&](std::size_t other) {
        return other < pixels.size() && std::abs(alpha - int(pixels[other] >> 24)) > STEEP;
    };
    return isSteep(i - 1) || isSteep(i + 1) || isSteep(i - width) || isSteep(i + width);
}

Shades ShadesOf(const std::vector<std::uint32_t>& pixels, int width) {
    Shades shades;
    for (std::size_t i = 0; i < pixels.size();) {
        std::size_t end = i + 1;
        while (end < pixels.size() && pixels[end] == pixels[i]) end++;
        shades[pixels[i]].weight += unsigned(end - i) * (IsEdge(pixels, width, i) ? COUNTS_AT_AN_EDGE : 1);
        i = end;
    }
    return shades;
}

std::vector<Colour> Choose(const Shades& shades, int most) {
    omp_set_num_threads(1);  // other threads work on other pictures, and a single thread always finds the same colours
    const Held<liq_attr, liq_attr_destroy> wishes(liq_attr_create());
    liq_set_speed(wishes.get(), SPEED);
    liq_set_max_colors(wishes.get(), most);
    const Held<liq_histogram, liq_histogram_destroy> counts(liq_histogram_create(wishes.get()));
    liq_histogram_add_fixed_color(counts.get(), {0, 0, 0, 0}, 0);
    std::vector<liq_histogram_entry> entries;
    for (auto& [pixel, shade] : shades) {
        const auto [red, green, blue, alpha] = Straight(pixel);
        entries.push_back({{red, green, blue, alpha}, shade.weight});
    }
    for (std::size_t i = 0; i < entries.size(); i += TOLD_AT_ONCE) {
        const int told = int(std::min(TOLD_AT_ONCE, entries.size() - i));
        liq_histogram_add_colors(counts.get(), wishes.get(), &entries[i], told, 0);
    }
    liq_result* found = nullptr;
    if (liq_histogram_quantize(counts.get(), wishes.get(), &found) != LIQ_OK)
        throw std::runtime_error("no colours were found for a picture");
    const Held<liq_result, liq_result_destroy> result(found);
    if (most < MOST_COLOURS && liq_get_quantization_quality(found) < GOOD_ENOUGH) return Choose(shades, MOST_COLOURS);

    std::vector<Colour> colours;
    const liq_palette* palette = liq_get_palette(found);
    for (auto& [red, green, blue, alpha] : std::span(palette->entries, palette->count)) {
        if (alpha < NEARLY)
            colours.push_back({0, 0, 0, 0});
        else
            colours.push_back({red, green, blue, alpha > 255 - NEARLY ? std::uint8_t(255) : alpha});
    }
    return colours;
}

/// Blue, green, red and alpha, premultiplied.
using Parts = glm::ivec4;

int Product(const Parts& one, const Parts& other) {
    const Parts parts = one * other;
    return parts.x + parts.y + parts.z + parts.w;
}

/// The palette, stored so that the search for the nearest colour is fast.
class Paints {
public:
    explicit Paints(const std::vector<Colour>& colours) {
        for (std::size_t i = 0; i < MOST_COLOURS; i++) {
            const auto& [red, green, blue, alpha] = colours[i < colours.size() ? i : 0];
            const Parts colour = (Parts(blue, green, red, 255) * int(alpha) + 127) / 255;
            for (int part = 0; part < 4; part++) parts[part][i] = std::int16_t(colour[part]);
        }
    }
    Parts operator[](int i) const { return {parts[0][i], parts[1][i], parts[2][i], parts[3][i]}; }

    std::uint8_t Nearest(const Parts& colour) const {
        int nearest = std::numeric_limits<int>::max();  // the distance times MOST_COLOURS, plus the index of the colour
        for (int i = 0; i < MOST_COLOURS; i++) {
            int distance = 0;
            for (int part = 0; part < 4; part++) {
                const std::int16_t apart = std::int16_t(parts[part][i] - colour[part]);
                distance += apart * apart;
            }
            nearest = std::min(nearest, distance * MOST_COLOURS + i);
        }
        return std::uint8_t(nearest % MOST_COLOURS);
    }

private:
    /// Stored by channel, so that the compiler can compare eight colours at a time.
    std::array<std::array<std::int16_t, MOST_COLOURS>, 4> parts;
};

/// Finds the nearest palette colour for a shade. If `isMixed`, also finds the second colour, on the other side of the
/// wanted one, and their proportion.
void Match(std::uint32_t pixel, Shade& shade, const Paints& paints, bool isMixed) {
    const Parts wanted(pixel & 255, pixel >> 8 & 255, pixel >> 16 & 255, pixel >> 24);
    shade.colour = paints.Nearest(wanted);
    if (!isMixed) return;
    const Parts missing = wanted - paints[shade.colour];
    shade.speck = paints.Nearest(wanted + missing);
    const Parts way = paints[shade.speck] - paints[shade.colour];
    if (const int length = Product(way, way)) shade.specks = (16 * Product(way, missing) + length / 2) / length;
}

}  // namespace

Colour Straight(std::uint32_t pixel) {
    const std::uint32_t alpha = pixel >> 24;
    if (!alpha) return {};
    const auto part = [&](int shift) { return std::uint8_t(((pixel >> shift & 255) * 255 + alpha / 2) / alpha); };
    return {part(16), part(8), part(0), std::uint8_t(alpha)};
}

Indexed Reduce(const std::vector<std::uint32_t>& pixels, int width, Art art) {
    Shades shades = ShadesOf(pixels, width);
    Indexed indexed{Choose(shades, COLOURS[int(art)]), {}};
    const Paints paints(indexed.colours);
    for (auto& [pixel, shade] : shades) Match(pixel, shade, paints, art == Art::Painting);

    indexed.pixels.reserve(pixels.size());
    const Shade* shade = nullptr;
    for (std::size_t row = 0; row < pixels.size(); row += width) {
        const auto& specks = SPECKS[row / width % 4];
        for (int x = 0; x < width; x++) {
            const std::size_t i = row + x;
            if (!i || pixels[i] != pixels[i - 1]) shade = &shades.at(pixels[i]);
            const bool isSpeck = specks[x % 4] < shade->specks && !IsEdge(pixels, width, i);
            indexed.pixels.push_back(isSpeck ? shade->speck : shade->colour);
        }
    }
    return indexed;
}

}  // namespace bake
