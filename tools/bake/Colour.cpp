#include "Colour.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <sstream>

#include "Job.h"

namespace bake {
namespace {

/// A modifier mixes a colour with its target colour.
struct ColourModifier {
    const char* name;
    std::array<int, 3> target;  // red, green and blue, from 0 to 255
    double defaultStrength;     // the share of the target colour, from 0 to 1
};

/// Shades are mixed with plum instead of black, and lights with cream instead of white.
constexpr ColourModifier COLOUR_MODIFIERS[] = {
    {"dark", {0x3d, 0x2a, 0x5c}, 0.24}, {"light", {0xff, 0xf6, 0xdc}, 0.3}, {"ink", {0x23, 0x2b, 0x3c}, 0.72}};

}  // namespace

bool IsColour(const std::string& text) {
    return text.size() == 7 && text[0] == '#' &&
           text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
}

NamedValues ReadColours(const std::filesystem::path& file) {
    NamedValues colours;
    std::istringstream lines(ReadText(file));
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        number++;
        std::istringstream words(line);
        std::string name, value, extraWord;
        if (!(words >> name) || !std::islower(static_cast<unsigned char>(name[0]))) continue;  // a comment
        words >> value;
        if (!IsColour(value) || words >> extraWord)
            throw SourceError(file, number, "a colour needs a name and a value, such as: gold #f2c14e");
        if (!colours.emplace(name, value).second) throw SourceError(file, number, name + " is defined twice");
    }
    return colours;
}

/// Applies a modifier such as "dark", or "dark40" with a strength of 40 %. Returns an empty text if the modifier is
/// unknown or the colour is not one.
std::string ModifyColour(const std::string& colour, const std::string& modifier) {
    if (!IsColour(colour)) return "";
    for (auto& knownModifier : COLOUR_MODIFIERS) {
        const std::string modifierName = knownModifier.name,
                          strengthText = modifier.substr(std::min(modifierName.size(), modifier.size()));
        const bool isStrength = strengthText.find_first_not_of("0123456789") == std::string::npos;
        if (!modifier.starts_with(modifierName) || !isStrength) continue;

        const double strength = strengthText.empty() ? knownModifier.defaultStrength : std::stoi(strengthText) / 100.0;
        char text[8];
        std::array<int, 3> mixedChannels;
        for (int i = 0; i < 3; i++) {
            int channel = std::stoi(colour.substr(1 + 2 * i, 2), nullptr, 16);
            // "& 255" keeps two hexadecimal digits, even if the strength is above 100 %.
            mixedChannels[i] = int(std::lround(channel + (knownModifier.target[i] - channel) * strength)) & 255;
        }
        std::snprintf(text, sizeof text, "#%02x%02x%02x", mixedChannels[0], mixedChannels[1], mixedChannels[2]);
        return text;
    }
    return "";
}

}  // namespace bake
