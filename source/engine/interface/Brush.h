#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "engine/data/Space.h"
#include "engine/draw/Canvas.h"

class UIWidget;
struct View;

/// A flat box on the screen. `corner` is its lower left corner, `right` and `up` are the two edges that begin there.
struct ScreenBox {
    vec2 corner{0}, right{0}, up{0};
    bool IsUpright() const { return right.y == 0 && up.x == 0; }
};

/// Draws the textures of one widget. Applies the alpha of the panels that contain the widget, and leaves out what lies
/// outside of their visible areas (`UIPanel::clipRange`). Uses `Canvas::Clip` only for rotated widgets, because each
/// change of that limit costs a draw call.
class Brush {
public:
    Brush(Canvas& canvas, const View& view, const UIWidget& widget);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    /// Converts to false if the panels hide the widget: one of them is disabled or transparent, or their visible areas
    /// do not overlap. Stays true if the widget only lies outside of these areas.
    explicit operator bool() const { return panelAlpha_ > 0; }

    /// Draws a part of a texture into a box. `textureArea` is that part, in pixels of the texture.
    void Quad(Texture* texture, const ScreenBox& box, const Rect& textureArea, const Color& color);
    /// Draws a part of a texture into a box without stretching its borders. `borders` are the widths of the left, top,
    /// right and bottom border, in pixels of the texture. `pixelScale` is the size of such a pixel on the screen.
    void NineSlice(Texture* texture, const ScreenBox& box, const Rect& textureArea, const std::array<float, 4>& borders,
                   float pixelScale, const Color& color);

private:
    /// A box is drawn as a grid of columns and rows. This is one of the lines that separate them. `fraction` is the
    /// position of the line in the box, from 0 at the left or lower edge to 1. `pixel` is the column or row of the
    /// texture that is drawn there, and `alpha` its opacity.
    struct GridLine {
        float fraction, pixel, alpha;
    };
    /// The highest number of lines in one direction: four that `NineSlice` needs, and four where the panel's visible
    /// area and its soft edges begin and end.
    static constexpr std::size_t MAX_GRID_LINES = 8;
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
