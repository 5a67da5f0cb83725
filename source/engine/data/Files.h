#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct HostEnvironment;

/// Reads and writes files in the folder for saved games, by their name in this folder: "GameSlot1.xml",
/// "LevelCachedTextures/Level 1.txt". Names that lead out of the folder are refused: such a file does not exist and
/// cannot be written.
namespace Files {

void Open(const HostEnvironment& environment);
void Close();
/// Whether the game has been started twice, and the other instance uses the same folder. This instance can then read
/// files, but not change them.
bool AreLockedByOtherInstance();

bool Exists(std::string_view name);
std::optional<std::string> Read(std::string_view name);
/// Writes a file. An existing file is replaced completely or not at all, even if the game crashes meanwhile. Returns
/// false if the file cannot be written. If `syncToDisk` is true, waits until the text would survive a power failure.
/// Pass false for data that the game can easily create again, so that no frame has to wait for the disk.
bool Write(std::string_view name, std::string_view text, bool syncToDisk = true);
/// Deletes a file. Returns false if there is no such file or it cannot be deleted.
bool Delete(std::string_view name);

/// Returns the full path of a file in the folder for saved games, even if the file does not exist yet. Returns an empty
/// path if `name` leads out of this folder, or if saved games are only kept in memory.
std::filesystem::path PathOf(std::string_view name);

/// Renames a file. Returns false if there is no such file, if the new name exists already, or if renaming fails.
bool Rename(std::string_view name, std::string_view newName);

/// Reads a whole file from anywhere on this machine. Returns nullopt and logs an error if it cannot be read.
std::optional<std::string> ReadWhole(const std::filesystem::path& path);
/// Reads a file that is shipped with the game, such as "version.txt". Returns nullopt if there is no such file. Does
/// the same as `Resources::Bytes`.
std::optional<std::string> ReadShipped(std::string_view name);

}  // namespace Files
