#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "Palette.h"

namespace bake {

/// A rectangle in whole pixels.
struct Box {
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Box&) const = default;
};

/// A picture in memory. Pixels are premultiplied ARGB, as cairo has them.
class Picture {
public:
    Picture() = default;
    Picture(int width, int height);

    int Width() const { return width; }
    int Height() const { return height; }
    std::uint32_t* Row(int y) { return pixels.data() + std::size_t(y) * width; }
    const std::uint32_t* Row(int y) const { return pixels.data() + std::size_t(y) * width; }

    /// Draws plain SVG elements (no <svg> around them) over what is there.
    /// The drawing's point (left, top) comes to lie in the upper left corner.
    void Draw(const std::string& elements, double scale, double left = 0, double top = 0);

    /// Lays another picture over this one.
    void Paste(const Picture& other, int x, int y);

    /// The smallest box that holds every pixel that can be seen; empty when there is none.
    Box Used() const;
    Picture Cut(const Box& box) const;

    /// Half the size; each pixel the mean of four. Both sides must be even.
    Picture Half() const;
    /// Three quarters of the size, as sharp as before. Both sides must be multiples of four.
    Picture ThreeQuarters() const;

    /// Reads a PNG.
    static Picture Load(const std::filesystem::path& file);
    /// Writes a PNG with a palette, which looks the same; the same picture gives the same bytes.
    void Save(const std::filesystem::path& file, Art art = Art::Painting) const;
    /// Writes a PNG as it is, three times as large: for pages with more colours, glows and soft edges than a palette
    /// has room for.
    void SaveAllColours(const std::filesystem::path& file) const;

    bool operator==(const Picture&) const = default;

private:
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

}  // namespace bake
