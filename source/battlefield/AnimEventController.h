#pragma once

#include <string>

#include "engine/Engine.h"

/// Plays the scripted animation events of a scene. None are scripted yet.
class AnimEventController : public Behaviour {
public:
    static void Init(const std::string& /*sceneName*/) {}
    static void ActivateAnimEvent(const std::string& /*trigger*/) {}

    DESCRIBE(AnimEventController, ())
};
