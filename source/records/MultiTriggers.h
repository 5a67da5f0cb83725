#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// Several triggers (named events) that must all fire before something starts, such as a scene or an enemy group.
struct MultiTriggers {
    bool isActive = false;
    std::vector<std::string> triggers;
    DESCRIBE(MultiTriggers, (), isActive, triggers)
};
