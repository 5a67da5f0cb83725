/*
 * Builds XML records from several source files and can tell for a line of the result where it was
 * written. Records loads and caches the sources and marks each element with its file and line, and
 * Model looks up values through a chain of templates. RecordJob registers a recipe under the name
 * of its output file, and the job runs it, strips the marks and writes the text. Origin runs the
 * same recipe again but keeps the marks, so both must format the document through Written for the
 * line numbers to agree.
 */
#include "Records.h"

#include <algorithm>
#include <cstring>
#include <sstream>

#include "Hash.h"
#include "Source.h"
#include "engine/data/Nearest.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// Adds the ORIGIN attribute to each element, in the order of the text.
void NoteOrigins(pugi::xml_node node, const std::string& file, const std::string& text, std::ptrdiff_t& at, int& line) {
    for (auto child : node.children()) {
        if (child.type() != pugi::node_element) continue;
        const std::ptrdiff_t offset = child.offset_debug();
        line += int(std::count(text.begin() + at, text.begin() + offset, '\n'));
        at = offset;
        child.append_attribute(ORIGIN) = (file + ":" + std::to_string(line)).c_str();
        NoteOrigins(child, file, text, at, line);
    }
}

void RemoveOrigins(pugi::xml_node node) {
    node.remove_attribute(ORIGIN);
    for (auto child : node.children()) RemoveOrigins(child);
}

/// Returns the document with one element per line, so that Origin can find the element of a line.
std::string Written(const pugi::xml_document& document) {
    std::ostringstream text;
    document.save(text, "", pugi::format_default | pugi::format_no_declaration);
    return text.str();
}

// Filled by RecordJob and read by Origin, which therefore finds just those files whose jobs have
// been created before.
std::map<std::string, Recipe>& Recipes() {
    static std::map<std::string, Recipe> recipes;
    return recipes;
}

// Names the elements that hold the main values of a template. Model::Value skips all others.
bool IsBehaviour(pugi::xml_node node) {
    static const std::set<std::string> LEADING = {"PlayerController", "SummonerController",  "UnitController",
                                                  "EnemyController",  "EnemyTrapController", "TrollTrapController"};
    return LEADING.count(node.name());
}

}  // namespace

pugi::xml_node Records::Root(const std::string& file) {
    // Nodes point into their document. A std::map does not move its entries, so returned nodes
    // stay valid while this object exists, even when more files are loaded.
    if (const auto known = files.find(file); known != files.end()) return known->second.document_element();
    if (!Has(file)) return {};
    const std::string text = ReadText(folder / file);
    pugi::xml_document& document = files[file];
    if (!document.load_buffer(text.data(), text.size())) SourceFile{folder / file};  // throws an error with the line
    std::ptrdiff_t at = 0;
    int line = 1;
    NoteOrigins(document, file, text, at, line);
    return document.document_element();
}

SourceError Records::Fault(pugi::xml_node at, const std::string& message) const {
    while (at && !at.attribute(ORIGIN)) at = at.parent();
    // The loop above climbs to the nearest ancestor with a mark, because elements added by a
    // recipe may have none.
    const std::string origin = at.attribute(ORIGIN).value();
    const auto colon = origin.rfind(':');
    if (colon == origin.npos) return SourceError(folder, 0, message);
    return SourceError(folder / origin.substr(0, colon), std::atoi(origin.c_str() + colon + 1), message);
}

bool Records::HasLike(const std::string& below, const std::string& end) const {
    const auto files = FilesBelow(folder / below, ".xml");
    // The space makes `end` match a whole last word. "Hard" fits "Stinger Hard", but not a file
    // that is just called "Hard".
    return std::any_of(files.begin(), files.end(),
                       [&](auto& file) { return file.stem().string().ends_with(" " + end); });
}

void Records::Need(pugi::xml_node asker, const std::string& below, const std::string& name) const {
    // The parts are joined as they are, so `below` must end with a slash.
    if (Has(below + name + ".xml")) return;
    std::vector<std::string> names;
    for (auto& file : FilesBelow(folder / below, ".xml")) names.push_back(file.stem().string());
    throw Fault(asker, "there is no " + below + name + ".xml" + SuggestNearest(name, names));
}

