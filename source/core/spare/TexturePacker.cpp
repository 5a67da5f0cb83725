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
struct PackedPicture {
    UITexture* widget;
    std::filesystem::path file;
    int width, height;  // of the picture's file
    Rect place;         // in the packed texture
};

/// Returns the file of the fine picture if the screen shows fine art, else that of the plain one.
std::filesystem::path FileOf(const std::string& picture) {
    const std::string fine = picture + "_HD";
    const std::string& wanted = Instant::IsHD() && Resources::Has(fine) ? fine : picture;
    const std::filesystem::path png = Resources::PathOf(wanted + ".png");
    return png.empty() ? Resources::PathOf(wanted + ".jpg") : png;
}

std::vector<PackedPicture> PicturesBelow(const Object* object) {
    std::vector<PackedPicture> pictures;
    for (UITexture* widget : object->AllBelow<UITexture>()) {
        const std::filesystem::path file = FileOf(widget->picture);
        const Pixels::Header head = Pixels::ReadHeader(file);
        if (head.width > 0) pictures.push_back({widget, file, head.width, head.height, {}});
    }
    std::ranges::stable_sort(pictures, std::ranges::greater(), &PackedPicture::height);
    return pictures;
}

/// Places the pictures in rows, the highest first. Returns false if they do not fit into a square with this side.
bool PlaceInRows(std::vector<PackedPicture>& pictures, int side, int shrink) {
    float x = 0, y = 0, row = 0;
    for (auto& [widget, file, width, height, place] : pictures) {
        const auto across = static_cast<float>(std::max(width / shrink, 1)),
                   down = static_cast<float>(std::max(height / shrink, 1));
        if (x + across > static_cast<float>(side)) {
            x = 0;
            y += std::exchange(row, 0);
        }
        place = {x, y, across, down};
        x += across;
        row = std::max(row, down);
        if (x > static_cast<float>(side) || y + down > static_cast<float>(side)) return false;
    }
    return true;
}
}  // namespace

void TexturePacker::PackTheTexture() {
    std::vector<PackedPicture> pictures = PicturesBelow(object);
    int shrink = 1;
    while (!PlaceInRows(pictures, textureSize, shrink))
        if (++shrink > textureSize) return Log::Error("{} pictures are too many for one", pictures.size());

    packedTexture = Texture::Blank(textureSize, textureSize, object->name);
    for (const auto& [widget, file, width, height, place] : pictures) {
        const int across = static_cast<int>(place.width), down = static_cast<int>(place.height);
        const Pixels pixels = Pixels::Read(file, across, down, false);
        if (!pixels.bytes) continue;
        packedTexture->Write(static_cast<int>(place.x), static_cast<int>(place.y), across, down, pixels.bytes.get());
        const auto side = static_cast<float>(textureSize);
        widget->texture = packedTexture;
        widget->visiblePart = {place.x / side, place.y / side, place.width / side, place.height / side};
    }
}
