#pragma once

#include "engine/Engine.h"

/// Damages its object's character with every tap.
class TapToDealDamage : public Behaviour {
public:
    void OnTap();

private:
    float tapDamage = 10;
    DESCRIBE(TapToDealDamage, (), tapDamage, OnTap)
};
