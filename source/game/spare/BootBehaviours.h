#pragma once

#include "engine/Engine.h"

// Alternative ways to start the game.

/// Loads the main scene after ten seconds, for a first scene that has something to show.
class InitScene : public Behaviour {
public:
    void OnStarted() override;

private:
    Sequence LoadMainScene();
    DESCRIBE(InitScene, ())
};

/// Creates the one root object of the main scene from a template.
class TheOne : public Behaviour {
public:
    void OnStarted() override;
    DESCRIBE(TheOne, ())
};
