#pragma once

#include <algorithm>
#include <cctype>
#include <iterator>
#include <numeric>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Suggests a correction for a misspelled name: the most similar name in `names`. Returns a text that can be appended
/// to an error message, such as "; Knight?". Returns "" if no name is similar.
///
/// Tools that do not use the engine include this header, too, so it must not include other headers of the engine.
inline std::string SuggestNearest(std::string_view name, const std::vector<std::string>& names) {
    const auto isSameLetter = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    // How many letters must be changed, added or removed to turn one name into the other.
    const auto differenceTo = [&](std::string_view other) {
        std::vector<std::size_t> row(other.size() + 1);
        std::iota(row.begin(), row.end(), 0);
        for (std::size_t i = 1; i <= name.size(); ++i) {
            std::size_t diagonal = std::exchange(row[0], i);
            for (std::size_t j = 1; j <= other.size(); ++j) {
                const std::size_t withReplacedLetter = diagonal + !isSameLetter(name[i - 1], other[j - 1]);
                diagonal = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, withReplacedLetter}));
            }
        }
        return row.back();
    };
    // Names with another number are not suggested: "Level 16" does not mean "Level 1".
    const auto digitsOf = [](std::string_view text) {
        std::string digits;
        std::copy_if(text.begin(), text.end(), std::back_inserter(digits),
                     [](unsigned char c) { return std::isdigit(c); });
        return digits;
    };
    const std::string digitsInName = digitsOf(name);
    const auto hasOtherNumber = [&](const std::string& other) {
        const std::string otherDigits = digitsInName.empty() ? "" : digitsOf(other);
        return !otherDigits.empty() && otherDigits != digitsInName;
    };
    std::size_t differenceLimit = 2 + name.size() / 4;  // names with this many wrong letters or more are not suggested
    std::string suggestion;
    for (const std::string& other : names)
        if (const std::size_t difference = differenceTo(other); difference < differenceLimit && !hasOtherNumber(other))
            differenceLimit = difference, suggestion = "; " + other + "?";
    return suggestion;
}
