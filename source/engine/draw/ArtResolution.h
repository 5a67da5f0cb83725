#pragma once

#include <string>
#include <string_view>

/// Decides at which size pictures are kept in memory. The pictures of characters and grounds exist only in HD, a high
/// resolution. If the game needs the smaller SD version, it shrinks them while they are loaded.
namespace ArtResolution {

/// Returns the path of the files from which the picture at `path` is made. If it is an SD version without files of its
/// own, that is the path of the HD version.
std::string SourcePath(std::string_view path);

/// Returns the factor by which a picture is shrunk while it is loaded: 0.5 halves its width and its height. The factor
/// of a path never changes while the game runs.
float ScaleInMemory(std::string_view path);

}  // namespace ArtResolution
