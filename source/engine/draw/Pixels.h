#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <memory>

/// The pixels of a picture that was read from a file: red, green, blue and alpha, row by row from the top. Uses nothing
/// else of the game, so worker threads may call it.
struct Pixels {
    struct Header {
        int width = 0, height = 0;  // 0 if the file is not a picture
        bool hasAlpha = false;
    };

    int width = 0, height = 0;
    std::unique_ptr<std::uint8_t[]> bytes;  // null if the file could not be read

    static Header ReadHeader(const std::filesystem::path& file);
    /// Reads a picture and shrinks it to this size, which may not be larger than its own. `shouldPremultiply`
    /// multiplies the colours by their alpha.
    static Pixels Read(const std::filesystem::path& file, int width, int height, bool shouldPremultiply);
    static void Premultiply(std::uint8_t* pixels, std::size_t count);

    const std::uint8_t* Row(int y) const { return &bytes[static_cast<std::size_t>(y) * width * 4]; }
};
