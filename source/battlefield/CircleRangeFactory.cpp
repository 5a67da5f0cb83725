#include "battlefield/CircleRangeFactory.h"

#include <algorithm>

#include "core/Const.h"
#include "core/Instant.h"
#include "engine/draw/Line.h"

namespace {
constexpr float RANGE_LINE_WIDTH = 25;
constexpr float LINE_RADIUS_FACTOR = 0.95f;
constexpr float MAX_RECTANGLE_LINE_WIDTH = 40;
constexpr const char *SDMaterial = "CircleRange/CircleRange_64x2", *HDMaterial = "CircleRange/CircleRange_64x2_HD";
}  // namespace

/// Creates the outline of a range: an ellipse around the parent. The ground is seen at a slant, so the height of the
/// ellipse is only a part of its width (`IsoPercentage`).
VectorLine* CircleRangeFactory::CreateEllipse(const std::string& lineName, float radius, Color lineColor,
                                              int vertexCount, Object* parentObject) {
    VectorLine* line = VectorLine::Create(lineName, parentObject);
    line->texture = Instant::IsHD() ? HDMaterial : SDMaterial;
    line->textureScale = 1;
    line->width = RANGE_LINE_WIDTH;
    line->color = lineColor;
    const float radiusX = radius * LINE_RADIUS_FACTOR;  // a little smaller, because the line is thick
    line->MakeEllipse(/*center=*/vec3(0), radiusX, radiusX * Const::IsoPercentage, vertexCount);
    return line;
}

/// Creates the outline of a rectangle. The parent's position is its lower left corner. Each of the four sides gets a
/// quarter of the points.
VectorLine* CircleRangeFactory::CreateSquare(const std::string& lineName, float lengthRight, float lengthUp,
                                             Color lineColor, const std::string& lineMaterial, int vertexCount,
                                             Object* parentObject) {
    VectorLine* line = VectorLine::Create(lineName, parentObject);
    line->texture = lineMaterial;
    line->width = std::min(lengthRight, MAX_RECTANGLE_LINE_WIDTH);  // thinner if the rectangle is narrow
    line->color = lineColor;
    const vec3 corners[] = {{0, 0, 0}, {lengthRight, 0, 0}, {lengthRight, 0, lengthUp}, {0, 0, lengthUp}, {0, 0, 0}};
    for (int i = 0; i < vertexCount; ++i) {
        // How many sides lie between the first corner and this point: 1.5 is the middle of the second side.
        const float passedSides = 4 * static_cast<float>(i) / static_cast<float>(std::max(vertexCount - 1, 1));
        const int side = std::min(static_cast<int>(passedSides), 3);  // the last point belongs to the last side
        line->points.push_back(glm::mix(corners[side], corners[side + 1], passedSides - static_cast<float>(side)));
    }
    return line;
}
