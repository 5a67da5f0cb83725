#pragma once

#include "engine/Engine.h"

/// Keeps its object alive when another scene is loaded.
class DontDestroyMain : public Behaviour {
public:
    void OnCreated() override;
    DESCRIBE(DontDestroyMain, ())
};
