#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>

/// Plays `count` games, up to `atOnce` at the same time. Each runs in its own process and folder, because the game's
/// static variables live as long as a process. Calls `tell` after each game with its output, including crash messages.
void PlayApart(std::size_t count, int atOnce,
               const std::function<void(std::size_t index, const std::filesystem::path& folder)>& play,
               const std::function<void(std::size_t index, const std::string& said)>& tell);
