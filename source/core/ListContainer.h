#pragma once

#include <vector>

#include "engine/data/Describe.h"

/// Carries a bare list through JSON: {"list": [...]}
template <class T>
struct ListContainer {
    std::vector<T> list;
    DESCRIBE(ListContainer, (), list)
};
