#include "core/spare/TexturePacker.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/Instant.h"
#include "engine/data/Resources.h"
#include "engine/draw/Pixels.h"
#include "engine/draw/Texture.h"
#include "engine/interface/UITexture.h"

DESCRIBED_BEHAVIOUR(TexturePacker);

namespace {
struct PackedImage {
    UITexture* widget;
    std::filesystem::path file;
    int width, height;  // of the image in the file
    Rect textureArea;   // in the packed texture
};

/// Returns the image's file. If the screen shows high-resolution art and the image has such a version, returns that
/// file.
std::filesystem::path ImageFile(const std::string& imagePath) {
    const std::string highResolutionPath = imagePath + "_HD";
    const std::string& chosenPath =
        Instant::IsHD() && Resources::Has(highResolutionPath) ? highResolutionPath : imagePath;
    const std::filesystem::path png = Resources::PathOf(chosenPath + ".png");
    return png.empty() ? Resources::PathOf(chosenPath + ".jpg") : png;
}

/// Returns the images of all widgets on the object and below it. Sorts them by their height, the highest first, so that
/// they fit into rows.
std::vector<PackedImage> FindImages(const Object* object) {
    std::vector<PackedImage> images;
    for (UITexture* widget : object->AllBelow<UITexture>()) {
        const std::filesystem::path file = ImageFile(widget->picture);
        const Pixels::Header header = Pixels::ReadHeader(file);
        const bool isReadable = header.width > 0;
        if (isReadable) images.push_back({widget, file, header.width, header.height, /*textureArea=*/{}});
    }
    std::ranges::stable_sort(images, std::ranges::greater(), &PackedImage::height);
    return images;
}

/// Arranges the images in rows, from top to bottom, in a square texture with the side `textureSize`. Divides the size
/// of each image by `divisor`. Returns false if the images do not fit.
bool ArrangeInRows(std::vector<PackedImage>& images, int textureSize, int divisor) {
    float x = 0, y = 0, rowHeight = 0;
    for (auto& [widget, file, width, height, textureArea] : images) {
        const auto scaledWidth = static_cast<float>(std::max(width / divisor, 1)),
                   scaledHeight = static_cast<float>(std::max(height / divisor, 1));
        if (x + scaledWidth > static_cast<float>(textureSize)) {  // begin a new row
            x = 0;
            y += std::exchange(rowHeight, 0);
        }
        textureArea = {x, y, scaledWidth, scaledHeight};
        x += scaledWidth;
        rowHeight = std::max(rowHeight, scaledHeight);
        if (x > static_cast<float>(textureSize) || y + scaledHeight > static_cast<float>(textureSize)) return false;
    }
    return true;
}
}  // namespace

/// Packs the images of all widgets into one texture, so that the widgets are drawn together. Makes the images smaller
/// until they fit.
void TexturePacker::PackTheTexture() {
    std::vector<PackedImage> images = FindImages(object);
    int divisor = 1;
    while (!ArrangeInRows(images, textureSize, divisor))
        if (++divisor > textureSize) return Log::Error("{} images are too many for one texture", images.size());

    packedTexture = Texture::Blank(textureSize, textureSize, object->name);
    for (const auto& [widget, file, width, height, textureArea] : images) {
        const int scaledWidth = static_cast<int>(textureArea.width),
                  scaledHeight = static_cast<int>(textureArea.height);
        // `Write` expects the colours as they are in the file, not multiplied by their alpha.
        const Pixels pixels = Pixels::Read(file, scaledWidth, scaledHeight, /*shouldPremultiply=*/false);
        if (!pixels.bytes) continue;
        packedTexture->Write(static_cast<int>(textureArea.x), static_cast<int>(textureArea.y), scaledWidth,
                             scaledHeight, pixels.bytes.get());
        const auto textureSide = static_cast<float>(textureSize);
        widget->texture = packedTexture;
        widget->visiblePart = {textureArea.x / textureSide, textureArea.y / textureSide,
                               textureArea.width / textureSide, textureArea.height / textureSide};
    }
}
