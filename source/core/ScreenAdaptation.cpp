#include "core/ScreenAdaptation.h"

#include "core/UiMenuController.h"
#include "engine/draw/Screen.h"

DESCRIBED_BEHAVIOUR(NarrowScreenPos);

void NarrowScreenPos::OnStarted() {
    Screen::onResized.Add(this, &NarrowScreenPos::Fit);
    Fit();
}
void NarrowScreenPos::Fit() {
    const bool isNarrow = UiMenuController::ManualScreenSize().width < narrowerThan;
    if (isNarrow == isAside) return;
    isAside = isNarrow;
    object->LocalPosition(object->LocalPosition() + (isAside ? way : -way));
}
