#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <memory>

/// The pixels of a picture that was read from a file: red, green, blue and alpha, row by row from the top. Worker
/// threads may use this class, because it needs nothing else of the game.
struct Pixels {
    /// The properties of a picture that `ReadHeader` finds at the beginning of its file.
    struct Header {
        int width = 0, height = 0;  // 0 if the file is not a picture
        bool hasAlpha = false;
    };

    int width = 0, height = 0;
    std::unique_ptr<std::uint8_t[]> bytes;  // null if the file could not be read

    static Header ReadHeader(const std::filesystem::path& file);
    /// Reads a picture and shrinks it to `width` and `height`. These may not be larger than the picture in the file. If
    /// `shouldPremultiply` is true, the colours are multiplied by their alpha.
    static Pixels Read(const std::filesystem::path& file, int width, int height, bool shouldPremultiply);
    /// Multiplies red, green and blue of `count` pixels by their alpha.
    static void Premultiply(std::uint8_t* pixels, std::size_t count);

    /// Returns the first byte of a row of the picture. Row 0 is at the top.
    const std::uint8_t* Row(int y) const { return &bytes[static_cast<std::size_t>(y) * width * 4]; }
};
