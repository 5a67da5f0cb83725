#pragma once
#include <cstdint>
#include <optional>
#include <vector>

namespace bake {

/// A picture of 256 colours: a third of the size on disk, and faster to read.
struct Indexed {
    struct Colour {
        std::uint8_t red, green, blue, alpha;
    };
    std::vector<Colour> colours;
    std::vector<std::uint8_t> pixels;
};

/// Chooses the colours for a picture in straight RGBA; nothing if somebody could see the difference.
std::optional<Indexed> Reduce(const std::vector<std::uint8_t>& rgba, int width, int height);

}  // namespace bake
