#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// Several triggers (named events) that must all fire before something starts, such as a scripted event or the attack
/// of an enemy group.
struct MultiTriggers {
    bool isActive = false;
    std::vector<std::string> triggers;
    DESCRIBE(MultiTriggers, (), isActive, triggers)
};
