#pragma once

#include "engine/Engine.h"

/// Lets a scene pause and resume the battle by calling these functions by name.
class SendMessageMethods : public Behaviour {
public:
    void PauseGame();
    void UnpauseGame();
    DESCRIBE(SendMessageMethods, (), PauseGame, UnpauseGame)
};
