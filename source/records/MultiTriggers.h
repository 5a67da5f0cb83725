#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"

/// A set of triggers. It takes effect when all of them have fired.
struct MultiTriggers {
    bool isActive = false;
    std::vector<std::string> triggers;
    DESCRIBE(MultiTriggers, (), isActive, triggers)
};
