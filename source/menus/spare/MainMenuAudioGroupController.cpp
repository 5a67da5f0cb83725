/*
 * Hides `closeObject` whenever this behaviour is enabled; its click handler plays a tap sound,
 * then quits.
 */
#include "menus/spare/MainMenuAudioGroupController.h"

#include "core/MainController.h"
#include "engine/World.h"

DESCRIBED_BEHAVIOUR(MainMenuAudioGroupController);

void MainMenuAudioGroupController::OnEnabled() {
    // `closeObject` may be null; then nothing is hidden.
    if (closeObject) closeObject->Active(false);
}

void MainMenuAudioGroupController::MainMenuAudioGroupController_onButtonClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    World::Quit();
}
