#pragma once

#include "engine/Engine.h"

/// Keeps a boss's health bar on the screen when he fights at its upper edge. The bar also stays below the
/// summoner's experience bar, whose stars are shown there.
class BossBar : public Behaviour {
public:
    void OnCreated() override { usualHeight = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float usualHeight = 0;  // the bar's usual height above the boss's feet
    DESCRIBE(BossBar, ())
};
