#pragma once

#include <vector>

#include "engine/data/Describe.h"

/// Wraps a list, so that it can be stored as JSON: {"list": [...]}
template <class T>
struct ListContainer {
    std::vector<T> list;
    DESCRIBE(ListContainer, (), list)
};
