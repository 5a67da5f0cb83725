#pragma once

#include "engine/Engine.h"

/// The title screen's corner with music, sound and a way out. Where the way out is not wanted, it stays closed.
class MainMenuAudioGroupController : public Behaviour {
public:
    void OnEnabled() override;
    /// Leaves the game.
    void MainMenuAudioGroupController_onButtonClick();

private:
    Ref<Object> musicObject, soundObject, closeObject;
    DESCRIBE(MainMenuAudioGroupController, (), musicObject, soundObject, closeObject,
             MainMenuAudioGroupController_onButtonClick)
};
