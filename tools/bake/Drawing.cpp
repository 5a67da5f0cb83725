#include "Drawing.h"

#include <algorithm>

#include "Writer.h"

namespace fs = std::filesystem;

namespace bake {

struct Drawing::Source {
    Source(const Folders& folders, const std::string& file) : library(folders), file(library.Open(file)) {}

    Library library;
    const SourceFile& file;
};

Drawing::Drawing(const Folders& folders, const fs::path& file)
    : source(std::make_shared<Source>(folders, file.generic_string())) {}

pugi::xml_node Drawing::Root() const { return source->file.Root(); }

pugi::xml_node Drawing::Find(const std::string& id) const {
    if (auto node = source->file.Find(id)) return node;
    throw Fault(Root(), "no element \"" + id + "\"");
}

std::string Drawing::Element(pugi::xml_node element, const Colours& colours, Turn turn) const {
    if (element == Root()) return Children(element, colours, turn);
    Writer writer(source->library, source->file);
    writer.Node(element, {source->file, colours, turn});
    return writer.Take();
}

std::string Drawing::Children(pugi::xml_node element, const Colours& colours, Turn turn) const {
    Writer writer(source->library, source->file);
    writer.Children(element, {source->file, colours, turn});
    return writer.Take();
}

std::string Drawing::Wearing(const std::string& from, const std::string& id, const Colours& colours) const {
    const SourceFile& other = source->library.Open(from, source->file, Root());
    Writer writer(source->library, source->file);
    writer.Node(other.Find(id), {other, colours, {}});
    return writer.Take();
}

std::string Drawing::Colour(pugi::xml_node at, const std::string& text, const Colours& colours) const {
    return Writer(source->library, source->file).Resolved(at, text, {source->file, colours, {}});
}

SourceError Drawing::Fault(pugi::xml_node at, const std::string& message) const {
    return source->file.Fault(at, message);
}

double Drawing::Number(pugi::xml_node at, const char* attribute) const {
    const std::string text = Text(at, attribute);
    if (auto number = NumberIn(text)) return *number;
    throw Fault(at, std::string(attribute) + "=\"" + text + "\" is not a number");
}

double Drawing::Number(pugi::xml_node at, const char* attribute, double other) const {
    return at.attribute(attribute) ? Number(at, attribute) : other;
}

std::string Drawing::Text(pugi::xml_node at, const char* attribute) const {
    if (!at.attribute(attribute)) throw Fault(at, std::string(at.name()) + " needs " + attribute);
    return at.attribute(attribute).value();
}

namespace {
/// Reads a file without its XML comments.
std::string ReadWithoutComments(const fs::path& file) {
    std::string text = ReadText(file);
    for (std::size_t start; (start = text.find("<!--")) != text.npos;) {
        const std::size_t end = text.find("-->", start);
        text.erase(start, end == text.npos ? end : end + 3 - start);
    }
    return text;
}
}  // namespace

std::vector<fs::path> DrawingInputs::operator()(const fs::path& file) {
    std::vector<fs::path> inputs = {art / "Colours.txt", art / file};
    for (std::size_t i = 1; i < inputs.size(); i++) {
        for (auto& next : NamedIn(inputs[i]))
            if (std::find(inputs.begin(), inputs.end(), next) == inputs.end()) inputs.push_back(next);
    }
    return inputs;
}

const std::vector<fs::path>& DrawingInputs::NamedIn(const fs::path& file) {
    auto [known, isNew] = named.try_emplace(file);
    std::vector<fs::path>& files = known->second;
    std::error_code missing;
    if (!isNew || !fs::is_regular_file(file, missing)) return files;
    const std::string text = ReadWithoutComments(file), start = "from=";
    if (text.find("<each ") != std::string::npos) files = FilesBelow(art / "figures", ".xml");
    for (std::size_t at = 0; (at = text.find(start, at)) != std::string::npos;) {
        at += start.size();
        const std::size_t end = text.find(text[at], at + 1);  // either kind of quotation mark
        if (end == std::string::npos) break;
        files.push_back(art / text.substr(at + 1, end - at - 1));
    }
    return files;
}

}  // namespace bake
