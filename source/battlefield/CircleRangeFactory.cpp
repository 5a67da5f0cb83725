#include "battlefield/CircleRangeFactory.h"

#include <algorithm>

#include "core/Const.h"
#include "core/Instant.h"
#include "engine/draw/Line.h"

namespace {
constexpr float RANGE_LINE_WIDTH = 25;
constexpr float RANGE_LINE_INSET = 0.95f;  // factor of the radius, so that the line's outer edge lies on the range
constexpr float MAX_RECTANGLE_LINE_WIDTH = 40;
constexpr const char *SDMaterial = "CircleRange/CircleRange_64x2", *HDMaterial = "CircleRange/CircleRange_64x2_HD";
}  // namespace

VectorLine* CircleRangeFactory::CreateEllipse(const std::string& lineName, float radius, Color lineColor,
                                              int vertexCount, Object* parentObject) {
    VectorLine* line = VectorLine::Create(lineName, parentObject);
    line->texture = Instant::IsHD() ? HDMaterial : SDMaterial;
    line->textureScale = 1;
    line->width = RANGE_LINE_WIDTH;
    line->color = lineColor;
    line->MakeEllipse(vec3(0), radius * RANGE_LINE_INSET, radius * RANGE_LINE_INSET * Const::IsoPercentage,
                      vertexCount);
    return line;
}

/// Creates a rectangle. Its lower left corner is the parent's position, and its points are equally spread over the four
/// sides.
VectorLine* CircleRangeFactory::CreateSquare(const std::string& lineName, float lengthRight, float lengthUp,
                                             Color lineColor, const std::string& lineMaterial, int vertexCount,
                                             Object* parentObject) {
    VectorLine* line = VectorLine::Create(lineName, parentObject);
    line->texture = lineMaterial;
    line->width = std::min(lengthRight, MAX_RECTANGLE_LINE_WIDTH);
    line->color = lineColor;
    const vec3 corners[] = {{0, 0, 0}, {lengthRight, 0, 0}, {lengthRight, 0, lengthUp}, {0, 0, lengthUp}, {0, 0, 0}};
    for (int i = 0; i < vertexCount; ++i) {
        const float passedSides = 4 * static_cast<float>(i) / static_cast<float>(std::max(vertexCount - 1, 1));
        const int side = std::min(static_cast<int>(passedSides), 3);
        line->points.push_back(glm::mix(corners[side], corners[side + 1], passedSides - static_cast<float>(side)));
    }
    return line;
}
