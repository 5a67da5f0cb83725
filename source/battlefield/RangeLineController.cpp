/*
 * Draws a range ellipse around a character as a separate line object: the first DrawEllipse
 * creates it, OnFrame moves it to the character's drawn position, and CloseLine destroys it. While
 * there is no line, the other calls do nothing.
 */
#include "battlefield/RangeLineController.h"

#include "battlefield/CircleRangeFactory.h"
#include "battlefield/FigureSpacing.h"
#include "core/Helper.h"
#include "engine/draw/Line.h"

DESCRIBED_BEHAVIOUR(RangeLineController);

namespace {
constexpr float RANGE_LINE_POINTS_PER_UNIT = 4;
}

void RangeLineController::DrawEllipse(float radius) {
    if (line) return SetLineAlpha(1);
    // At 4 points per unit, a radius of 2.5 gives 10 points.
    line = CircleRangeFactory::CreateEllipse("Line", radius, Color(),
                                             Helper::round(radius * RANGE_LINE_POINTS_PER_UNIT), object);
    line->SortingOrder(sortingOrder);
}

void RangeLineController::OnFrame() {
    if (line) line->object->Position(FigureSpacing::DrawnPosition(object));
}

void RangeLineController::UpdateValue(float scale) {
    if (line) line->object->LocalScale(vec3(scale));
}

void RangeLineController::SetLineAlpha(float alpha) {
    if (line) line->color.a = alpha;
}

void RangeLineController::CloseLine() {
    if (line) line->object->Destroy();
    line = nullptr;
}
