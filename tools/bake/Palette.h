#pragma once
#include <cstdint>
#include <vector>

namespace bake {

/// How a picture's colours are reduced. Figures have lines and a few plain colours. Paintings have many colours and
/// soft transitions, so they are dithered.
enum class ArtKind { Figure, Painting };

/// A colour that is not premultiplied, as in PNG files.
struct Colour {
    std::uint8_t red, green, blue, alpha;
};
/// Converts a premultiplied ARGB pixel to a colour that is not premultiplied.
Colour Unpremultiply(std::uint32_t pixel);

/// A picture with a palette of up to 256 colours. Each pixel is the index of its colour. Such a picture loads faster
/// than one without a palette, and needs only a third of the disk space.
struct IndexedPicture {
    std::vector<Colour> colours;
    std::vector<std::uint8_t> colourIndices;
};

/// Reduces a picture to a palette. `pixels` are premultiplied ARGB.
IndexedPicture ReduceColours(const std::vector<std::uint32_t>& pixels, int width, ArtKind artKind);

}  // namespace bake
