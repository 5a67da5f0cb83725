/*
 * Rounds numbers, splits names at "_" and joins their parts again, and keeps on/off settings in
 * the preferences as 1 or 0. All splitting goes through `SplitBy`, and both forms of
 * `SplitAndStitchString` end in `Join`.
 */
#include <cmath>

#include "core/Helper.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"

namespace Helper {

/// Returns the nearest whole number. A value in the middle between two becomes the even one: 2.5 becomes 2.
int round(float value) { return static_cast<int>(std::nearbyint(value)); }
/// Returns a fraction in percent: 25 for 0.25.
int Int100(float fraction) { return round(fraction * 100); }

// ---- words

namespace {
std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string joined;
    for (const std::string& part : parts) {
        // Puts the separator only between parts, with none at the start or the end.
        if (!joined.empty()) joined += separator;
        joined += part;
    }
    return joined;
}
std::string_view Separator(bool withSpaces) { return withSpaces ? " " : ""; }
}  // namespace

std::vector<std::string> SplitBy(std::string_view text, std::string_view separators) {
    return Text::Split(text, separators);
}
std::vector<std::string> SplitWithPredefinedSeperators(std::string_view text) { return SplitBy(text, "_"); }
std::vector<std::string> SplitBySpace(std::string_view text) { return SplitBy(text, " "); }

std::string SplitAndStitchString(std::string_view text, bool withSpaces) {
    return Join(SplitWithPredefinedSeperators(text), Separator(withSpaces));
}
std::string SplitAndStitchString(std::string_view text, const std::vector<int>& ignoredParts, bool withSpaces) {
    std::vector<std::string> parts = SplitWithPredefinedSeperators(text);
    // The parts are removed one after the other, so each index refers to the shortened list. For
    // "A_B_C", {0, 1} removes "A" and then "C", which leaves "B".
    for (const int index : ignoredParts) parts = RemoveAt(parts, index);
    return Join(parts, Separator(withSpaces));
}

// ---- preferences

bool SetPP(std::string_view key, bool isOn) {
    Preferences::Int(key, isOn ? 1 : 0);
    return isOn;
}
bool GetPP(std::string_view key, bool defaultValue) {
    // Reading a missing key also writes it, so a different `defaultValue` in a later call has no
    // effect.
    if (!Preferences::Has(key)) SetPP(key, defaultValue);
    // Only a stored 1 counts as on; any other number is read as off.
    return Preferences::Int(key) == 1;
}

}  // namespace Helper
