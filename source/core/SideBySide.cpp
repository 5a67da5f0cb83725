/*
 * Measures a row of widgets every frame and places them again only when the total width has
 * changed.
 */
#include "core/SideBySide.h"

#include "core/Helper.h"
#include "engine/interface/UIWidget.h"

DESCRIBED_BEHAVIOUR(SideBySide);

namespace {
float Width(const UIWidget* widget) { return widget->Bounds().width * widget->object->LocalScale().x; }

float Width(const std::vector<Ref<UIWidget>>& line, float gap) {
    float width = gap * static_cast<float>(line.size() - 1);
    for (const UIWidget* widget : line) width += Width(widget);
    return width;
}
}  // namespace

void SideBySide::Arrange(const std::vector<Ref<UIWidget>>& row, float gap) {
    // With widths 40 and 60 and a gap of 10, the row starts at -55 and the second widget at -5.
    float x = -Width(row, gap) / 2;
    for (const UIWidget* widget : row) {
        // Subtracting the scaled left edge of the bounds puts that edge, not the widget's origin,
        // at `x`.
        Helper::reposLocalX(widget->object, x - widget->Bounds().x * widget->object->LocalScale().x);
        x += Width(widget) + gap;
    }
}

void SideBySide::OnFrame() {
    const float width = Width(line, gap);
    if (width == arrangedWidth) return;
    arrangedWidth = width;
    Arrange(line, gap);
}
