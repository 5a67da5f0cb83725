#pragma once

#include "engine/Engine.h"

/// Puts its camera high above the middle of the ground and has it look straight down.
class AboveCameraController : public Behaviour {
public:
    void OnCreated() override;
    DESCRIBE(AboveCameraController, ())
};
