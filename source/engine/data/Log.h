#pragma once

#include <spdlog/fmt/fmt.h>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// The game's log. The newest lines are kept in memory, so that tests and the developer overlay can read them.
namespace Log {

enum class Level { Info, Warning, Error };
struct Line {
    Level level;
    std::string text;
};

void Write(Level level, std::string text);
template <class... Args>
void Info(fmt::format_string<Args...> pattern, Args&&... args) {
    Write(Level::Info, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> pattern, Args&&... args) {
    Write(Level::Warning, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> pattern, Args&&... args) {
    Write(Level::Error, fmt::format(pattern, std::forward<Args>(args)...));
}

/// Returns the newest lines, the oldest of them first.
const std::vector<Line>& Lines();
/// Returns how many lines have been written since the start of the program.
std::size_t LinesWritten();
/// Whether a line of the log contains the text. If `sinceCount` is an earlier result of `LinesWritten`, searches only
/// newer lines.
bool Has(std::string_view text, std::size_t sinceCount = 0);
/// Switches the output to the console off or on. Tests use this to keep their own output readable.
void Quiet(bool quiet);

}  // namespace Log
