#include "engine/interface/Brush.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Object.h"

/// Combines the alpha and the clip ranges of all panels that the widget belongs to.
Brush::Brush(Canvas& canvas, const View& view, const UIWidget& widget) : canvas_(canvas) {
    for (const UIPanel* panel = widget.Panel(); panel && panelAlpha_ > 0; panel = panel->OuterPanel()) {
        panelAlpha_ *= panel->Enabled() ? panel->alpha : 0;
        if (!panel->HasClipRange()) continue;
        const mat4& toWorld = panel->object->ToWorld();
        const Rect& range = panel->clipRange;
        const vec2 firstCorner = view.ProjectPoint(vec3(toWorld * glm::vec4(range.x, range.y, 0, 1)));
        const vec2 oppositeCorner =
            view.ProjectPoint(vec3(toWorld * glm::vec4(range.x + range.width, range.y + range.height, 0, 1)));
        vec2 lowerLeft = glm::min(firstCorner, oppositeCorner), upperRight = glm::max(firstCorner, oppositeCorner);
        if (clipRect_) {
            lowerLeft = glm::max(lowerLeft, vec2(clipRect_->x, clipRect_->y));
            upperRight = glm::min(upperRight, vec2(clipRect_->x + clipRect_->width, clipRect_->y + clipRect_->height));
        } else {
            // Only the innermost panel that clips the widget has soft edges.
            softEdgeWidths_ =
                panel->softness * glm::abs(oppositeCorner - firstCorner) / vec2(range.width, range.height);
        }
        clipRect_ = Rect{lowerLeft.x, lowerLeft.y, upperRight.x - lowerLeft.x, upperRight.y - lowerLeft.y};
        if (upperRight.x <= lowerLeft.x || upperRight.y <= lowerLeft.y) panelAlpha_ = 0;
    }
}

Brush::~Brush() {
    if (isCanvasClipped_) canvas_.Clip(std::nullopt);
}

void Brush::Quad(Texture* texture, const ScreenBox& box, const Rect& textureArea, const Color& color) {
    const std::array<GridLine, 2> columnLines{{{0, textureArea.x, 1}, {1, textureArea.x + textureArea.width, 1}}};
    const std::array<GridLine, 2> rowLines{{{0, textureArea.y + textureArea.height, 1}, {1, textureArea.y, 1}}};
    DrawMesh(texture, box, columnLines, rowLines, color);
}

void Brush::NineSlice(Texture* texture, const ScreenBox& box, const Rect& textureArea,
                      const std::array<float, 4>& borders, float pixelScale, const Color& color) {
    // Borders that are too large for the box are squeezed. The middle begins half a pixel late, in the centre of its
    // first pixel. Otherwise the last pixel of the border would blur into the middle.
    const auto sliceLines = [pixelScale](float boxLength, float firstPixel, float firstBorder, float lastBorder,
                                         float lastPixel, float direction) {
        const float halfPixelInset =
            std::clamp((std::abs(lastPixel - firstPixel) - firstBorder - lastBorder) / 2, 0.0f, 0.5f);
        firstBorder += halfPixelInset, lastBorder += halfPixelInset;
        const float fractionPerPixel = boxLength > (firstBorder + lastBorder) * pixelScale
                                           ? pixelScale / boxLength
                                           : 1 / std::max(firstBorder + lastBorder, 1.0f);
        return std::array<GridLine, 4>{{{0, firstPixel, 1},
                                        {firstBorder * fractionPerPixel, firstPixel + direction * firstBorder, 1},
                                        {1 - lastBorder * fractionPerPixel, lastPixel - direction * lastBorder, 1},
                                        {1, lastPixel, 1}}};
    };
    const auto columnLines =
        sliceLines(glm::length(box.right), textureArea.x, borders[0], borders[2], textureArea.x + textureArea.width, 1);
    const auto rowLines =
        sliceLines(glm::length(box.up), textureArea.y + textureArea.height, borders[3], borders[1], textureArea.y, -1);
    DrawMesh(texture, box, columnLines, rowLines, color);
}

