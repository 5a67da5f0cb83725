#pragma once

#include "engine/Engine.h"

/// A character with this behaviour takes damage each time the player taps it.
class TapToDealDamage : public Behaviour {
public:
    void OnTap();

private:
    float tapDamage = 10;
    DESCRIBE(TapToDealDamage, (), tapDamage, OnTap)
};
