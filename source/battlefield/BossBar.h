#pragma once

#include "engine/Engine.h"

/// Lowers a boss's health bar when the boss is near the upper edge of the screen. Otherwise the bar would cover the
/// stars that are shown there, or leave the screen.
class BossBar : public Behaviour {
public:
    void OnCreated() override { usualHeight = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float usualHeight = 0;  // the bar's usual height above the boss's feet
    DESCRIBE(BossBar, ())
};
