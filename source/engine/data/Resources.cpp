#include "engine/data/Resources.h"

#include <set>

#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"

namespace fs = std::filesystem;

namespace {
fs::path contentFolder;
// The paths of all files. Some file systems find "Data" by the name "data"; this set does not.
std::set<std::string, std::less<>> shippedFiles;

constexpr std::string_view TEXT_ENDINGS[] = {"", ".xml", ".json", ".txt"};
constexpr std::string_view IMAGE_ENDINGS[] = {"", ".png", ".jpg"};

/// Returns the path with the first of these endings that leads to a file, or "".
template <std::size_t N>
std::string FindWithEnding(std::string_view path, const std::string_view (&endings)[N]) {
    for (std::string_view ending : endings) {
        std::string fullPath = std::string(path).append(ending);
        if (shippedFiles.contains(fullPath)) return fullPath;
    }
    return "";
}

std::optional<std::string> ReadIfFound(const std::string& path) {
    return path.empty() ? std::nullopt : Files::ReadWhole(contentFolder / path);
}
}  // namespace

/// Remembers the paths of all files in the content folder and its subfolders.
void Resources::Open(const HostEnvironment& environment) {
    Close();  // forgets the files of the previous folder
    contentFolder = environment.contentFolder;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(contentFolder, error), end; !error && entry != end;
         entry.increment(error))
        if (entry->is_regular_file(error))
            shippedFiles.insert(entry->path().lexically_relative(contentFolder).generic_string());
    if (error && !contentFolder.empty()) Log::Error("The content cannot be read: {}", error.message());
}

void Resources::Close() {
    contentFolder.clear();
    shippedFiles.clear();
}

bool Resources::Has(std::string_view path) {
    return !FindWithEnding(path, TEXT_ENDINGS).empty() || !FindWithEnding(path, IMAGE_ENDINGS).empty();
}
std::optional<std::string> Resources::Text(std::string_view path) {
    return ReadIfFound(FindWithEnding(path, TEXT_ENDINGS));
}
std::optional<std::string> Resources::Bytes(std::string_view path) {
    return ReadIfFound(FindWithEnding(path, IMAGE_ENDINGS));
}

fs::path Resources::PathOf(std::string_view path) {
    return shippedFiles.contains(path) ? contentFolder / std::string(path) : fs::path();
}

std::vector<std::string> Resources::FilesBelow(std::string_view folder) {
    const std::string prefix =
        folder.empty() || folder.ends_with('/') ? std::string(folder) : std::string(folder) + "/";
    std::vector<std::string> paths;
    // The set is sorted, so all paths with this prefix follow each other.
    for (auto file = shippedFiles.lower_bound(prefix); file != shippedFiles.end() && file->starts_with(prefix); ++file)
        paths.push_back(*file);
    return paths;
}
