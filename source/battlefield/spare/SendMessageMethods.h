#pragma once

#include "engine/Engine.h"

/// Lets a scene pause the battle by name.
class SendMessageMethods : public Behaviour {
public:
    void PauseGame();
    void UnpauseGame();
    DESCRIBE(SendMessageMethods, (), PauseGame, UnpauseGame)
};