Model::Model(Records& records, const std::string& path) {
    // The limit of 32 ends a circle of templates that inherit from each other. A missing file ends
    // the chain without an error. The nodes belong to `records`, which must therefore outlive the
    // model.
    for (std::string at = path; !at.empty() && chain.size() < 32;) {
        const auto root = records.Root(at + ".xml");
        if (!root) break;
        chain.push_back(root);
        at = root.attribute("from").value();
    }
}

std::string Model::Value(const char* member, const char* part) const {
    for (auto root : chain)
        for (auto behaviour : root.children()) {
            if (!IsBehaviour(behaviour)) continue;
            const std::string value = part ? ValueOf(behaviour.child(member), part) : ValueOf(behaviour, member);
            // An empty value counts as not set, so the search goes on in the next template of the
            // chain.
            if (!value.empty()) return value;
        }
    return "";
}

// Unlike in Value, a `collection` that is present but empty ends the search.
std::string Model::Figure() const {
    for (auto root : chain)
        if (auto drawn = root.find_child_by_attribute("Object", "name", "Sprite").child("AnimatedSprite"))
            if (auto collection = drawn.attribute("collection")) return collection.value();
    return "";
}

pugi::xml_node Model::Behaviour(const char* name) const {
    for (auto root : chain)
        if (auto behaviour = root.child(name)) return behaviour;
    return {};
}

// A template that has the behaviour but not this list does not end the search. The list comes
// whole from the nearest template that has it, and lists are not merged.
pugi::xml_node Model::List(const char* behaviour, const char* member) const {
    for (auto root : chain)
        if (auto list = root.child(behaviour).child(member)) return list;
    return {};
}

std::string ValueOf(pugi::xml_node record, const char* member) {
    // The attribute wins over an element of the same name, even if it is empty.
    if (auto attribute = record.attribute(member)) return attribute.value();
    return record.child(member).text().get();
}

// Writes the member as an element. The record must not also have it as an attribute, which ValueOf
// would read first.
void SetValue(pugi::xml_node record, const char* member, const std::string& value, pugi::xml_node writtenAt) {
    auto element = record.child(member);
    if (!element) element = record.append_child(member);
    element.text().set(value.c_str());
    if (writtenAt) TakeOrigin(element, writtenAt);
}

void TakeOrigin(pugi::xml_node made, pugi::xml_node writtenAt) {
    // Without this, an element that was copied with its mark would have two, and the old one would
    // be found first.
    made.remove_attribute(ORIGIN);
    made.append_attribute(ORIGIN) = writtenAt.attribute(ORIGIN).value();
}

std::string MarkOf(const std::vector<fs::path>& files) {
    std::uint64_t mark = 0;
    for (auto& file : files)
        if (fs::is_regular_file(file)) mark = HashOf(file.filename().string(), HashOf(ReadText(file), mark));
    return Hexadecimal(mark);
}

Job RecordJob(const Folders& folders, const std::string& file, const std::string& mark, Recipe recipe) {
    // Origin needs the recipe even if the job never runs.
    Recipes()[file] = recipe;
    const fs::path to = folders.out / file;
    // The captures are copies, because the job runs after this function has returned. It reads the
    // sources with its own Records and so shares no documents with other jobs.
    return {file, {}, {to}, mark, [folders, file, recipe, to] {
                Records records(folders);
                pugi::xml_document record;
                recipe(records, file, record);
                RemoveOrigins(record);
                WriteText(to, Written(record));
            }};
}

std::string Origin(const Folders& folders, const std::string& file, int line) {
    const auto recipe = Recipes().find(file);
    if (recipe == Recipes().end()) return "";
    Records records(folders);
    pugi::xml_document record;
    recipe->second(records, file, record);
    std::istringstream lines(Written(record));
    // Elements that the baker has added have no origin of their own. They belong to the element before them.
    const std::string word = std::string(ORIGIN) + "=\"";
    std::string origin, text;
    for (int i = 0; i < std::max(line, 1) && std::getline(lines, text); ++i) {
        const auto start = text.find(word);
        if (start == text.npos) continue;
        const auto from = start + word.size();
        origin = text.substr(from, text.find('"', from) - from);
    }
    return line > 0 ? origin : origin.substr(0, origin.rfind(':'));
}

}  // namespace bake
