#include "ContentReader.h"

#include <algorithm>
#include <cstring>
#include <sstream>

#include "Hash.h"
#include "Source.h"
#include "engine/data/Nearest.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// How many templates can inherit from each other in a chain. Longer chains are circular.
constexpr std::size_t MAX_TEMPLATE_DEPTH = 32;

/// Adds ORIGIN_ATTRIBUTE to all elements below a node. `position` and `line` are those of the previous element in
/// `text`. Lines are counted from there, so that each line is counted only once.
void AddOrigins(pugi::xml_node node, const std::string& file, const std::string& text, std::ptrdiff_t& position,
                int& line) {
    for (auto child : node.children()) {
        if (child.type() != pugi::node_element) continue;
        const std::ptrdiff_t offset = child.offset_debug();
        line += int(std::count(text.begin() + position, text.begin() + offset, '\n'));
        position = offset;
        child.append_attribute(ORIGIN_ATTRIBUTE) = (file + ":" + std::to_string(line)).c_str();
        AddOrigins(child, file, text, position, line);
    }
}

void RemoveOrigins(pugi::xml_node node) {
    node.remove_attribute(ORIGIN_ATTRIBUTE);
    for (auto child : node.children()) RemoveOrigins(child);
}

/// Returns the document with one element per line, so that FindOrigin can find the element of a line.
std::string FormatXml(const pugi::xml_document& document) {
    std::ostringstream text;
    document.save(text, "", pugi::format_default | pugi::format_no_declaration);
    return text.str();
}

/// Returns the functions that build the records. The keys are the files of the records.
std::map<std::string, RecordBuilder>& RecordBuilders() {
    static std::map<std::string, RecordBuilder> builders;
    return builders;
}

/// Whether this element of a template is the behaviour that controls the character.
bool IsMainBehaviour(pugi::xml_node node) {
    static const std::set<std::string> MAIN_BEHAVIOURS = {"PlayerController",    "SummonerController",
                                                          "UnitController",      "EnemyController",
                                                          "EnemyTrapController", "TrollTrapController"};
    return MAIN_BEHAVIOURS.count(node.name());
}

}  // namespace

/// Returns the root element of an XML file, or an empty node if there is no such file. Reads each file only once.
pugi::xml_node ContentReader::Root(const std::string& file) {
    if (const auto cachedFile = files.find(file); cachedFile != files.end())
        return cachedFile->second.document_element();
    if (!HasFile(file)) return {};
    const std::string text = ReadText(folder / file);
    pugi::xml_document& document = files[file];
    const bool isValid = document.load_buffer(text.data(), text.size());
    if (!isValid) SourceFile{folder / file};  // reads the file again, and throws an error with the line
    std::ptrdiff_t position = 0;
    int line = 1;
    AddOrigins(document, file, text, position, line);
    return document.document_element();
}

/// Returns an error with the place where the element was written. If that is not known, the element around it counts.
SourceError ContentReader::ErrorAt(pugi::xml_node node, const std::string& message) const {
    while (node && !node.attribute(ORIGIN_ATTRIBUTE)) node = node.parent();
    const std::string origin = node.attribute(ORIGIN_ATTRIBUTE).value();
    const auto colon = origin.rfind(':');
    if (colon == origin.npos) return SourceError(folder, 0, message);
    return SourceError(folder / origin.substr(0, colon), std::atoi(origin.c_str() + colon + 1), message);
}

bool ContentReader::HasFileEndingWith(const std::string& subfolder, const std::string& lastWord) const {
    const auto xmlFiles = FilesBelow(folder / subfolder, ".xml");
    return std::any_of(xmlFiles.begin(), xmlFiles.end(),
                       [&](auto& file) { return file.stem().string().ends_with(" " + lastWord); });
}

void ContentReader::RequireTemplate(pugi::xml_node referringNode, const std::string& subfolder,
                                    const std::string& name) const {
    if (HasFile(subfolder + name + ".xml")) return;
    std::vector<std::string> names;
    for (auto& file : FilesBelow(folder / subfolder, ".xml")) names.push_back(file.stem().string());
    throw ErrorAt(referringNode, "there is no " + subfolder + name + ".xml" + SuggestNearest(name, names));
}

