#pragma once

#include <string>

#include "engine/Engine.h"

/// The stage that is played. There is none yet.
class SceneInfoController : public Behaviour {
public:
    static std::string CurrentSceneName() { return ""; }
    /// Starts the stage's tutorial of that trigger. False if it has none.
    static bool InitiateOnceTutorial(const std::string&) { return false; }
};