/// Removes the lines outside of the clip range, and adds lines where the range and its soft edges begin and end. All
/// positions are on the screen. `boxLength` is negative if the box is mirrored.
Brush::GridLines Brush::ClipGridLines(std::span<const GridLine> lines, float boxStart, float boxLength, float clipStart,
                                      float clipEnd, float softEdgeWidth) {
    GridLines clipped;
    const auto alphaAt = [&](float position) {
        return softEdgeWidth > 0
                   ? std::clamp(std::min(position - clipStart, clipEnd - position) / softEdgeWidth, 0.0f, 1.0f)
                   : 1.0f;
    };
    for (const GridLine& line : lines) {
        const float position = boxStart + boxLength * line.fraction;
        if (position >= clipStart && position <= clipEnd) clipped.Add({line.fraction, line.pixel, alphaAt(position)});
    }
    if (boxLength == 0) return clipped;
    const std::array<float, 4> newPositions{clipStart, clipEnd, clipStart + softEdgeWidth, clipEnd - softEdgeWidth};
    for (std::size_t i = 0; i < (softEdgeWidth > 0 ? 4u : 2u); ++i) {
        const float fraction = (newPositions[i] - boxStart) / boxLength;
        if (fraction <= 0 || fraction >= 1) continue;
        std::size_t nextIndex = 1;
        while (lines[nextIndex].fraction < fraction) ++nextIndex;
        const GridLine &before = lines[nextIndex - 1], &after = lines[nextIndex];
        const float share =
            after.fraction > before.fraction ? (fraction - before.fraction) / (after.fraction - before.fraction) : 0;
        clipped.Add({fraction, before.pixel + (after.pixel - before.pixel) * share, alphaAt(newPositions[i])});
    }
    std::sort(clipped.lines.begin(), clipped.lines.begin() + clipped.count,
              [](const GridLine& a, const GridLine& b) { return a.fraction < b.fraction; });
    return clipped;
}

void Brush::DrawMesh(Texture* texture, const ScreenBox& box, std::span<const GridLine> columnLines,
                     std::span<const GridLine> rowLines, const Color& color) {
    GridLines clippedColumns, clippedRows;
    if (clipRect_ && box.IsUpright()) {
        clippedColumns = ClipGridLines(columnLines, box.corner.x, box.right.x, clipRect_->x,
                                       clipRect_->x + clipRect_->width, softEdgeWidths_.x);
        clippedRows = ClipGridLines(rowLines, box.corner.y, box.up.y, clipRect_->y, clipRect_->y + clipRect_->height,
                                    softEdgeWidths_.y);
        columnLines = {clippedColumns.lines.data(), clippedColumns.count};
        rowLines = {clippedRows.lines.data(), clippedRows.count};
        if (columnLines.size() < 2 || rowLines.size() < 2) return;
    } else if (clipRect_ && !isCanvasClipped_) {
        canvas_.Clip(clipRect_);
        isCanvasClipped_ = true;
    }

    std::array<Vertex, MAX_GRID_LINES * MAX_GRID_LINES> vertices;
    std::array<int, (MAX_GRID_LINES - 1) * (MAX_GRID_LINES - 1) * 6> indices;
    std::size_t vertexCount = 0, indexCount = 0;
    const vec2 textureSize = texture ? vec2(texture->Width(), texture->Height()) : vec2(1);
    const int columnCount = static_cast<int>(columnLines.size());
    for (const GridLine& row : rowLines)
        for (const GridLine& column : columnLines) {
            const float alpha = color.a * panelAlpha_ * row.alpha * column.alpha;
            vertices[vertexCount++] = {box.corner + box.right * column.fraction + box.up * row.fraction,
                                       Canvas::Pack({color.r, color.g, color.b, alpha}),
                                       vec2(column.pixel, row.pixel) / textureSize};
        }
    // Boxes begin at their upper left corner, because SDL's software renderer draws such boxes much faster.
    for (int row = 0; row + 1 < static_cast<int>(rowLines.size()); ++row)
        for (int column = 0; column + 1 < columnCount; ++column)
            for (const int offset : {columnCount, columnCount + 1, 1, columnCount, 1, 0})
                indices[indexCount++] = row * columnCount + column + offset;
    canvas_.DrawTriangles(texture, {vertices.data(), vertexCount}, {indices.data(), indexCount});
}
