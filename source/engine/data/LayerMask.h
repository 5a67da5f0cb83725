#pragma once

#include <cstdint>

/// A set of layers, which divide the objects of the game into groups: "Player", "Enemy". Files list the names of the
/// layers: "Player, Enemy". "All" stands for every layer.
struct LayerMask {
    std::uint32_t bits = 0;

    LayerMask(std::uint32_t bits = 0) : bits(bits) {}
    operator std::uint32_t() const { return bits; }
    bool Has(std::uint32_t layer) const { return (bits & layer) != 0; }
};
