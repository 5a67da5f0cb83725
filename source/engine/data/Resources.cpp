#include "engine/data/Resources.h"

#include <set>

#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"

namespace fs = std::filesystem;

namespace {
fs::path content;
// The paths of all files. Some file systems find "Data" by the name "data"; this set does not.
std::set<std::string, std::less<>> files;

constexpr std::string_view TEXTS[] = {"", ".xml", ".json", ".txt"};
constexpr std::string_view PICTURES[] = {"", ".png", ".jpg"};

template <std::size_t N>
std::string Find(std::string_view path, const std::string_view (&endings)[N]) {
    for (std::string_view ending : endings) {
        std::string whole = std::string(path).append(ending);
        if (files.contains(whole)) return whole;
    }
    return "";
}

std::optional<std::string> Read(const std::string& path) {
    return path.empty() ? std::nullopt : Files::ReadWhole(content / path);
}
}  // namespace

void Resources::Open(const Surroundings& surroundings) {
    Close();
    content = surroundings.content;
    std::error_code error;
    for (fs::recursive_directory_iterator walk(content, error), end; !error && walk != end; walk.increment(error))
        if (walk->is_regular_file(error)) files.insert(walk->path().lexically_relative(content).generic_string());
    if (error && !content.empty()) Log::Error("The content cannot be read: {}", error.message());
}

void Resources::Close() {
    content.clear();
    files.clear();
}

bool Resources::Has(std::string_view path) { return !Find(path, TEXTS).empty() || !Find(path, PICTURES).empty(); }
std::optional<std::string> Resources::Text(std::string_view path) { return Read(Find(path, TEXTS)); }
std::optional<std::string> Resources::Bytes(std::string_view path) { return Read(Find(path, PICTURES)); }

fs::path Resources::File(std::string_view path) {
    return files.contains(path) ? content / std::string(path) : fs::path();
}

std::vector<std::string> Resources::Below(std::string_view folder) {
    const std::string start = folder.empty() || folder.ends_with('/') ? std::string(folder) : std::string(folder) + "/";
    std::vector<std::string> below;
    for (auto file = files.lower_bound(start); file != files.end() && file->starts_with(start); ++file)
        below.push_back(*file);
    return below;
}
