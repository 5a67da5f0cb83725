#pragma once

#include "engine/Engine.h"

/// The group of buttons for music, sound and quitting on the title screen. The quit button is hidden whenever the group
/// is enabled.
class MainMenuAudioGroupController : public Behaviour {
public:
    void OnEnabled() override;
    /// Quits the game.
    void MainMenuAudioGroupController_onButtonClick();

private:
    Ref<Object> musicObject, soundObject, closeObject;
    DESCRIBE(MainMenuAudioGroupController, (), musicObject, soundObject, closeObject,
             MainMenuAudioGroupController_onButtonClick)
};
