#pragma once

#include "engine/Engine.h"

/// A group of three buttons for the title screen: music, sound and quit. For now, the quit button (`closeObject`) is
/// always hidden.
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
