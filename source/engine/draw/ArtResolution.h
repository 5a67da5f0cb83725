#pragma once

#include <string>
#include <string_view>

/// Decides at which size pictures are kept in memory. Figures and grounds have files only in HD. If the game needs
/// their SD versions, the HD pictures are shrunk while they are loaded.
namespace ArtResolution {

/// Returns the path to read a picture or its description from. That is the path of the HD version if the SD version has
/// no file.
std::string SourcePath(std::string_view path);

/// Returns the size of a picture in memory as a fraction of its size in the file, for each side. The result for a path
/// never changes while the game runs.
float ScaleInMemory(std::string_view path);

}  // namespace ArtResolution
