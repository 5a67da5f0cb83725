#include "engine/data/Log.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace {
constexpr std::size_t MIN_KEPT_LINES = 1000;

std::vector<Log::Line> lines;
std::size_t linesWritten = 0;

spdlog::logger& Console() {
    static const auto console = [] {
        auto newLogger = std::make_shared<spdlog::logger>("", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        newLogger->set_pattern("%^%L%$ %v");
        return newLogger;
    }();
    return *console;
}
}  // namespace

void Log::Write(Level level, std::string text) {
    constexpr spdlog::level::level_enum LEVELS[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    Console().log(LEVELS[static_cast<int>(level)], spdlog::string_view_t(text));
    ++linesWritten;
    // Half of the lines are dropped at once, so that writing to a full log takes no longer than to an empty one.
    if (lines.size() == 2 * MIN_KEPT_LINES) lines.erase(lines.begin(), lines.begin() + MIN_KEPT_LINES);
    lines.push_back({level, std::move(text)});
}

const std::vector<Log::Line>& Log::Lines() { return lines; }
std::size_t Log::LinesWritten() { return linesWritten; }

/// Searches the lines that are still in memory. Leaves out the first `ignoredLines` lines since the start of the
/// program.
bool Log::Has(std::string_view text, std::size_t ignoredLines) {
    const std::size_t droppedLines = linesWritten - lines.size();
    for (std::size_t i = ignoredLines > droppedLines ? ignoredLines - droppedLines : 0; i < lines.size(); ++i)
        if (lines[i].text.find(text) != std::string::npos) return true;
    return false;
}

void Log::Quiet(bool quiet) { Console().set_level(quiet ? spdlog::level::off : spdlog::level::info); }
