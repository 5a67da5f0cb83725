#pragma once

// Compiled once for all rooms: what is large and never changes, and the engine's everyday headers.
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
