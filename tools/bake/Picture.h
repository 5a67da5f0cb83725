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

/// A picture in memory. Its pixels are premultiplied ARGB, as in cairo.
class Picture {
public:
    Picture() = default;
    Picture(int width, int height);

    int Width() const { return width; }
    int Height() const { return height; }
    std::uint32_t* Row(int y) { return pixels.data() + std::size_t(y) * width; }
    const std::uint32_t* Row(int y) const { return pixels.data() + std::size_t(y) * width; }

    /// Draws plain SVG elements over the picture, given without an <svg> around them. `scale` is the number of pixels
    /// per unit of the drawing. The point (left, top) of the drawing is at the upper left corner of the picture.
    void Draw(const std::string& elements, double scale, double left = 0, double top = 0);

    /// Draws `source` over this picture, with the upper left corner of `source` at x, y. Parts outside this picture are
    /// ignored.
    void Paste(const Picture& source, int x, int y);

    /// Returns the smallest box that contains all visible pixels, or an empty box.
    Box VisibleBox() const;
    Picture Crop(const Box& box) const;

    /// Returns the picture at half its size. Each pixel is the mean of four. Both sides must be even.
    Picture HalfSize() const;
    /// Returns the picture at three quarters of its size, without blurring it. Both sides must be multiples of four.
    Picture ThreeQuarterSize() const;

    /// Reads a PNG.
    static Picture Load(const std::filesystem::path& file);
    /// Writes a PNG with a palette, which looks like the picture. The same picture always gives the same bytes.
    void Save(const std::filesystem::path& file, ArtKind art = ArtKind::Painting) const;
    /// Writes a PNG without a palette, which is three times as large. For pages with so many colours, glows and soft
    /// edges that the limits of a palette would be visible.
    void SaveWithoutPalette(const std::filesystem::path& file) const;

    bool operator==(const Picture&) const = default;

private:
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

}  // namespace bake
