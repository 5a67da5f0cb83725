#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "engine/data/Space.h"
#include "engine/draw/Canvas.h"

class UIWidget;
struct View;

/// Where a flat box lies on the screen: its lower left corner and the two edges that begin there.
struct ScreenBox {
    vec2 corner{0}, right{0}, up{0};
    bool IsUpright() const { return right.y == 0 && up.x == 0; }
};

/// Draws a widget's pictures, tinted and cut as its panels want it. They are cut here rather than by the canvas, so
/// that a list in a window is still drawn in one piece.
class Brush {
public:
    Brush(Canvas& canvas, const View& view, const UIWidget& widget);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    /// False if nothing of the widget is to be seen.
    explicit operator bool() const { return alpha_ > 0; }

    void Quad(Texture* texture, const ScreenBox& box, const Rect& area, const Color& color);
    /// Keeps the borders: left, top, right and bottom in pixels of the texture, each `scale` screen pixels wide.
    void NineSlice(Texture* texture, const ScreenBox& box, const Rect& area, const std::array<float, 4>& borders,
                   float scale, const Color& color);

private:
    /// Where along an edge which pixel of the texture lies, and how much of it shows.
    struct Knot {
        float at, pixel, alpha;
    };
    static constexpr std::size_t MOST_KNOTS = 8;  // four of a sliced picture, four where a soft window cuts it
    struct Knots {
        std::array<Knot, MOST_KNOTS> all;
        std::size_t count = 0;
        void Add(Knot knot) { all[count++] = knot; }
    };
    static Knots Cut(std::span<const Knot> knots, float start, float way, float low, float high, float soft);
    void Mesh(Texture* texture, const ScreenBox& box, std::span<const Knot> across, std::span<const Knot> upwards,
              const Color& color);

    Canvas& canvas_;
    float alpha_ = 1;
    std::optional<Rect> window_;
    vec2 soft_{0};
    bool clips_ = false;
};
