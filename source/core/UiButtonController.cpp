/*
 * Forwards clicks and presses on a button to its listeners as events.
 */
#include "core/UiButtonController.h"

#include "core/UiButtonCustomController.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(UiButtonController);
DESCRIBED_BEHAVIOUR(UiButtonCustomController);

// An existing `Body` is kept; one is added only if absent.
void UiButtonController::OnCreated() { object->GetOrAdd<Body>(); }

void UiButtonController::OnClick() {
    // On each click, this event fires before `onButtonClick2`.
    onButtonClick();
    onButtonClick2(object);
}

void UiButtonController::OnPress(bool isPressed) { onButtonPress(isPressed); }
