#pragma once

#include <string>
#include <string_view>

/// Decides at which size pictures are kept in memory. Figures and grounds are baked only as fine pictures, which have a
/// high resolution. If plain ones are needed, the fine ones are shrunk while they are loaded.
namespace ArtResolution {

/// Returns the path to read a picture or its description from. That is the path of the fine version if the plain
/// version has no file.
std::string SourcePath(std::string_view path);

/// Returns the size of a picture in memory as a fraction of its size in the file, for each side. The result for a path
/// never changes while the game runs.
float ScaleInMemory(std::string_view path);

}  // namespace ArtResolution
