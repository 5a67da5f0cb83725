#include "Contour.h"

#include <algorithm>
#include <cmath>

namespace bake {
namespace {

/// The alpha value, from 0 to 255, above which a pixel gets a contour. Glows and other transparent effects are below.
constexpr int MIN_CONTOUR_ALPHA = 160;

/// A value from 0 to 255 for each pixel, row by row.
using AlphaMask = std::vector<std::uint8_t>;

/// Returns a mask of the figure's solid pixels, which get a contour. Transparent pixels are 0.
AlphaMask SolidMaskOf(const Picture& figure) {
    AlphaMask mask;
    mask.reserve(std::size_t(figure.Width()) * figure.Height());
    for (int y = 0; y < figure.Height(); y++) {
        for (int x = 0; x < figure.Width(); x++) {
            const int alpha = figure.Row(y)[x] >> 24;
            mask.push_back(std::uint8_t(std::max(0, alpha - MIN_CONTOUR_ALPHA) * 255 / (255 - MIN_CONTOUR_ALPHA)));
        }
    }
    return mask;
}

/// Widens a mask by the radius, in pixels. Each pixel gets the highest value of the pixels within the radius. Those at
/// the end of the radius count less, so that the edge is soft.
AlphaMask WidenMask(const AlphaMask& mask, int width, int height, int radius) {
    AlphaMask widened(mask.size());
    for (int offsetY = -radius; offsetY <= radius; offsetY++) {
        for (int offsetX = -radius; offsetX <= radius; offsetX++) {
            // 256 inside the radius, less at its end, and 0 outside.
            const int weight = int(std::clamp(radius + 0.5 - std::hypot(offsetX, offsetY), 0.0, 1.0) * 256);
            if (!weight) continue;
            const int firstX = std::max(0, -offsetX), endX = std::min(width, width - offsetX);
            for (int y = std::max(0, -offsetY); y < std::min(height, height - offsetY); y++) {
                const std::uint8_t* sourceRow = &mask[std::size_t(y + offsetY) * width] + offsetX;
                std::uint8_t* targetRow = &widened[std::size_t(y) * width];
                for (int x = firstX; x < endX; x++)
                    targetRow[x] = std::max(targetRow[x], std::uint8_t(sourceRow[x] * weight >> 8));
            }
        }
    }
    return widened;
}

}  // namespace

/// Draws the contour as a wider shape behind the figure.
void AddContour(Picture& figure, const std::string& colour, int width) {
    const std::uint32_t rgb = std::uint32_t(std::stoul(colour.substr(1), nullptr, 16));
    const AlphaMask contour = WidenMask(SolidMaskOf(figure), figure.Width(), figure.Height(), width);
    Picture result(figure.Width(), figure.Height());
    for (int y = 0; y < figure.Height(); y++) {
        for (int x = 0; x < figure.Width(); x++) {
            const std::uint32_t alpha = contour[std::size_t(y) * figure.Width() + x];
            std::uint32_t& pixel = result.Row(y)[x] = alpha << 24;
            for (int shift = 0; shift < 24; shift += 8) pixel |= (rgb >> shift & 255) * alpha / 255 << shift;
        }
    }
    result.Paste(figure, 0, 0);
    figure = std::move(result);
}

}  // namespace bake
