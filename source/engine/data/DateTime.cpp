#include "engine/data/DateTime.h"

#include <spdlog/fmt/fmt.h>

#include <charconv>
#include <chrono>

namespace {
/// Removes the prefix and the number behind it from the start of the text, and stores the number. Returns false and
/// removes nothing if the text does not begin with the prefix and `digitCount` digits.
bool TakeNumber(std::string_view& text, const char* prefix, std::size_t digitCount, int& number) {
    const std::string_view prefixView = prefix;
    if (!text.starts_with(prefixView) || text.size() < prefixView.size() + digitCount) return false;
    const char* const begin = text.data() + prefixView.size();
    const auto [end, error] = std::from_chars(begin, begin + digitCount, number);
    const bool isNumber = error == std::errc() && end == begin + digitCount;
    if (!isNumber || number < 0) return false;  // "-1" has two characters, but not two digits
    text.remove_prefix(prefixView.size() + digitCount);
    return true;
}
}  // namespace

std::string DateTime::Text() const {
    std::string text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", year, month, day, hour, minute, second);
    if (millisecond != 0) text += fmt::format(".{:03}", millisecond);
    return text;
}

/// Reads "2026-01-31T12:00:00", optionally with a fraction of a second and a time zone.
std::optional<DateTime> DateTime::From(std::string_view text) {
    DateTime result;
    const bool hasDate = TakeNumber(text, "", 4, result.year) && TakeNumber(text, "-", 2, result.month) &&
                         TakeNumber(text, "-", 2, result.day);
    const bool hasTime = hasDate && TakeNumber(text, "T", 2, result.hour) && TakeNumber(text, ":", 2, result.minute) &&
                         TakeNumber(text, ":", 2, result.second);
    if (!hasTime) return {};

    if (text.starts_with('.')) {
        const std::size_t end = std::min(text.find_first_not_of("0123456789", 1), text.size());
        std::string fraction(text.substr(1, end - 1));
        if (fraction.empty()) return {};
        fraction.resize(3, '0');  // ".5" means 500 milliseconds
        std::string_view milliseconds = fraction;
        TakeNumber(milliseconds, "", 3, result.millisecond);
        text.remove_prefix(end);
    }

    // A time zone is skipped, because a DateTime has none: "Z", "+02:00" or "-05:00".
    int ignoredNumber;
    if (text == "Z") {
        text = {};
    } else if (TakeNumber(text, "+", 2, ignoredNumber) || TakeNumber(text, "-", 2, ignoredNumber)) {
        const bool hasMinutes = TakeNumber(text, ":", 2, ignoredNumber);
        if (!hasMinutes) return {};
    }
    if (!text.empty()) return {};

    const std::chrono::year_month_day date = std::chrono::year(result.year) / result.month / result.day;
    const bool exists = result.year >= 1 && date.ok() && result.hour < 24 && result.minute < 60 && result.second < 60;
    return exists ? std::optional(result) : std::nullopt;
}
