#include "engine/data/DateTime.h"

#include <spdlog/fmt/fmt.h>

#include <charconv>

namespace {
/// Takes a number of so many digits off the text, and the sign before it.
bool Take(std::string_view& text, const char* before, std::size_t digits, int& number) {
    const std::string_view sign = before;
    if (!text.starts_with(sign) || text.size() < sign.size() + digits) return false;
    const char* const begin = text.data() + sign.size();
    const auto [end, error] = std::from_chars(begin, begin + digits, number);
    if (error != std::errc() || end != begin + digits || number < 0) return false;
    text.remove_prefix(sign.size() + digits);
    return true;
}

int DaysIn(int year, int month) {
    if (month == 2) return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0) ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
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
    const bool exists = it.year >= 1 && it.month >= 1 && it.month <= 12 && it.day >= 1 &&
                        it.day <= DaysIn(it.year, it.month) && it.hour < 24 && it.minute < 60 && it.second < 60;
    return exists ? std::optional(it) : std::nullopt;
}
