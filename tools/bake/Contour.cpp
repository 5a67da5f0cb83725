#include "Contour.h"

#include <algorithm>
#include <cmath>

namespace bake {
namespace {

/// The alpha value, from 0 to 255, above which a pixel gets a contour. Attack trails and glows of spells are below it,
/// most of a figure's antialiased edge is above it.
constexpr int SOLID = 160;

using Mask = std::vector<std::uint8_t>;

Mask SolidPartOf(const Picture& figure) {
    Mask solid;
    solid.reserve(std::size_t(figure.Width()) * figure.Height());
    for (int y = 0; y < figure.Height(); y++) {
        for (int x = 0; x < figure.Width(); x++) {
            const int alpha = figure.Row(y)[x] >> 24;
            solid.push_back(std::uint8_t(std::max(0, alpha - SOLID) * 255 / (255 - SOLID)));
        }
    }
    return solid;
}

/// Widens the mask: each point gets the strongest value within `reach`.
Mask Spread(const Mask& solid, int width, int height, int reach) {
    Mask spread(solid.size());
    for (int down = -reach; down <= reach; down++) {
        for (int right = -reach; right <= reach; right++) {
            const int share = int(std::clamp(reach + 0.5 - std::hypot(right, down), 0.0, 1.0) * 256);
            if (!share) continue;
            const int begin = std::max(0, -right), end = std::min(width, width - right);
            for (int y = std::max(0, -down); y < std::min(height, height - down); y++) {
                const std::uint8_t* from = &solid[std::size_t(y + down) * width] + right;
                std::uint8_t* to = &spread[std::size_t(y) * width];
                for (int x = begin; x < end; x++) to[x] = std::max(to[x], std::uint8_t(from[x] * share >> 8));
            }
        }
    }
    return spread;
}

}  // namespace

void Surround(Picture& figure, const std::string& colour, int width) {
    const std::uint32_t rgb = std::uint32_t(std::stoul(colour.substr(1), nullptr, 16));
    const Mask line = Spread(SolidPartOf(figure), figure.Width(), figure.Height(), width);
    Picture surrounded(figure.Width(), figure.Height());
    for (int y = 0; y < figure.Height(); y++) {
        for (int x = 0; x < figure.Width(); x++) {
            const std::uint32_t alpha = line[std::size_t(y) * figure.Width() + x];
            std::uint32_t& pixel = surrounded.Row(y)[x] = alpha << 24;
            for (int shift = 0; shift < 24; shift += 8) pixel |= (rgb >> shift & 255) * alpha / 255 << shift;
        }
    }
    surrounded.Paste(figure, 0, 0);
    figure = std::move(surrounded);
}

}  // namespace bake
