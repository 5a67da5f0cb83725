#pragma once

#include <algorithm>
#include <cctype>
#include <iterator>
#include <numeric>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Suggests an existing name for one that does not exist, as the end of an error message: "; Knight?". Returns "" if no
/// name is similar. The bakers include this header, too, so it uses nothing else of the engine.
inline std::string Nearest(std::string_view name, const std::vector<std::string>& names) {
    const auto isSame = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    // How many letters must be changed, added or removed to turn one name into the other.
    const auto distance = [&](std::string_view other) {
        std::vector<std::size_t> row(other.size() + 1);
        std::iota(row.begin(), row.end(), 0);
        for (std::size_t i = 1; i <= name.size(); ++i) {
            std::size_t corner = std::exchange(row[0], i);
            for (std::size_t j = 1; j <= other.size(); ++j) {
                const std::size_t changed = corner + !isSame(name[i - 1], other[j - 1]);
                corner = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, changed}));
            }
        }
        return row.back();
    };
    // Names with another number are not suggested: "Level 16" does not mean "Level 1".
    const auto digits = [](std::string_view text) {
        std::string all;
        std::copy_if(text.begin(), text.end(), std::back_inserter(all),
                     [](unsigned char c) { return std::isdigit(c); });
        return all;
    };
    const std::string number = digits(name);
    const auto isOther = [&](const std::string& other) {
        const std::string its = number.empty() ? "" : digits(other);
        return !its.empty() && its != number;
    };
    std::size_t least = 2 + name.size() / 4;  // with this many changes it is another word
    std::string nearest;
    for (const std::string& other : names)
        if (const std::size_t slips = distance(other); slips < least && !isOther(other))
            least = slips, nearest = "; " + other + "?";
    return nearest;
}
