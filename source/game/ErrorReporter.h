#pragma once

#include "engine/Engine.h"

/// Starts the game from the first scene. Also mutes the sound while the game is in the background, and fades it in when
/// the player returns. Despite its old name, this class reports no errors.
class ErrorReporter : public Behaviour {
public:
    /// Draws all letters again, because their textures may have been lost while the game was in the background.
    static void RefreshFonts();
    /// Frees textures that are not in use. Nothing calls this function yet.
    void ReleaseMemory();
    /// For developers: logs all sprites of the interface, except those whose atlas has "Ref" in its name. At present
    /// there is no such atlas.
    void ShowNonRef();

    void OnStarted() override;
    void OnPaused(bool isPaused) override;

private:
    Sequence Boot();
    Sequence PauseGame(bool isPaused);

    bool fakeIpadHD = false;
    float unloadTime = 0;  // the game time in seconds when `ReleaseMemory` last freed textures in a battle
    DESCRIBE(ErrorReporter, (), fakeIpadHD, unloadTime, RefreshFonts, ReleaseMemory, ShowNonRef)
};
