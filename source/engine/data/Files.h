#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

struct Surroundings;

/// Files that the game keeps from one start to the next: "GameSlot1.xml", "LevelCachedTextures/Level 1.txt".
/// A name may not lead out of the folder; such a file does not exist and cannot be written.
namespace Files {

void Open(const Surroundings& surroundings);
void Close();
/// Another copy of the game runs and keeps its files here. This one can only read them.
bool AreTaken();

bool Exists(std::string_view name);
std::optional<std::string> Read(std::string_view name);
/// The new text takes the place of the old one whole or not at all, whatever happens meanwhile. False, and a line in
/// the log, if it could not be written. What is easily made anew need not last through a power failure: then no frame
/// waits for the disk.
bool Replace(std::string_view name, std::string_view text, bool lasts = true);
/// False if there was no such file.
bool Delete(std::string_view name);

/// Where it lies, or would lie. Empty if the name leads out of the folder, or if files live in memory.
std::filesystem::path PathOf(std::string_view name);

/// False if there was no such file, or if there is one with the new name already.
bool Rename(std::string_view name, std::string_view newName);

/// Any file of this machine, at one go. None, and a line in the log, if it cannot be read.
std::optional<std::string> ReadWhole(const std::filesystem::path& path);
/// A data file that was shipped with the game, by its whole name: "version.txt".
std::optional<std::string> ReadShipped(std::string_view name);

}  // namespace Files
