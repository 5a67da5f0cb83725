#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace bake {

/// Colours by name, as "#rrggbb"; where a drawing takes them, numbers and words too. What is given to a <put> lies over
/// what holds outside, and that over Colours.txt.
using Colours = std::map<std::string, std::string>;

/// Is this "#rrggbb"?
bool IsColour(const std::string& text);

/// Reads a file of lines "name #rrggbb"; lines that begin otherwise are remarks.
Colours ReadColours(const std::filesystem::path& file);

/// The soft shade of a colour ("dark"), its light ("light") or the outline of scenery in that colour ("ink").
/// A number behind the word says how much, in percent: "dark40". Empty if there is no such change or colour.
std::string Changed(const std::string& colour, const std::string& change);

}  // namespace bake
