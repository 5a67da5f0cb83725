#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <memory>

/// A picture's file, and what is in it: red, green, blue and alpha, row by row from the top. Nothing here touches the
/// game, so workers may use it.
struct Pixels {
    struct Head {
        int width = 0, height = 0;  // 0 if the file is no picture
        bool hasAlpha = false;
    };

    int width = 0, height = 0;
    std::unique_ptr<std::uint8_t[]> bytes;  // none if the file could not be read

    static Head ReadHead(const std::filesystem::path& file);
    /// The picture in that size, at most its own. With colours multiplied by their alpha, if wanted.
    static Pixels Read(const std::filesystem::path& file, int width, int height, bool premultiplied);
    static void Premultiply(std::uint8_t* pixels, std::size_t count);

    const std::uint8_t* Row(int y) const { return &bytes[static_cast<std::size_t>(y) * width * 4]; }
};
