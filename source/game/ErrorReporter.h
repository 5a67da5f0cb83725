#pragma once

#include "engine/Engine.h"

/// Boots the game from the first scene, and lives on to hush it in the background and to bring it back gently.
class ErrorReporter : public Behaviour {
public:
    static void RefreshFonts();
    void ReleaseMemory();
    /// Tells which pictures of the interface draw from an atlas that cannot be replaced.
    void ShowNonRef();

    void OnStarted() override;
    void OnPaused(bool paused) override;

private:
    Sequence Boot();
    Sequence PauseGame(bool isPause);

    bool fakeIpadHD = false;
    float unloadTime = 0;
    DESCRIBE(ErrorReporter, (), fakeIpadHD, unloadTime, RefreshFonts, ReleaseMemory, ShowNonRef)
};
