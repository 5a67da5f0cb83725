#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace bake {

/// The values that a drawing can use by name: colours in the form "#rrggbb", numbers and words. If a name has several
/// values, those of a <put>, an element that inserts another drawing, take precedence over the values around the <put>.
/// The colours of Colours.txt come last.
using NamedValues = std::map<std::string, std::string>;

/// Whether the text has the form "#rrggbb".
bool IsColour(const std::string& text);

/// Reads a file with lines of the form "name #rrggbb". Lines whose first word does not begin with a small letter are
/// comments. Throws a SourceError if another line has a different form, or if a name appears twice.
NamedValues ReadColours(const std::filesystem::path& file);

/// Returns a darker colour for the modifier "dark", a lighter one for "light", and the outline colour for scenery in
/// this colour for "ink". A number after the modifier sets its strength in percent: "dark40". Returns an empty text if
/// the modifier is unknown or the colour is not one.
std::string ModifyColour(const std::string& colour, const std::string& modifier);

}  // namespace bake
