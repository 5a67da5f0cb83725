#pragma once

#include "engine/Engine.h"

/// A group of three buttons for the title screen: music, sound and quit. The quit button (`closeObject`) is hidden each
/// time the group is enabled, and nothing shows this button yet.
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
