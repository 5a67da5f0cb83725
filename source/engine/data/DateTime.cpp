#include "engine/data/DateTime.h"

#include <spdlog/fmt/fmt.h>

#include <charconv>
#include <chrono>

namespace {
/// Removes `before` and a number with this many digits from the start of the text. Returns false if they are not there.
bool Take(std::string_view& text, const char* before, std::size_t digits, int& number) {
    const std::string_view sign = before;
    if (!text.starts_with(sign) || text.size() < sign.size() + digits) return false;
    const char* const begin = text.data() + sign.size();
    const auto [end, error] = std::from_chars(begin, begin + digits, number);
    if (error != std::errc() || end != begin + digits || number < 0) return false;
    text.remove_prefix(sign.size() + digits);
    return true;
}
}  // namespace

std::string DateTime::Text() const {
    std::string text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", year, month, day, hour, minute, second);
    if (millisecond != 0) text += fmt::format(".{:03}", millisecond);
    return text;
}

std::optional<DateTime> DateTime::From(std::string_view text) {
    DateTime it;
    if (!Take(text, "", 4, it.year) || !Take(text, "-", 2, it.month) || !Take(text, "-", 2, it.day) ||
        !Take(text, "T", 2, it.hour) || !Take(text, ":", 2, it.minute) || !Take(text, ":", 2, it.second))
        return {};
    if (text.starts_with('.')) {
        const std::size_t end = std::min(text.find_first_not_of("0123456789", 1), text.size());
        std::string fraction(text.substr(1, end - 1));
        if (fraction.empty()) return {};
        fraction.resize(3, '0');
        std::string_view digits = fraction;
        Take(digits, "", 3, it.millisecond);
        text.remove_prefix(end);
    }
    int zone;
    const bool hasZone = text == "Z" || ((Take(text, "+", 2, zone) || Take(text, "-", 2, zone)) &&
                                         Take(text, ":", 2, zone) && text.empty());
    if (!text.empty() && !hasZone) return {};
    const std::chrono::year_month_day date = std::chrono::year(it.year) / it.month / it.day;
    const bool exists = it.year >= 1 && date.ok() && it.hour < 24 && it.minute < 60 && it.second < 60;
    return exists ? std::optional(it) : std::nullopt;
}
