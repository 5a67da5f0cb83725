#pragma once

#include "engine/Engine.h"

/// Keeps its object when another scene takes the place of this one.
class DontDestroyMain : public Behaviour {
public:
    void OnCreated() override;
    DESCRIBE(DontDestroyMain, ())
};
