#pragma once

#include "engine/Engine.h"

/// Keeps a boss's health bar on the screen, below the player's stars, even when the boss fights near the upper edge.
class BossBar : public Behaviour {
public:
    void OnCreated() override { usualHeight = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float usualHeight = 0;  // the bar's usual height above the boss's feet
    DESCRIBE(BossBar, ())
};
