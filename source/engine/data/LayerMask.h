#pragma once

#include <cstdint>

/// Any number of layers. Files name them: "Player, Enemy"; "All" stands for every layer there is.
struct LayerMask {
    std::uint32_t bits = 0;

    LayerMask(std::uint32_t bits = 0) : bits(bits) {}
    operator std::uint32_t() const { return bits; }
    bool Has(std::uint32_t layer) const { return (bits & layer) != 0; }
};
