#pragma once

#include "engine/Engine.h"

/// Does the tasks that involve several parts of the game: loads the title screen's atlases during the splash screen,
/// closes all panels between two scenes, opens the pause menu, and saves when the game goes to the background.
class GameFlow : public Behaviour {
public:
    void OnCreated() override;
    void OnPaused(bool isPaused) override;

private:
    void PreloadTitleAtlases();
    void CloseEverythingOpen();
    void OpenPauseMenu();
    DESCRIBE(GameFlow, ())
};
