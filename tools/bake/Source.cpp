/*
 * Parses XML files once and keeps them in memory for finding elements by id and reporting mistakes
 * by line. A SourceFile holds its text beside the parsed document, because LineAt counts line
 * breaks in it. Both Open functions go through OpenIfExists, which fills a shared map under a
 * lock, and differ only in the error they throw.
 */
#include "Source.h"

#include <algorithm>
#include <cstring>

namespace fs = std::filesystem;

namespace bake {

SourceFile::SourceFile(const fs::path& path) : path(path), text(ReadText(path)) {
    // `load_buffer` parses a copy, so `text` stays unchanged for LineAt.
    auto parseResult = document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata);
    if (!parseResult) throw SourceError(path, LineAt(parseResult.offset), parseResult.description());
    // The id of a <put> is that of the element to insert, not its own.
    // `find_node` visits all elements, because the function never returns true.
    document.find_node([&](pugi::xml_node node) {
        // If an id occurs twice, `emplace` keeps the first element.
        if (auto id = node.attribute("id"); id && std::strcmp(node.name(), "put")) nodesById.emplace(id.value(), node);
        return false;
    });
}

pugi::xml_node SourceFile::Find(const std::string& id) const {
    const auto found = nodesById.find(id);
    return found == nodesById.end() ? pugi::xml_node() : found->second;
}

std::set<std::string> SourceFile::TopLevelIds() const {
    std::set<std::string> ids;
    for (auto node : Root().children()) {
        if (auto id = node.attribute("id")) ids.insert(id.value());
    }
    return ids;
}

SourceError SourceFile::ErrorAt(pugi::xml_node node, const std::string& message) const {
    return SourceError(path, LineAt(node.offset_debug()), message);
}

int SourceFile::LineAt(std::ptrdiff_t offset) const {
    offset = std::clamp<std::ptrdiff_t>(offset, 0, std::ptrdiff_t(text.size()));
    return 1 + int(std::count(text.begin(), text.begin() + offset, '\n'));
}

SourceCache::SourceCache(const Folders& folders)
    : palette(ReadColours(folders.content / "art" / "Colours.txt")), folder(folders.content / "art") {}

const SourceFile& SourceCache::Open(const std::string& name, const SourceFile& referringFile,
                                    pugi::xml_node referringNode) {
    if (const SourceFile* file = OpenIfExists(name)) return *file;
    throw referringFile.ErrorAt(referringNode, "no file " + name);
}

const SourceFile& SourceCache::Open(const std::string& name) {
    if (const SourceFile* file = OpenIfExists(name)) return *file;
    throw SourceError(folder / name, 0, "cannot be read");
}

const SourceFile* SourceCache::OpenIfExists(const std::string& name) {
    std::lock_guard lock(mutex);
    // A missing file leaves a null entry, so the next call looks for it again. The map holds
    // pointers, so returned files stay in place when it grows.
    auto& file = files[name];
    if (!file && fs::is_regular_file(folder / name)) file = std::make_unique<SourceFile>(folder / name);
    return file.get();
}

}  // namespace bake
