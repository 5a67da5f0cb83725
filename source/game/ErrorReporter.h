#pragma once

#include "engine/Engine.h"

/// Starts the game from the first scene. The name is historical: this class reports no errors. Later it mutes the sound
/// while the game is in the background, and fades it in when the player returns.
class ErrorReporter : public Behaviour {
public:
    static void RefreshFonts();
    void ReleaseMemory();
    /// Logs the sprites of the interface that have no atlas, or no reference atlas.
    void ShowNonRef();

    void OnStarted() override;
    void OnPaused(bool isPaused) override;

private:
    Sequence Boot();
    Sequence PauseGame(bool isPaused);

    bool fakeIpadHD = false;
    float unloadTime = 0;  // game time in seconds when ReleaseMemory last freed textures in a battle
    DESCRIBE(ErrorReporter, (), fakeIpadHD, unloadTime, RefreshFonts, ReleaseMemory, ShowNonRef)
};
