#pragma once

#include "engine/Engine.h"

/// Plays the scripted animation events of a scene. None are scripted yet.
class AnimEventController : public Behaviour {
    DESCRIBE(AnimEventController, ())
};
