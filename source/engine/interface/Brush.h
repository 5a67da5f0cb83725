#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "engine/data/Space.h"
#include "engine/draw/Canvas.h"

class UIWidget;
struct View;

/// A flat box on the screen: its lower left corner and the two edges that begin there.
struct ScreenBox {
    vec2 corner{0}, right{0}, up{0};
    bool IsUpright() const { return right.y == 0 && up.x == 0; }
};

/// Draws the pictures of a widget, with the alpha and the clip ranges of its panels. The brush cuts the pictures itself
/// where a panel clips them. `Canvas::Clip` would cost an additional draw call for each panel.
class Brush {
public:
    Brush(Canvas& canvas, const View& view, const UIWidget& widget);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    /// False if no part of the widget is visible.
    explicit operator bool() const { return alpha_ > 0; }

    /// Draws a part of a texture into a box. `area` is that part, in pixels of the texture.
    void Quad(Texture* texture, const ScreenBox& box, const Rect& area, const Color& color);
    /// Draws a picture without stretching its borders: left, top, right and bottom, in pixels of the texture. Each of
    /// these pixels takes `scale` screen pixels.
    void NineSlice(Texture* texture, const ScreenBox& box, const Rect& area, const std::array<float, 4>& borders,
                   float scale, const Color& color);

private:
    /// A position along an edge, from 0 to 1, the pixel of the texture that lies there, and its alpha.
    struct Knot {
        float at, pixel, alpha;
    };
    static constexpr std::size_t MOST_KNOTS = 8;  // four of a sliced picture, four where soft edges clip it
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
