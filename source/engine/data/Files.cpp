#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <fstream>
#include <map>
#include <thread>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"

namespace fs = std::filesystem;

namespace {
/// How long the game waits at its start for an earlier one that has closed its window but is still saving.
constexpr std::chrono::seconds TIME_TO_CLOSE{3};
constexpr std::chrono::milliseconds ASKS_AGAIN{50};
/// The ending of a file while it is being written.
constexpr const char* UNFINISHED = ".unfinished";

fs::path folder;  // if empty, files are kept in memory
std::map<std::string, std::string, std::less<>> memory;
int lock = -1;  // descriptor of the locked folder; the system unlocks it even if the game crashes
bool isTaken = false;

/// Returns the name in its normal form, "LevelCachedTextures/Level 1.txt", or "" if it leads out of the folder.
std::string Inside(std::string_view name) {
    if (name.find('\0') != name.npos || name.find('\\') != name.npos || name.find(':') != name.npos) return "";
    const fs::path path = fs::path(name).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == ".." || *path.begin() == "." || !path.has_filename())
        return "";
    return path.generic_string();
}

bool WriteWhole(const fs::path& path, std::string_view text, bool lasts) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    while (!text.empty()) {
        const ssize_t count = write(file, text.data(), text.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        text.remove_prefix(static_cast<std::size_t>(count));
    }
    const bool whole = text.empty() && (!lasts || fsync(file) == 0);
    return close(file) == 0 && whole;
}

/// Writes a folder to the disk, so that the name of a new file survives a power failure.
void WriteFolder(const fs::path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return;
    fsync(file);
    close(file);
}
}  // namespace

void Files::Open(const Surroundings& surroundings) {
    folder = surroundings.saves;
    if (folder.empty()) return;
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) Log::Error("The folder for saved games cannot be made: {}", error.message());
    lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const auto isHeld = [] { return lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
    int patience = surroundings.window ? TIME_TO_CLOSE / ASKS_AGAIN : 0;
    while ((isTaken = isHeld()) && patience-- > 0) std::this_thread::sleep_for(ASKS_AGAIN);
}

void Files::Close() {
    if (lock >= 0) close(lock);
    lock = -1;
    isTaken = false;
    folder.clear();
    memory.clear();
}

bool Files::AreTaken() { return isTaken; }

fs::path Files::PathOf(std::string_view name) {
    const std::string inside = Inside(name);
    return folder.empty() || inside.empty() ? fs::path() : folder / inside;
}

bool Files::Exists(std::string_view name) {
    const std::string inside = Inside(name);
    if (inside.empty()) return false;
    if (folder.empty()) return memory.contains(inside);
    std::error_code error;
    return fs::is_regular_file(folder / inside, error);
}

std::optional<std::string> Files::Read(std::string_view name) {
    if (!Exists(name)) return {};
    const std::string inside = Inside(name);
    return folder.empty() ? memory[inside] : ReadWhole(folder / inside);
}

std::optional<std::string> Files::ReadWhole(const fs::path& path) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(path, error);
    std::string text(error ? 0 : size, '\0');
    std::ifstream file(path, std::ios::binary);
    if (!error && file.read(text.data(), static_cast<std::streamsize>(size))) return text;
    Log::Error("\"{}\" cannot be read", path.filename().string());
    return {};
}

bool Files::Replace(std::string_view name, std::string_view text, bool lasts) {
    const std::string inside = Inside(name);
    if (inside.empty()) {
        Log::Error("\"{}\" is no name for a file", name);
        return false;
    }
    if (isTaken) return false;
    if (folder.empty()) {
        memory[inside] = text;
        return true;
    }
    const fs::path path = folder / inside, unfinished = path.string() + UNFINISHED;
    std::error_code error;
    fs::create_directories(path.parent_path(), error);
    if (WriteWhole(unfinished, text, lasts) && rename(unfinished.c_str(), path.c_str()) == 0) {
        if (lasts) WriteFolder(path.parent_path());
        return true;
    }
    Log::Error("\"{}\" cannot be written: {}", name, std::strerror(errno));
    fs::remove(unfinished, error);
    return false;
}

bool Files::Delete(std::string_view name) {
    if (isTaken || !Exists(name)) return false;
    const std::string inside = Inside(name);
    if (folder.empty()) return memory.erase(inside) > 0;
    std::error_code error;
    return fs::remove(folder / inside, error);
}

bool Files::Rename(std::string_view name, std::string_view newName) {
    const std::string from = Inside(name), to = Inside(newName);
    if (isTaken || !Exists(name) || to.empty() || Exists(newName)) return false;
    if (folder.empty()) {
        auto file = memory.extract(from);
        file.key() = to;
        memory.insert(std::move(file));
        return true;
    }
    std::error_code error;
    fs::rename(folder / from, folder / to, error);
    if (error) Log::Error("\"{}\" cannot be renamed: {}", name, error.message());
    return !error;
}

std::optional<std::string> Files::ReadShipped(std::string_view name) { return Resources::Bytes(name); }
