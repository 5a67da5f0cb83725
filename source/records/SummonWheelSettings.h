#pragma once

#include <string>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

/// An alternative size and position of the summon wheel, which is the circle of slots for summoned units.
struct SummonWheelSettings {
    std::string name;
    float scale = 0;
    vec3 localPos{0};
    float summonSlotRadius = 0, summonSlotScale = 0;
    bool useSetting = false;
    DESCRIBE(SummonWheelSettings, (), name, scale, localPos, summonSlotRadius, summonSlotScale, useSetting)
};
