#pragma once

#include "engine/Engine.h"

// Alternative ways to start the game.

/// Loads the main scene after ten seconds. Until then, the player sees the first scene, for example a logo.
class InitScene : public Behaviour {
public:
    void OnStarted() override;

private:
    Sequence LoadMainScene();
    DESCRIBE(InitScene, ())
};

/// Creates the main scene from a template, as a single object with many children. The template does not exist yet.
class TheOne : public Behaviour {
public:
    void OnStarted() override;
    DESCRIBE(TheOne, ())
};
