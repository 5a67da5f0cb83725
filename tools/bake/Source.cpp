#include "Source.h"

#include <algorithm>
#include <cstring>

namespace fs = std::filesystem;

namespace bake {

SourceFile::SourceFile(const fs::path& path) : path(path), text(ReadText(path)) {
    auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata);
    if (!result) throw SourceError(path, LineAt(result.offset), result.description());
}

pugi::xml_node SourceFile::Find(const std::string& id) const {
    return document.find_node(
        [&](pugi::xml_node node) { return id == node.attribute("id").value() && std::strcmp(node.name(), "put"); });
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
    if (!fs::is_regular_file(folder / name)) throw askingFile.Fault(asker, "no file " + name);
    return Open(name);
}

const SourceFile& Library::Open(const std::string& name) {
    auto& file = files[name];
    if (!file) file = std::make_unique<SourceFile>(folder / name);
    return *file;
}

}  // namespace bake
