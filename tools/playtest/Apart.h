#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>

/// Plays so many games, some at once, each in a process and a folder of its own, because the game's statics live as
/// long as the process. Tells of each when it is over, and what was said in it, also by whoever ended it.
void PlayApart(std::size_t count, int atOnce,
               const std::function<void(std::size_t index, const std::filesystem::path& folder)>& play,
               const std::function<void(std::size_t index, const std::string& said)>& tell);
