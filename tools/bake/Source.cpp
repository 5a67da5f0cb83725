#include "Source.h"

#include <algorithm>
#include <cstring>

namespace fs = std::filesystem;

namespace bake {

SourceFile::SourceFile(const fs::path& path) : path(path), text(ReadText(path)) {
    auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata);
    if (!result) throw SourceError(path, LineAt(result.offset), result.description());
    document.find_node([&](pugi::xml_node node) {
        if (auto id = node.attribute("id"); id && std::strcmp(node.name(), "put")) byId.emplace(id.value(), node);
        return false;
    });
}

pugi::xml_node SourceFile::Find(const std::string& id) const {
    const auto found = byId.find(id);
    return found == byId.end() ? pugi::xml_node() : found->second;
}

std::set<std::string> SourceFile::Ids() const {
    std::set<std::string> ids;
    for (auto node : Root().children()) {
        if (auto id = node.attribute("id")) ids.insert(id.value());
    }
    return ids;
}

SourceError SourceFile::Fault(pugi::xml_node at, const std::string& message) const {
    return SourceError(path, LineAt(at.offset_debug()), message);
}

int SourceFile::LineAt(std::ptrdiff_t offset) const {
    offset = std::clamp<std::ptrdiff_t>(offset, 0, std::ptrdiff_t(text.size()));
    return 1 + int(std::count(text.begin(), text.begin() + offset, '\n'));
}

Library::Library(const Folders& folders)
    : palette(ReadColours(folders.content / "art" / "Colours.txt")), folder(folders.content / "art") {}

const SourceFile& Library::Open(const std::string& name, const SourceFile& askingFile, pugi::xml_node asker) {
    if (const SourceFile* file = Find(name)) return *file;
    throw askingFile.Fault(asker, "no file " + name);
}

const SourceFile& Library::Open(const std::string& name) {
    if (const SourceFile* file = Find(name)) return *file;
    throw SourceError(folder / name, 0, "cannot be read");
}

const SourceFile* Library::Find(const std::string& name) {
    std::lock_guard lock(guard);
    auto& file = files[name];
    if (!file && fs::is_regular_file(folder / name)) file = std::make_unique<SourceFile>(folder / name);
    return file.get();
}

}  // namespace bake
