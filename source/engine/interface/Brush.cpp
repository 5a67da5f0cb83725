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

        // Convert the clip range to screen pixels.
        const mat4& toWorld = panel->object->ToWorld();
        const Rect& range = panel->clipRange;
        const vec2 firstCorner = view.ProjectPoint(vec3(toWorld * glm::vec4(range.x, range.y, 0, 1)));
        const vec2 oppositeCorner =
            view.ProjectPoint(vec3(toWorld * glm::vec4(range.x + range.width, range.y + range.height, 0, 1)));
        vec2 lowerLeft = glm::min(firstCorner, oppositeCorner), upperRight = glm::max(firstCorner, oppositeCorner);

        if (clipRect_) {  // an inner panel has a clip range, too: use the area that both ranges share
            lowerLeft = glm::max(lowerLeft, vec2(clipRect_->x, clipRect_->y));
            upperRight = glm::min(upperRight, vec2(clipRect_->x + clipRect_->width, clipRect_->y + clipRect_->height));
        } else {  // only the innermost range has soft edges
            softEdgeWidths_ =
                panel->softness * glm::abs(oppositeCorner - firstCorner) / vec2(range.width, range.height);
        }
        clipRect_ = Rect{lowerLeft.x, lowerLeft.y, upperRight.x - lowerLeft.x, upperRight.y - lowerLeft.y};
        const bool isNothingVisible = upperRight.x <= lowerLeft.x || upperRight.y <= lowerLeft.y;
        if (isNothingVisible) panelAlpha_ = 0;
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

/// Draws a part of a texture into a box, for example the frame of a dialog. The borders keep their width, and only the
/// middle is stretched. For this, the texture is divided into three columns and three rows.
///
/// `borders` are in pixels of the texture. `pixelScale` is the size of such a pixel on the screen.
void Brush::NineSlice(Texture* texture, const ScreenBox& box, const Rect& textureArea,
                      const std::array<float, 4>& borders, float pixelScale, const Color& color) {
    auto [leftBorder, topBorder, rightBorder, bottomBorder] = borders;
    const float textureLeft = textureArea.x, textureRight = textureArea.x + textureArea.width;
    const float textureTop = textureArea.y, textureBottom = textureArea.y + textureArea.height;

    // The renderer mixes the colours of neighbouring pixels. So half a pixel at each end of the middle also shows the
    // colour of the border, and must not be stretched. Add this half pixel to the border.
    const auto widenBorders = [](float middleLength, float& firstBorder, float& secondBorder) {
        const float addedWidth = std::clamp(middleLength / 2, 0.0f, 0.5f);
        firstBorder += addedWidth;
        secondBorder += addedWidth;
    };
    widenBorders(std::abs(textureRight - textureLeft) - leftBorder - rightBorder, leftBorder, rightBorder);
    widenBorders(std::abs(textureTop - textureBottom) - bottomBorder - topBorder, bottomBorder, topBorder);

    // Returns which fraction of the box one pixel of a border fills. If both borders together are longer than the box,
    // they are squeezed, and fill the whole box.
    const auto boxFractionPerPixel = [pixelScale](float boxLength, float borderPixels) {
        const bool doBordersFit = borderPixels * pixelScale < boxLength;
        return doBordersFit ? pixelScale / boxLength : 1 / std::max(borderPixels, 1.0f);
    };
    const float widthPerPixel = boxFractionPerPixel(glm::length(box.right), leftBorder + rightBorder);
    const float heightPerPixel = boxFractionPerPixel(glm::length(box.up), bottomBorder + topBorder);

    // The lines between the columns, from left to right, and between the rows, from bottom to top. Each line has a
    // position in the box, from 0 to 1, a position in the texture, in pixels, and an opacity.
    const std::array<GridLine, 4> columnLines{{{0, textureLeft, 1},
                                               {leftBorder * widthPerPixel, textureLeft + leftBorder, 1},
                                               {1 - rightBorder * widthPerPixel, textureRight - rightBorder, 1},
                                               {1, textureRight, 1}}};
    const std::array<GridLine, 4> rowLines{{{0, textureBottom, 1},
                                            {bottomBorder * heightPerPixel, textureBottom - bottomBorder, 1},
                                            {1 - topBorder * heightPerPixel, textureTop + topBorder, 1},
                                            {1, textureTop, 1}}};
    DrawMesh(texture, box, columnLines, rowLines, color);
}

/// Removes the lines of a mesh that lie outside of the clip range, and adds lines where the range and its soft edges
/// begin and end. Positions and lengths are in screen pixels. `boxLength` is negative if the box is mirrored.
Brush::GridLines Brush::ClipGridLines(std::span<const GridLine> lines, float boxStart, float boxLength, float clipStart,
                                      float clipEnd, float softEdgeWidth) {
    GridLines clipped;
    const bool hasSoftEdges = softEdgeWidth > 0;
    // The opacity rises from 0 at both ends of the clip range to 1 where the soft edges end.
    const auto alphaAt = [&](float position) {
        if (!hasSoftEdges) return 1.0f;
        const float distanceFromEnd = std::min(position - clipStart, clipEnd - position);
        return std::clamp(distanceFromEnd / softEdgeWidth, 0.0f, 1.0f);
    };
    // Keep the lines within the range.
    for (const GridLine& line : lines) {
        const float position = boxStart + boxLength * line.fraction;
        if (position >= clipStart && position <= clipEnd) clipped.Add({line.fraction, line.pixel, alphaAt(position)});
    }
    if (boxLength == 0) return clipped;
    // Add lines at both ends of the range, where the box is cut, and where the soft edges end. Between two lines, the
    // renderer changes the opacity evenly.
    const std::array<float, 4> newPositions{clipStart, clipEnd, clipStart + softEdgeWidth, clipEnd - softEdgeWidth};
    const std::size_t newCount = hasSoftEdges ? 4 : 2;
    for (std::size_t i = 0; i < newCount; ++i) {
        const float fraction = (newPositions[i] - boxStart) / boxLength;
        if (fraction <= 0 || fraction >= 1) continue;  // outside of the box
        // Interpolate the texture's pixel between the old lines before and after the new one.
        std::size_t nextIndex = 1;
        while (lines[nextIndex].fraction < fraction) ++nextIndex;
        const GridLine &before = lines[nextIndex - 1], &after = lines[nextIndex];
        const float fractionBetween =
            after.fraction > before.fraction ? (fraction - before.fraction) / (after.fraction - before.fraction) : 0;
        clipped.Add(
            {fraction, before.pixel + (after.pixel - before.pixel) * fractionBetween, alphaAt(newPositions[i])});
    }
    // Sort the new lines in between the others.
    std::sort(clipped.lines.begin(), clipped.lines.begin() + clipped.count,
              [](const GridLine& a, const GridLine& b) { return a.fraction < b.fraction; });
    return clipped;
}

/// Draws a texture as a mesh of columns and rows, without the parts that the panels clip.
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
        canvas_.Clip(clipRect_);  // a rotated box cannot be cut along its lines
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
    // Each cell of the mesh consists of two triangles. They begin at its upper left corner, because SDL's software
    // renderer draws such boxes much faster.
    for (int row = 0; row + 1 < static_cast<int>(rowLines.size()); ++row)
        for (int column = 0; column + 1 < columnCount; ++column)
            for (const int offset : {columnCount, columnCount + 1, 1, columnCount, 1, 0})
                indices[indexCount++] = row * columnCount + column + offset;
    canvas_.DrawTriangles(texture, {vertices.data(), vertexCount}, {indices.data(), indexCount});
}
