#pragma once

#include <string_view>

/// How much of what was drawn is worth its place in memory.
namespace Detail {

/// For a picture at this path in the game's content: how large it lies in memory, as a part of each of its sides. The
/// same for a whole run.
float Of(std::string_view path);

}  // namespace Detail
