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

/// Draws the textures of a widget, with the alpha and the clip ranges of its panels. The brush cuts the boxes itself
/// where a panel clips them. `Canvas::Clip` would cost an additional draw call for each panel.
class Brush {
public:
    Brush(Canvas& canvas, const View& view, const UIWidget& widget);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    /// False if no part of the widget is visible.
    explicit operator bool() const { return panelAlpha_ > 0; }

    /// Draws a part of a texture into a box. `textureArea` is that part, in pixels of the texture.
    void Quad(Texture* texture, const ScreenBox& box, const Rect& textureArea, const Color& color);
    /// Draws a part of a texture into a box without stretching its borders. These are the left, top, right and bottom
    /// one, in pixels of the texture. A pixel of the borders is drawn with the size `pixelScale`.
    void NineSlice(Texture* texture, const ScreenBox& box, const Rect& textureArea, const std::array<float, 4>& borders,
                   float pixelScale, const Color& color);

private:
    /// A column or row line of the mesh that covers a box: its position, as a fraction of the box's width or height,
    /// the pixel of the texture that lies there, and its alpha.
    struct GridLine {
        float fraction, pixel, alpha;
    };
    static constexpr std::size_t MAX_GRID_LINES = 8;  // four of a sliced texture, four where soft edges clip it
    struct GridLines {
        std::array<GridLine, MAX_GRID_LINES> lines;
        std::size_t count = 0;
        void Add(GridLine line) { lines[count++] = line; }
    };
    static GridLines ClipGridLines(std::span<const GridLine> lines, float boxStart, float boxLength, float clipStart,
                                   float clipEnd, float softEdgeWidth);
    void DrawMesh(Texture* texture, const ScreenBox& box, std::span<const GridLine> columnLines,
                  std::span<const GridLine> rowLines, const Color& color);

    Canvas& canvas_;
    float panelAlpha_ = 1;
    std::optional<Rect> clipRect_;
    vec2 softEdgeWidths_{0};
    bool isCanvasClipped_ = false;
};
