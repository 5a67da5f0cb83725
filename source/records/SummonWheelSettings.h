#pragma once

#include <string>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// A size and a position for the summon wheel, the circle of places for units around the Summoner. She has a list of
/// these settings, and uses the first one whose `useSetting` is true.
struct SummonWheelSettings {
    std::string name;
    float scale = 0;
    vec3 localPos{0};
    float summonSlotRadius = 0, summonSlotScale = 0;
    bool useSetting = false;
    DESCRIBE(SummonWheelSettings, (), name, scale, localPos, summonSlotRadius, summonSlotScale, useSetting)
};
