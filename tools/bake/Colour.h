#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace bake {

/// Colours by name, as "#rrggbb". In drawings they also contain numbers and words. Values given to a <put> take
/// precedence over those around it, and those over Colours.txt.
using NamedValues = std::map<std::string, std::string>;

/// Whether the text has the form "#rrggbb".
bool IsColour(const std::string& text);

/// Reads a file with lines of the form "name #rrggbb". Lines that do not begin with a small letter are comments.
NamedValues ReadColours(const std::filesystem::path& file);

/// Returns a darker colour ("dark"), a lighter one ("light"), or the outline colour for scenery in this colour ("ink").
/// A number after the word sets the strength in percent: "dark40". Returns an empty text for an unknown change or
/// colour.
std::string ModifyColour(const std::string& colour, const std::string& modifier);

}  // namespace bake
