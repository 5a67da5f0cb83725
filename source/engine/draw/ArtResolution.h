#pragma once

#include <string>
#include <string_view>

/// Decides at which size pictures are kept in memory. The pictures of characters, effects and the ground exist only
/// in HD, a high resolution. If the game needs the smaller SD version, it shrinks them while they are loaded.
namespace ArtResolution {

/// Returns the path of the file from which a picture is loaded, without the file's ending. Usually this is `path`
/// itself. If there is only a high-resolution file, "_HD" is added. Also works for collections of pictures.
std::string SourcePath(std::string_view path);

/// Returns the factor by which a picture is shrunk while it is loaded: 0.5 halves its width and its height. The factor
/// of a path never changes while the game runs.
float ScaleInMemory(std::string_view path);

}  // namespace ArtResolution