/// Reads a template and all templates from which it inherits.
CharacterTemplate::CharacterTemplate(ContentReader& content, const std::string& path) {
    for (std::string templatePath = path; !templatePath.empty() && inheritanceChain.size() < MAX_TEMPLATE_DEPTH;) {
        const auto root = content.Root(templatePath + ".xml");
        if (!root) break;
        inheritanceChain.push_back(root);
        templatePath = root.attribute("from").value();
    }
}

/// Returns a member of the main behaviour, or a part of this member. If several templates set it, the nearest one
/// counts.
std::string CharacterTemplate::Value(const char* member, const char* part) const {
    for (auto root : inheritanceChain)
        for (auto behaviour : root.children()) {
            if (!IsMainBehaviour(behaviour)) continue;
            const std::string value = part ? ValueOf(behaviour.child(member), part) : ValueOf(behaviour, member);
            if (!value.empty()) return value;
        }
    return "";
}

std::string CharacterTemplate::FigureName() const {
    for (auto root : inheritanceChain)
        if (auto sprite = root.find_child_by_attribute("Object", "name", "Sprite").child("AnimatedSprite"))
            if (auto collection = sprite.attribute("collection")) return collection.value();
    return "";
}

pugi::xml_node CharacterTemplate::FindBehaviour(const char* name) const {
    for (auto root : inheritanceChain)
        if (auto behaviour = root.child(name)) return behaviour;
    return {};
}

pugi::xml_node CharacterTemplate::FindList(const char* behaviour, const char* member) const {
    for (auto root : inheritanceChain)
        if (auto list = root.child(behaviour).child(member)) return list;
    return {};
}

std::string ValueOf(pugi::xml_node record, const char* member) {
    if (auto attribute = record.attribute(member)) return attribute.value();
    return record.child(member).text().get();
}

void SetValue(pugi::xml_node record, const char* member, const std::string& value, pugi::xml_node originSource) {
    auto element = record.child(member);
    if (!element) element = record.append_child(member);
    element.text().set(value.c_str());
    if (originSource) CopyOrigin(element, originSource);
}

void CopyOrigin(pugi::xml_node target, pugi::xml_node originSource) {
    target.remove_attribute(ORIGIN_ATTRIBUTE);
    target.append_attribute(ORIGIN_ATTRIBUTE) = originSource.attribute(ORIGIN_ATTRIBUTE).value();
}

/// Returns a hash of the names and contents of these files. Leaves out files that do not exist.
std::string HashOfFiles(const std::vector<fs::path>& files) {
    std::uint64_t hash = 0;
    for (auto& file : files)
        if (fs::is_regular_file(file)) hash = HashOf(file.filename().string(), HashOf(ReadText(file), hash));
    return Hexadecimal(hash);
}

/// Returns the job that builds a record, which is an XML file of the game with several sources.
Job RecordJob(const Folders& folders, const std::string& file, const std::string& sourceHash,
              RecordBuilder buildRecord) {
    RecordBuilders()[file] = buildRecord;  // for FindOrigin
    const fs::path output = folders.out / file;
    return {file, /*inputs=*/{}, {output}, /*inputText=*/sourceHash, [folders, file, buildRecord, output] {
                ContentReader content(folders);
                pugi::xml_document record;
                buildRecord(content, file, record);
                RemoveOrigins(record);
                WriteText(output, FormatXml(record));
            }};
}

/// Finds the source of a line in a baked record. Builds the record again, but keeps the origins of its elements.
std::string FindOrigin(const Folders& folders, const std::string& file, int line) {
    const auto builder = RecordBuilders().find(file);
    if (builder == RecordBuilders().end()) return "";
    ContentReader content(folders);
    pugi::xml_document record;
    builder->second(content, file, record);
    std::istringstream lines(FormatXml(record));
    // Elements that the baker has added have no origin of their own. The origin of the element before them counts.
    const std::string originStart = std::string(ORIGIN_ATTRIBUTE) + "=\"";
    std::string origin, lineText;
    for (int i = 0; i < std::max(line, 1) && std::getline(lines, lineText); ++i) {
        const auto attributeStart = lineText.find(originStart);
        if (attributeStart == lineText.npos) continue;
        const auto valueStart = attributeStart + originStart.size();
        origin = lineText.substr(valueStart, lineText.find('"', valueStart) - valueStart);
    }
    return line > 0 ? origin : origin.substr(0, origin.rfind(':'));  // line 0 stands for the whole file
}

}  // namespace bake
