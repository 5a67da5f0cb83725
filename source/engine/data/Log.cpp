#include "engine/data/Log.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace {
constexpr std::size_t MIN_KEPT_LINES = 1000;

std::vector<Log::Line> lines;
std::size_t linesWritten = 0;

/// Returns the logger that writes to the console. It is created on first use.
spdlog::logger& Console() {
    static const auto console = [] {
        auto newLogger = std::make_shared<spdlog::logger>("", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        newLogger->set_pattern("%^%L%$ %v");  // the first letter of the level, in color, and then the text
        return newLogger;
    }();
    return *console;
}
}  // namespace

/// Writes a line to the console and stores it in memory, where only the newest lines are kept.
void Log::Write(Level level, std::string text) {
    constexpr spdlog::level::level_enum LEVELS[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    Console().log(LEVELS[static_cast<int>(level)], spdlog::string_view_t(text));
    ++linesWritten;
    // Half of the lines are dropped at once, because dropping one for each new line would be slow.
    if (lines.size() == 2 * MIN_KEPT_LINES) lines.erase(lines.begin(), lines.begin() + MIN_KEPT_LINES);
    lines.push_back({level, std::move(text)});
}

const std::vector<Log::Line>& Log::Lines() { return lines; }
std::size_t Log::LinesWritten() { return linesWritten; }

/// Whether a line contains the text. If `sinceCount` is an earlier result of `LinesWritten`, searches only newer lines.
/// The oldest lines may have been dropped from memory.
bool Log::Has(std::string_view text, std::size_t sinceCount) {
    const std::size_t droppedLines = linesWritten - lines.size();
    const std::size_t firstIndex = sinceCount > droppedLines ? sinceCount - droppedLines : 0;
    for (std::size_t i = firstIndex; i < lines.size(); ++i)
        if (lines[i].text.find(text) != std::string::npos) return true;
    return false;
}

void Log::Quiet(bool quiet) { Console().set_level(quiet ? spdlog::level::off : spdlog::level::info); }
