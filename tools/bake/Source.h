#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>

#include "Colour.h"
#include "Job.h"

namespace bake {

/// One read XML file with the means to name a line in it.
class SourceFile {
public:
    explicit SourceFile(const std::filesystem::path& path);

    pugi::xml_node Root() const { return document.document_element(); }
    /// The element with this id, or none. A <put> names what it inserts, not itself.
    pugi::xml_node Find(const std::string& id) const;
    /// Of what stands at the top of the file.
    std::set<std::string> Ids() const;
    SourceError Fault(pugi::xml_node at, const std::string& message) const;
    std::string Name() const { return path.filename().string(); }

private:
    int LineAt(std::ptrdiff_t offset) const;

    std::filesystem::path path;
    std::string text;
    pugi::xml_document document;
    std::map<std::string, pugi::xml_node, std::less<>> byId;
};

/// The sources below content/art/ that one drawing needs, each read once. Many threads may ask.
class Library {
public:
    explicit Library(const Folders& folders);

    /// Throws a fault at `asker` when there is no such file.
    const SourceFile& Open(const std::string& name, const SourceFile& askingFile, pugi::xml_node asker);
    const SourceFile& Open(const std::string& name);

    const Colours palette;

private:
    /// None if there is no such file.
    const SourceFile* Find(const std::string& name);

    std::filesystem::path folder;
    std::mutex guard;
    std::map<std::string, std::unique_ptr<SourceFile>> files;
};

}  // namespace bake
