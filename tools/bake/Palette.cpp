#include "Palette.h"

#include <libimagequant.h>
#include <omp.h>

#include <memory>

namespace bake {
namespace {

/// Of 100. Flat art is far above it, painted skies and large glows are below.
constexpr int GOOD_ENOUGH = 74;
/// What the eye needs, kind by kind; more makes larger files. Speeds go to 10. Without specks the fastest is the best:
/// it chooses its colours anew while it lays them down.
struct Needs {
    int colours, speed;
    float specks;
};
constexpr int MOST_COLOURS = 256;
constexpr Needs NEEDS[] = {{144, 10, 0}, {MOST_COLOURS, 5, 0.6f}};
/// What is nearly clear or nearly solid becomes so: it would shimmer over the ground.
constexpr int NEARLY = 4;

template <class T, void (*END)(T*)>
struct Ends {
    void operator()(T* it) const { END(it); }
};
template <class T, void (*END)(T*)>
using Held = std::unique_ptr<T, Ends<T, END>>;

std::optional<Indexed> Reduce(const std::vector<std::uint8_t>& rgba, int width, int height, Needs needs) {
    omp_set_num_threads(1);  // the cores have pictures of their own, and one thread always finds the same colours
    const Held<liq_attr, liq_attr_destroy> wishes(liq_attr_create());
    liq_set_speed(wishes.get(), needs.speed);
    liq_set_max_colors(wishes.get(), needs.colours);
    const Held<liq_image, liq_image_destroy> image(liq_image_create_rgba(wishes.get(), rgba.data(), width, height, 0));
    if (!image) return std::nullopt;
    liq_image_add_fixed_color(image.get(), {0, 0, 0, 0});
    liq_result* found = nullptr;
    if (liq_image_quantize(image.get(), wishes.get(), &found) != LIQ_OK) return std::nullopt;
    const Held<liq_result, liq_result_destroy> result(found);
    // Often known before any colour is laid down.
    if (const int quality = liq_get_quantization_quality(found); quality >= 0 && quality < GOOD_ENOUGH)
        return std::nullopt;
    liq_set_dithering_level(found, needs.specks);

    Indexed indexed;
    indexed.pixels.resize(std::size_t(width) * height);
    if (liq_write_remapped_image(found, image.get(), indexed.pixels.data(), indexed.pixels.size()) != LIQ_OK)
        return std::nullopt;
    if (liq_get_remapping_quality(found) < GOOD_ENOUGH) return std::nullopt;
    const liq_palette* palette = liq_get_palette(found);
    for (unsigned i = 0; i < palette->count; i++) {
        const liq_color& colour = palette->entries[i];
        if (colour.a < NEARLY)
            indexed.colours.push_back({0, 0, 0, 0});
        else
            indexed.colours.push_back(
                {colour.r, colour.g, colour.b, colour.a > 255 - NEARLY ? std::uint8_t(255) : colour.a});
    }
    return indexed;
}

}  // namespace

std::optional<Indexed> Reduce(const std::vector<std::uint8_t>& rgba, int width, int height, Art art) {
    const Needs& needs = NEEDS[int(art)];
    auto indexed = Reduce(rgba, width, height, needs);
    if (indexed || needs.colours == MOST_COLOURS) return indexed;
    return Reduce(rgba, width, height, {MOST_COLOURS, needs.speed, needs.specks});  // somebody very colourful
}

}  // namespace bake
