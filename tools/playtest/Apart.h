#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>

/// Plays several games, some of them at the same time. Each runs in its own process and folder, because the game's
/// static variables live as long as a process. So `playGame` cannot change variables of this process. Calls
/// `reportOutput` after each game with all that the game has printed, including crash messages.
void RunGamesInProcesses(std::size_t gameCount, int maxParallel,
                         const std::function<void(std::size_t index, const std::filesystem::path& folder)>& playGame,
                         const std::function<void(std::size_t index, const std::string& output)>& reportOutput);
