#include "Drawing.h"

#include <algorithm>

#include "SvgWriter.h"

namespace fs = std::filesystem;

namespace bake {

/// The file of the drawing, and the cache of all files that the drawing uses.
struct Drawing::Source {
    Source(const Folders& folders, const std::string& file) : sourceCache(folders), file(sourceCache.Open(file)) {}

    SourceCache sourceCache;
    const SourceFile& file;
};

Drawing::Drawing(const Folders& folders, const fs::path& file)
    : source(std::make_shared<Source>(folders, file.generic_string())) {}

pugi::xml_node Drawing::Root() const { return source->file.Root(); }

pugi::xml_node Drawing::Find(const std::string& id) const {
    if (auto node = source->file.Find(id)) return node;
    throw ErrorAt(Root(), "no element \"" + id + "\"");
}

std::string Drawing::ToSvg(pugi::xml_node element, const NamedValues& values, LinearTransform transform) const {
    if (element == Root()) return ChildrenToSvg(element, values, transform);
    SvgWriter writer(source->sourceCache, source->file);
    writer.WriteNode(element, {source->file, values, transform});
    return writer.TakeSvg();
}

std::string Drawing::ChildrenToSvg(pugi::xml_node element, const NamedValues& values, LinearTransform transform) const {
    SvgWriter writer(source->sourceCache, source->file);
    writer.WriteChildren(element, {source->file, values, transform});
    return writer.TakeSvg();
}

/// Converts an element of another file. Elements of this drawing fill the slots.
std::string Drawing::ElementOfFileToSvg(const std::string& file, const std::string& id,
                                        const NamedValues& values) const {
    const SourceFile& otherFile = source->sourceCache.Open(file, source->file, Root());
    SvgWriter writer(source->sourceCache, source->file);
    writer.WriteNode(otherFile.Find(id), {otherFile, values, {}});
    return writer.TakeSvg();
}

std::string Drawing::ResolveValues(pugi::xml_node node, const std::string& text, const NamedValues& values) const {
    return SvgWriter(source->sourceCache, source->file).Resolve(node, text, {source->file, values, {}});
}

SourceError Drawing::ErrorAt(pugi::xml_node node, const std::string& message) const {
    return source->file.ErrorAt(node, message);
}

double Drawing::Number(pugi::xml_node node, const char* attribute) const {
    const std::string text = Text(node, attribute);
    if (auto number = ParseNumber(text)) return *number;
    throw ErrorAt(node, std::string(attribute) + "=\"" + text + "\" is not a number");
}

double Drawing::Number(pugi::xml_node node, const char* attribute, double defaultValue) const {
    return node.attribute(attribute) ? Number(node, attribute) : defaultValue;
}

std::string Drawing::Text(pugi::xml_node node, const char* attribute) const {
    if (!node.attribute(attribute)) throw ErrorAt(node, std::string(node.name()) + " needs " + attribute);
    return node.attribute(attribute).value();
}

namespace {
/// Reads a file without its XML comments, which may contain elements that are not in use.
std::string ReadWithoutComments(const fs::path& file) {
    std::string text = ReadText(file);
    for (std::size_t start; (start = text.find("<!--")) != text.npos;) {
        const std::size_t end = text.find("-->", start);
        text.erase(start, end == text.npos ? end : end + 3 - start);
    }
    return text;
}
}  // namespace

/// Returns the file, Colours.txt, and all files that the file names, directly or through others.
std::vector<fs::path> DrawingInputs::operator()(const fs::path& file) {
    std::vector<fs::path> inputs = {art / "Colours.txt", art / file};
    for (std::size_t i = 1; i < inputs.size(); i++) {  // `inputs` grows in this loop; Colours.txt names no files
        for (auto& namedFile : FilesNamedIn(inputs[i]))
            if (std::find(inputs.begin(), inputs.end(), namedFile) == inputs.end()) inputs.push_back(namedFile);
    }
    return inputs;
}

/// Returns the files that a file names with from="..". The result can contain paths that do not exist, because some
/// elements have a from="..." with another meaning, such as an angle.
const std::vector<fs::path>& DrawingInputs::FilesNamedIn(const fs::path& file) {
    auto [entry, isNew] = namedFiles.try_emplace(file);
    std::vector<fs::path>& files = entry->second;
    std::error_code ignoredError;
    if (!isNew || !fs::is_regular_file(file, ignoredError)) return files;
    const std::string text = ReadWithoutComments(file), attributeStart = "from=";
    if (text.find("<each ") != std::string::npos)
        files = FilesBelow(art / "figures", ".xml");  // <each> uses all figures
    for (std::size_t position = 0; (position = text.find(attributeStart, position)) != std::string::npos;) {
        position += attributeStart.size();
        const std::size_t end = text.find(text[position], position + 1);  // either kind of quotation mark
        if (end == std::string::npos) break;
        files.push_back(art / text.substr(position + 1, end - position - 1));
    }
    return files;
}

}  // namespace bake
