#pragma once

#include <string>
#include <string_view>

/// Decides at which size pictures are kept in memory. The pictures of characters, effects and the ground exist only
/// in HD, a high resolution. If the game needs the smaller SD version, it shrinks them while they are loaded.
namespace ArtResolution {

/// Returns the path, without the file's ending, from which the picture or collection `path` is loaded. If it exists
/// only in HD, this is `path` with "_HD" at its end. Otherwise it is `path` itself.
std::string SourcePath(std::string_view path);

/// Returns the factor by which a picture is shrunk while it is loaded: 0.5 halves its width and its height. The factor
/// of a path never changes while the game runs.
float ScaleInMemory(std::string_view path);

}  // namespace ArtResolution
