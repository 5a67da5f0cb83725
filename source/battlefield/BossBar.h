#pragma once

#include "engine/Engine.h"

/// Keeps a boss's health bar below the stars at the upper edge of the screen, even when he fights near this edge.
class BossBar : public Behaviour {
public:
    void OnCreated() override { usualHeight = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float usualHeight = 0;  // the bar's usual height above the boss's feet
    DESCRIBE(BossBar, ())
};
