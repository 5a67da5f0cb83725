#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct HostEnvironment;

/// Files that the game keeps between two starts: "GameSlot1.xml", "LevelCachedTextures/Level 1.txt". Names that lead
/// out of the folder for saved games are refused: such a file does not exist and cannot be written.
namespace Files {

void Open(const HostEnvironment& environment);
void Close();
/// Whether the same game is already running in another process that uses the same folder. This process can then only
/// read the files.
bool AreLockedByOtherInstance();

bool Exists(std::string_view name);
std::optional<std::string> Read(std::string_view name);
/// Writes a file. An existing file is replaced completely or not at all, even if the game crashes meanwhile. Returns
/// false if that fails, and logs the reason unless `AreLockedByOtherInstance`. If `syncToDisk` is false, no frame waits
/// for the disk, but a power failure may lose the text. Use that for data that is easily made again.
bool Write(std::string_view name, std::string_view text, bool syncToDisk = true);
/// Deletes a file. Returns false if there is no such file or it cannot be deleted.
bool Delete(std::string_view name);

/// Returns where the file is or would be on the disk. Returns an empty path if the name leads out of the folder, or if
/// files are kept in memory.
std::filesystem::path PathOf(std::string_view name);

/// Renames a file. Returns false if there is no such file, if the new name exists already, or if renaming fails.
bool Rename(std::string_view name, std::string_view newName);

/// Reads a whole file from anywhere on this machine. Returns nullopt and logs an error if it cannot be read.
std::optional<std::string> ReadWhole(const std::filesystem::path& path);
/// Reads a file that is shipped with the game. Needs its full name: "version.txt".
std::optional<std::string> ReadShipped(std::string_view name);

}  // namespace Files
