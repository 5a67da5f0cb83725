#pragma once

#include "engine/Engine.h"

/// Knows the whole game, so that no room below has to: what the title screen loads ahead, what closes between two
/// scenes, and what the pause button opens.
class GameFlow : public Behaviour {
public:
    void OnCreated() override;

private:
    void PrepareTitle();
    void CloseEverythingOpen();
    void OpenPauseMenu();
    DESCRIBE(GameFlow, ())
};
