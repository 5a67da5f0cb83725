#pragma once

// Compiled once for all modules: large headers that never change, and the engine's most used ones.
#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <pugixml.hpp>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Engine.h"
