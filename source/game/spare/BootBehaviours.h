#pragma once

#include "engine/Engine.h"

// Other ways to begin.

/// Loads the main scene after a pause, for a first scene that has something to show.
class InitScene : public Behaviour {
public:
    void OnStarted() override;

private:
    Sequence LoadMainScene();
    DESCRIBE(InitScene, ())
};

/// Brings the main scene's root object from a template.
class TheOne : public Behaviour {
public:
    void OnStarted() override;
    DESCRIBE(TheOne, ())
};
