#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct HostEnvironment;

/// Finds and reads the files that are shipped with the game, by their path in the content folder: "Data/GameData".
/// Names are case-sensitive on every machine.
namespace Resources {

void Open(const HostEnvironment& environment);
void Close();

/// Whether there is a file with this path. The file's ending may be left out if it is .xml, .json, .txt, .png or .jpg.
bool Has(std::string_view path);
/// Returns the text of an .xml, .json or .txt file, or nullopt if there is none. The ending may be left out.
std::optional<std::string> Text(std::string_view path);
/// Returns the bytes of any file, or nullopt if there is none. The ending may be left out if it is .png or .jpg.
std::optional<std::string> Bytes(std::string_view path);
/// Returns the file's path on the disk, for libraries that read files themselves. `path` must include the ending.
/// Returns an empty path if there is no such file.
std::filesystem::path PathOf(std::string_view path);
/// Returns the paths of all files in a folder and its subfolders, with their endings, in alphabetical order.
std::vector<std::string> FilesBelow(std::string_view folder);

}  // namespace Resources
