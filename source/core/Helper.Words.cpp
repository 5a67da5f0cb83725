#include <cmath>

#include "core/Helper.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"

namespace Helper {

int round(float value) { return static_cast<int>(std::nearbyint(value)); }
int Int100(float value) { return round(value * 100); }

// ---- words

namespace {
std::string Stitch(const std::vector<std::string>& parts, std::string_view linkage) {
    std::string stitched;
    for (const std::string& part : parts) {
        if (!stitched.empty()) stitched += linkage;
        stitched += part;
    }
    return stitched;
}
std::string_view Linkage(bool withSpace) { return withSpace ? " " : ""; }
}  // namespace

std::vector<std::string> SplitBy(std::string_view value, std::string_view split) { return Text::Split(value, split); }
std::vector<std::string> SplitWithPredefinedSeperators(std::string_view value) { return SplitBy(value, "_"); }
std::vector<std::string> SplitBySpace(std::string_view value) { return SplitBy(value, " "); }

std::string SplitAndStitchString(std::string_view value, bool withSpace) {
    return Stitch(SplitWithPredefinedSeperators(value), Linkage(withSpace));
}
std::string SplitAndStitchString(std::string_view value, const std::vector<int>& ignoreIndexes, bool withSpace) {
    std::vector<std::string> parts = SplitWithPredefinedSeperators(value);
    for (const int index : ignoreIndexes) parts = RemoveAt(parts, index);
    return Stitch(parts, Linkage(withSpace));
}

// ---- preferences

bool SetPP(std::string_view key, bool isOn) {
    Preferences::Int(key, isOn ? 1 : 0);
    return isOn;
}
bool GetPP(std::string_view key, bool init) {
    if (!Preferences::Has(key)) SetPP(key, init);
    return Preferences::Int(key) == 1;
}

}  // namespace Helper
