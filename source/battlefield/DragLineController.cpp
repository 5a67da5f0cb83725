#include "battlefield/DragLineController.h"

#include <cmath>

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(DragLineController);

namespace {
constexpr int DRAG_LINE_SORTING_ORDER = 37;
constexpr float DRAG_LINE_WIDTH = 2;          // factor of the width of its art
constexpr float DRAG_LINE_ART_LENGTH = 0.5f;  // units: the art is 2 pixels long
}  // namespace

/// Registers the template of the line, so that it is loaded with the stage.
void DragLineController::AddAsset() { GameController::AddAsset("Misc/", "Drag Line"); }

/// Prepares the only line of the battle.
void DragLineController::OnCreated() {
    dragLine = this;
    sprite = object->Get<Sprite>();
    Helper::SetInitialSortingOrder(sprite, DRAG_LINE_SORTING_ORDER);
    CloseLine();  // hides the line until a unit is dragged
}

/// Shows the line from a dragged unit (`startPos`) to the finger (`endPos`). The battle has only one line, which is
/// moved, turned and stretched.
void DragLineController::DrawLine(vec3 startPos, vec3 endPos, float alpha) {
    if (!dragLine || !dragLine->sprite) return;
    const vec3 lineVector = endPos - startPos;
    dragLine->object->Position(startPos);
    const float direction = glm::degrees(std::atan2(lineVector.x, lineVector.z));
    dragLine->object->EulerAngles({90, direction, 0});  // 90: lies flat on the ground

    Sprite* line = dragLine->sprite;
    // At the scale PIXEL_PERFECT, art has its original size.
    line->Scale(Sprite::PIXEL_PERFECT * vec3(DRAG_LINE_WIDTH, glm::length(lineVector) / DRAG_LINE_ART_LENGTH, 1));
    line->Alpha(alpha);
    if (!line->Visible()) line->Visible(true);
}

void DragLineController::CloseLine() {
    if (dragLine && dragLine->sprite && dragLine->sprite->Visible()) dragLine->sprite->Visible(false);
}
