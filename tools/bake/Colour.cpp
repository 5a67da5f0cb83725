#include "Colour.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <sstream>

#include "Job.h"

namespace bake {
namespace {

struct Change {
    const char* word;
    std::array<int, 3> towards;
    double share;
};

/// Shades are mixed with plum instead of black, and lights with cream instead of white.
constexpr Change CHANGES[] = {
    {"dark", {0x3d, 0x2a, 0x5c}, 0.24}, {"light", {0xff, 0xf6, 0xdc}, 0.3}, {"ink", {0x23, 0x2b, 0x3c}, 0.72}};

}  // namespace

bool IsColour(const std::string& text) {
    return text.size() == 7 && text[0] == '#' &&
           text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
}

Colours ReadColours(const std::filesystem::path& file) {
    Colours colours;
    std::istringstream lines(ReadText(file));
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        number++;
        std::istringstream words(line);
        std::string name, value, more;
        if (!(words >> name) || !std::islower(static_cast<unsigned char>(name[0]))) continue;
        words >> value;
        if (!IsColour(value) || words >> more) throw SourceError(file, number, "expected: name #rrggbb");
        if (!colours.emplace(name, value).second) throw SourceError(file, number, name + " is defined twice");
    }
    return colours;
}

std::string Changed(const std::string& colour, const std::string& change) {
    if (!IsColour(colour)) return "";
    for (auto& kind : CHANGES) {
        const std::string word = kind.word, amount = change.substr(std::min(word.size(), change.size()));
        if (change.compare(0, word.size(), word) || amount.find_first_not_of("0123456789") != std::string::npos)
            continue;
        const double share = amount.empty() ? kind.share : std::stoi(amount) / 100.0;
        char text[8];
        std::array<int, 3> mixed;
        for (int i = 0; i < 3; i++) {
            int part = std::stoi(colour.substr(1 + 2 * i, 2), nullptr, 16);
            mixed[i] = int(std::lround(part + (kind.towards[i] - part) * share)) & 255;
        }
        std::snprintf(text, sizeof text, "#%02x%02x%02x", mixed[0], mixed[1], mixed[2]);
        return text;
    }
    return "";
}

}  // namespace bake
