#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct HostEnvironment;

/// Finds and reads the files that are shipped with the game, by their path below the content folder: "Data/GameData".
/// Names are case-sensitive on every machine. Object templates are loaded by `Templates`, pictures by engine/draw,
/// sounds by engine/sound.
namespace Resources {

void Open(const HostEnvironment& environment);
void Close();

/// Whether there is a file with this path. The ending may be left out for texts and pictures.
bool Has(std::string_view path);
/// Returns the text of an .xml, .json or .txt file. The ending may be left out.
std::optional<std::string> Text(std::string_view path);
/// Returns the bytes of any file. For pictures the ending may be left out.
std::optional<std::string> Bytes(std::string_view path);
/// Returns where the file is on the disk, for libraries that read it themselves. Returns an empty path if there is no
/// such file.
std::filesystem::path PathOf(std::string_view path);
/// Returns the paths of all files in a folder and its subfolders, with their endings, in alphabetical order.
std::vector<std::string> FilesBelow(std::string_view folder);

}  // namespace Resources
