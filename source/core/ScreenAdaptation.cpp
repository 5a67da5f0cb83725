/*
 * Shifts an object when the screen's width crosses a limit, checked at the start and after each
 * resize.
 */
#include "core/ScreenAdaptation.h"

#include "core/UiMenuController.h"
#include "engine/draw/Screen.h"

DESCRIBED_BEHAVIOUR(NarrowScreenPos);

void NarrowScreenPos::OnStarted() {
    Screen::onResized.Add(this, &NarrowScreenPos::UpdatePosition);
    UpdatePosition();
}
void NarrowScreenPos::UpdatePosition() {
    const bool isNarrow = UiMenuController::ManualScreenSize().width < narrowerThan;
    // The shift is relative, so repeating it without a change would add `way` twice.
    if (isNarrow == isMoved) return;
    isMoved = isNarrow;
    object->LocalPosition(object->LocalPosition() + (isMoved ? way : -way));
}
