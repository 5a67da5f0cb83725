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
/// How long the game waits at its start for an earlier instance that has closed its window but is still saving, and how
/// often it checks.
constexpr std::chrono::seconds FOLDER_LOCK_TIMEOUT{3};
constexpr std::chrono::milliseconds FOLDER_LOCK_RETRY_INTERVAL{50};
/// The ending of a file while it is being written.
constexpr const char* UNFINISHED_ENDING = ".unfinished";

fs::path savesFolder;  // if empty, files are kept in memory
std::map<std::string, std::string, std::less<>> filesInMemory;
int folderLock = -1;  // descriptor of the locked folder; the system unlocks it even if the game crashes
bool isLockedByOther = false;

/// Returns the name in its normal form, "LevelCachedTextures/Level 1.txt", or "" if the name is refused, for example
/// because it leads out of the folder.
std::string NormalName(std::string_view name) {
    if (name.find('\0') != name.npos || name.find('\\') != name.npos || name.find(':') != name.npos) return "";
    const fs::path path = fs::path(name).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == ".." || *path.begin() == "." || !path.has_filename())
        return "";
    return path.generic_string();
}

/// Writes the text to a file. With `syncToDisk` it waits until the text would survive a power failure.
bool WriteToDisk(const fs::path& path, std::string_view text, bool syncToDisk) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    while (!text.empty()) {
        const ssize_t writtenCount = write(file, text.data(), text.size());
        if (writtenCount < 0 && errno == EINTR) continue;  // a signal has interrupted it before it wrote anything
        if (writtenCount <= 0) break;
        text.remove_prefix(static_cast<std::size_t>(writtenCount));
    }
    const bool isComplete = text.empty() && (!syncToDisk || fsync(file) == 0);
    return close(file) == 0 && isComplete;
}

/// Writes a folder to the disk, so that the name of a new file survives a power failure.
void SyncFolder(const fs::path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return;
    fsync(file);
    close(file);
}
}  // namespace

/// Opens the folder for saved games, and locks it, so that two running instances of the game cannot overwrite each
/// other's files.
void Files::Open(const HostEnvironment& environment) {
    savesFolder = environment.saveFolder;
    if (savesFolder.empty()) return;
    std::error_code error;
    fs::create_directories(savesFolder, error);
    if (error) Log::Error("The folder for saved games cannot be made: {}", error.message());

    folderLock = open(savesFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const auto tryToLock = [] {
        const bool hasFailed = folderLock >= 0 && flock(folderLock, LOCK_EX | LOCK_NB) != 0;
        isLockedByOther = hasFailed && errno == EWOULDBLOCK;  // this error means that another instance has the lock
    };
    tryToLock();

    // The other instance may be about to end: it still saves for a moment after its window has closed. So try again
    // for a few seconds. Without a window, for example in tests, the game does not wait.
    int retriesLeft = environment.hasWindow ? FOLDER_LOCK_TIMEOUT / FOLDER_LOCK_RETRY_INTERVAL : 0;
    for (; isLockedByOther && retriesLeft > 0; --retriesLeft) {
        std::this_thread::sleep_for(FOLDER_LOCK_RETRY_INTERVAL);
        tryToLock();
    }
}

void Files::Close() {
    if (folderLock >= 0) close(folderLock);
    folderLock = -1;
    isLockedByOther = false;
    savesFolder.clear();
    filesInMemory.clear();
}

bool Files::AreLockedByOtherInstance() { return isLockedByOther; }

fs::path Files::PathOf(std::string_view name) {
    const std::string normalName = NormalName(name);
    return savesFolder.empty() || normalName.empty() ? fs::path() : savesFolder / normalName;
}

bool Files::Exists(std::string_view name) {
    const std::string normalName = NormalName(name);
    if (normalName.empty()) return false;
    if (savesFolder.empty()) return filesInMemory.contains(normalName);
    std::error_code error;
    return fs::is_regular_file(savesFolder / normalName, error);
}

std::optional<std::string> Files::Read(std::string_view name) {
    if (!Exists(name)) return {};
    const std::string normalName = NormalName(name);
    return savesFolder.empty() ? filesInMemory[normalName] : ReadWhole(savesFolder / normalName);
}

/// Returns the contents of a file. Logs an error and returns nullopt if it cannot be read.
std::optional<std::string> Files::ReadWhole(const fs::path& path) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(path, error);
    std::string text(error ? 0 : size, '\0');
    std::ifstream file(path, std::ios::binary);
    if (!error && file.read(text.data(), static_cast<std::streamsize>(size))) return text;
    Log::Error("\"{}\" cannot be read", path.filename().string());
    return {};
}

/// Writes a second file beside the old one and renames it at the end, so that a crash never leaves half a file.
bool Files::Write(std::string_view name, std::string_view text, bool syncToDisk) {
    const std::string normalName = NormalName(name);
    if (normalName.empty()) {
        Log::Error("\"{}\" is no name for a file", name);
        return false;
    }
    if (isLockedByOther) return false;  // another running instance of the game owns the files
    if (savesFolder.empty()) {
        filesInMemory[normalName] = text;  // tests keep their files in memory
        return true;
    }
    const fs::path path = savesFolder / normalName, unfinished = path.string() + UNFINISHED_ENDING;
    std::error_code error;
    fs::create_directories(path.parent_path(), error);
    if (WriteToDisk(unfinished, text, syncToDisk) && rename(unfinished.c_str(), path.c_str()) == 0) {
        if (syncToDisk) SyncFolder(path.parent_path());  // the new name must survive a power failure, too
        return true;
    }
    Log::Error("\"{}\" cannot be written: {}", name, std::strerror(errno));
    fs::remove(unfinished, error);
    return false;
}

bool Files::Delete(std::string_view name) {
    if (isLockedByOther || !Exists(name)) return false;
    const std::string normalName = NormalName(name);
    if (savesFolder.empty()) return filesInMemory.erase(normalName) > 0;
    std::error_code error;
    return fs::remove(savesFolder / normalName, error);
}

/// Renames a file, but never replaces another one: returns false if the new name is taken.
bool Files::Rename(std::string_view name, std::string_view newName) {
    if (isLockedByOther || !Exists(name)) return false;
    const std::string from = NormalName(name), to = NormalName(newName);
    const bool isNewNameUsable = !to.empty() && !Exists(newName);
    if (!isNewNameUsable) return false;
    if (savesFolder.empty()) {
        auto file = filesInMemory.extract(from);  // tests keep their files in memory
        file.key() = to;
        filesInMemory.insert(std::move(file));
        return true;
    }
    std::error_code error;
    fs::rename(savesFolder / from, savesFolder / to, error);
    if (error) Log::Error("\"{}\" cannot be renamed: {}", name, error.message());
    return !error;
}

std::optional<std::string> Files::ReadShipped(std::string_view name) { return Resources::Bytes(name); }
