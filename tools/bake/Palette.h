#pragma once
#include <cstdint>
#include <vector>

namespace bake {

/// What a picture is made of: the lines and few plain colours of one figure, or many colours and soft passages, in
/// which specks of neighbouring ones mix for the eye.
enum class Art { Figure, Painting };

/// As files have it.
struct Colour {
    std::uint8_t red, green, blue, alpha;
};
/// Of a pixel that is premultiplied ARGB.
Colour Straight(std::uint32_t pixel);

/// A picture of 256 colours: a third of the size on disk, and faster to read.
struct Indexed {
    std::vector<Colour> colours;
    std::vector<std::uint8_t> pixels;
};

/// Chooses the colours for a picture and lays them down. Its pixels are premultiplied ARGB.
Indexed Reduce(const std::vector<std::uint32_t>& pixels, int width, Art art);

}  // namespace bake
