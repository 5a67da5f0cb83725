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

/// Draws the textures of one widget. Takes the transparency of the panels that contain the widget into account, and
/// draws only inside of their visible areas (`UIPanel::clipRange`). `Canvas::Clip` costs an additional draw call, so it
/// is used only for rotated widgets.
class Brush {
public:
    Brush(Canvas& canvas, const View& view, const UIWidget& widget);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    /// Whether the panels that contain the widget let anything be seen. False if one of them is disabled or completely
    /// transparent, or if their visible areas do not overlap. Does not check whether the widget lies in these areas.
    explicit operator bool() const { return panelAlpha_ > 0; }

    /// Draws a part of a texture into a box. `textureArea` is that part, in pixels of the texture.
    void Quad(Texture* texture, const ScreenBox& box, const Rect& textureArea, const Color& color);
    /// Draws a part of a texture into a box. Only the middle of that part is stretched, its borders are not. `borders`
    /// are the widths of the left, top, right and bottom border, in pixels of the texture. `pixelScale` is the size of
    /// such a pixel on the screen, in screen pixels.
    void NineSlice(Texture* texture, const ScreenBox& box, const Rect& textureArea, const std::array<float, 4>& borders,
                   float pixelScale, const Color& color);

private:
    /// A vertical or horizontal line of the grid in which a box is drawn. `fraction` is the position of the line in the
    /// box, from 0 at the left or lower edge to 1 at the opposite edge. `pixel` is the column or row of the texture
    /// that is drawn there. `alpha` is the opacity there, from 0 to 1.
    struct GridLine {
        float fraction, pixel, alpha;
    };
    /// The highest number of grid lines in one direction: `NineSlice` needs four, and `ClipGridLines` adds up to four.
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
