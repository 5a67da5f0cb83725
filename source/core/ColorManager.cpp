/*
 * Looks up a colour's hexadecimal text in the list from the scene and returns it as a `Color` or
 * as markup. Both getters go through `Find` and read `hexCode` at each call, so they do not depend
 * on `UpdateColor`, which only refreshes the `color` field of the entries.
 */
#include "core/ColorManager.h"

#include <algorithm>
#include <cctype>

#include "core/Helper.h"

DESCRIBED_BEHAVIOUR(ColorManager);

namespace {
constexpr Color WHITE;
}

/// Returns the last entry if a colour is listed twice.
const ColorPair* ColorManager::Find(ColorName colorName) const {
    const auto lastMatch = std::find_if(colorPairs.rbegin(), colorPairs.rend(),
                                        [colorName](const ColorPair& pair) { return pair.colorName == colorName; });
    return lastMatch == colorPairs.rend() ? nullptr : &*lastMatch;
}

Color ColorManager::GetColorFor(ColorName colorName) const {
    const ColorPair* pair = Find(colorName);
    return pair ? HexToColor(pair->hexCode) : WHITE;
}

std::string ColorManager::GetHexColorFor(ColorName colorName) const {
    const ColorPair* pair = Find(colorName);
    // A colour that is not listed gives "[]" here, not the markup for white.
    return "[" + (pair ? pair->hexCode : "") + "]";
}

Color ColorManager::HexToColor(std::string_view hex) {
    constexpr std::size_t DIGIT_COUNT = 6;
    const auto isDigit = [](unsigned char digit) { return std::isxdigit(digit) != 0; };
    // The check comes first because `Helper::HexToColor` reports no errors: it counts missing
    // digits as 0.
    if (hex.size() == DIGIT_COUNT && std::all_of(hex.begin(), hex.end(), isDigit)) return Helper::HexToColor(hex);
    Log::Error("\"{}\" is no colour", hex);
    return WHITE;
}

std::string ColorManager::ColorToHex(const Color& color) { return Helper::ColorToHex(color); }

void ColorManager::UpdateColor() {
    for (ColorPair& pair : colorPairs) pair.color = HexToColor(pair.hexCode);
}
