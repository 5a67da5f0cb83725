#pragma once
#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>

#include "Colour.h"
#include "Job.h"

namespace bake {

/// An XML file in memory. Errors in the file can be reported with the line of an element.
class SourceFile {
public:
    /// Reads the file. Throws an error if the file cannot be read or is not valid XML.
    explicit SourceFile(const std::filesystem::path& path);

    pugi::xml_node Root() const { return document.document_element(); }
    /// Returns the element with this id, or an empty node. Skips <put> elements, because their id is that of the
    /// element to insert.
    pugi::xml_node Find(const std::string& id) const;
    /// Returns the ids of the top-level elements.
    std::set<std::string> TopLevelIds() const;
    /// Returns an error with the line of the element, to be thrown.
    SourceError ErrorAt(pugi::xml_node node, const std::string& message) const;
    std::string FileName() const { return path.filename().string(); }

private:
    /// Returns the number of the line that contains this position in the text.
    int LineAt(std::ptrdiff_t offset) const;

    std::filesystem::path path;
    std::string text;
    pugi::xml_document document;
    std::map<std::string, pugi::xml_node, std::less<>> nodesById;
};

/// Reads the files below content/art/ that a drawing uses, and keeps them in memory. Thread-safe.
class SourceCache {
public:
    explicit SourceCache(const Folders& folders);

    /// Returns a file below content/art/. If it does not exist, throws a SourceError at the line of the element that
    /// refers to it.
    const SourceFile& Open(const std::string& name, const SourceFile& referringFile, pugi::xml_node referringNode);
    /// Does the same for a file to which no element refers. Then the error only names the file.
    const SourceFile& Open(const std::string& name);

    const NamedValues palette;  // the colours of Colours.txt

private:
    /// Returns null if the file does not exist.
    const SourceFile* OpenIfExists(const std::string& name);

    std::filesystem::path folder;
    std::mutex mutex;
    std::map<std::string, std::unique_ptr<SourceFile>> files;
};

}  // namespace bake
