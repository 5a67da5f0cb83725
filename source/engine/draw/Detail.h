#pragma once

#include <string>
#include <string_view>

/// How much of what was drawn is worth its place in memory. Figures and grounds are baked once, with fine pictures;
/// plain ones are made of these while they are loaded.
namespace Detail {

/// Where a picture, or what describes it, is read: the path of the fine ones if the plain ones have no file.
std::string SourceOf(std::string_view path);

/// How large it lies in memory, as a part of each of its sides. The same for a whole run.
float Of(std::string_view path);

}  // namespace Detail
