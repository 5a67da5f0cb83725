#pragma once

#include "engine/Engine.h"

/// Knows the whole game, so that no room below has to: what the title screen loads ahead, what closes between two
/// scenes, what the pause button opens, and what stays when the game is put away.
class GameFlow : public Behaviour {
public:
    void OnCreated() override;
    void OnPaused(bool paused) override;

private:
    void PrepareTitle();
    void CloseEverythingOpen();
    void OpenPauseMenu();
    DESCRIBE(GameFlow, ())
};
