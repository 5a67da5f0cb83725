#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace bake {

/// The values that a drawing can use by name: colours in the form "#rrggbb", numbers and words. Values given to a <put>
/// take precedence over those around it, and those over the colours of Colours.txt.
using NamedValues = std::map<std::string, std::string>;

/// Whether the text has the form "#rrggbb".
bool IsColour(const std::string& text);

/// Reads a file with lines of the form "name #rrggbb". Lines that do not begin with a small letter are comments.
NamedValues ReadColours(const std::filesystem::path& file);

/// Returns a darker colour for the modifier "dark", a lighter one for "light", and the outline colour for scenery in
/// this colour for "ink". A number after the modifier sets its strength in percent: "dark40". Returns an empty text if
/// the modifier is unknown or the colour is not one.
std::string ModifyColour(const std::string& colour, const std::string& modifier);

}  // namespace bake
