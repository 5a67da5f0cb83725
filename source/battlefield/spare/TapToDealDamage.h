#pragma once

#include "engine/Engine.h"

/// Damages the character of its object each time the player taps it.
class TapToDealDamage : public Behaviour {
public:
    void OnTap();

private:
    float tapDamage = 10;
    DESCRIBE(TapToDealDamage, (), tapDamage, OnTap)
};
