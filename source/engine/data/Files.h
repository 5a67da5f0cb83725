#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct HostEnvironment;

/// Files that the game keeps between two starts: "GameSlot1.xml", "LevelCachedTextures/Level 1.txt". Names that lead
/// out of the folder are refused: such a file does not exist and cannot be written.
namespace Files {

void Open(const HostEnvironment& environment);
void Close();
/// Whether another copy of the game is running and uses the same folder. In that case this copy can only read the
/// files.
bool AreLockedByOtherInstance();

bool Exists(std::string_view name);
std::optional<std::string> Read(std::string_view name);
/// Writes a file. The old text is replaced completely or not at all, even if the game crashes meanwhile. Returns false
/// if that fails, and logs the reason unless `AreLockedByOtherInstance`. If `syncToDisk` is false, no frame waits for
/// the disk, but a power failure may lose the text. Use that for data that is easily made again.
bool Write(std::string_view name, std::string_view text, bool syncToDisk = true);
/// Returns false if there is no such file or it cannot be deleted.
bool Delete(std::string_view name);

/// Returns where the file is or would be on the disk. Empty if the name leads out of the folder, or if files are kept
/// in memory.
std::filesystem::path PathOf(std::string_view name);

/// Returns false if there is no such file, if the new name exists already, or if the renaming fails.
bool Rename(std::string_view name, std::string_view newName);

/// Reads any file of this machine at once. Returns nullopt and logs an error if it cannot be read.
std::optional<std::string> ReadWhole(const std::filesystem::path& path);
/// Reads a data file that is shipped with the game, by its full name: "version.txt".
std::optional<std::string> ReadShipped(std::string_view name);

}  // namespace Files
