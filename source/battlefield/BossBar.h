#pragma once

#include "engine/Engine.h"

/// Keeps a boss's health bar visible when the boss fights near the upper edge of the screen. The bar then stays below
/// the three stars at this edge, which the player can win in the battle.
class BossBar : public Behaviour {
public:
    void OnCreated() override { usualHeight = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float usualHeight = 0;  // the bar's usual height above the boss's feet
    DESCRIBE(BossBar, ())
};
