#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Surroundings;

/// What the game ships with, by path below the content folder: "Data/GameData". Names are exact to the letter on every
/// machine. Object templates come from `Templates`, pictures from the drawing room, sounds from the sound room.
namespace Resources {

void Open(const Surroundings& surroundings);
void Close();

/// With its ending, or without it for a text or a picture.
bool Has(std::string_view path);
/// The text of an .xml, .json or .txt file; the ending may be left out.
std::optional<std::string> Text(std::string_view path);
/// The bytes of any file; of a picture the ending may be left out.
std::optional<std::string> Bytes(std::string_view path);
/// Where the file lies, for libraries that read it themselves; empty if there is none.
std::filesystem::path File(std::string_view path);
/// The paths of all files in a folder and below it, with their endings, in the order of the alphabet.
std::vector<std::string> Below(std::string_view folder);

}  // namespace Resources
