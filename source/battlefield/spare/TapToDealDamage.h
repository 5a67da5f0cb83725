#pragma once

#include "engine/Engine.h"

/// Whoever has this is hurt by a tap.
class TapToDealDamage : public Behaviour {
public:
    void OnTap();

private:
    float tapDamage = 10;
    DESCRIBE(TapToDealDamage, (), tapDamage, OnTap)
};
