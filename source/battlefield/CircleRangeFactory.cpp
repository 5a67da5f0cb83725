#include "battlefield/CircleRangeFactory.h"

#include "core/Const.h"
#include "core/Instant.h"
#include "engine/draw/Line.h"

namespace {
constexpr float RANGE_WIDTH = 25;
constexpr float INSIDE = 0.95f;  // the line's outer edge, not its middle, lies on the range
constexpr const char *SDMaterial = "CircleRange/CircleRange_64x2", *HDMaterial = "CircleRange/CircleRange_64x2_HD";
}  // namespace

VectorLine* CircleRangeFactory::CreateEllipse(const std::string& lineName, float radius, Color lineColor,
                                              int vertexCount, Object* parentObject) {
    VectorLine* line = VectorLine::Create(lineName, parentObject);
    line->texture = Instant::IsHD() ? HDMaterial : SDMaterial;
    line->textureScale = 1;
    line->width = RANGE_WIDTH;
    line->color = lineColor;
    line->MakeEllipse(vec3(0), radius * INSIDE, radius * INSIDE * Const::IsoPercentage, vertexCount);
    return line;
}
