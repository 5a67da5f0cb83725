#pragma once

#include "engine/Engine.h"

/// The health of a boss stays below the stars, even when he fights at the upper edge of the picture.
class BossBar : public Behaviour {
public:
    void OnCreated() override { height = object->LocalPosition().z; }
    void OnFrame() override;

private:
    float height = 0;  // over his feet
    DESCRIBE(BossBar, ())
};
