#include "engine/data/XmlFile.h"

#include <algorithm>
#include <utility>

#include "engine/data/Resources.h"
#include "engine/data/Text.h"

namespace {
constexpr std::size_t LARGEST = 16 << 20;
constexpr int DEEPEST = 64;

std::string Quoted(std::string_view text) {
    constexpr std::size_t LONGEST = 60;
    return "\"" + std::string(text.substr(0, LONGEST)) + (text.size() > LONGEST ? "..." : "") + "\"";
}

/// Whether the text is the value, or a list that contains it: "Attack, Attack 2".
bool Holds(std::string_view text, std::string_view value) {
    const auto isIt = [value](const std::string& one) { return Text::Trim(one) == value; };
    return text == value || std::ranges::any_of(Text::Split(text, ","), isIt);
}

/// Returns what is wrong with one word as a value of this type, or "" if the word alone does not tell.
std::string Misfit(const std::string& word, const Type& type, const Type::Finder& find) {
    if (const auto* names = dynamic_cast<const EnumType*>(&type)) {
        std::vector<std::string> all;
        for (const EnumType::Name& one : names->names) all.push_back(one.name);
        if (std::ranges::count(all, word) == 0) return "no " + (word.empty() ? "name" : word) + Nearest(word, all);
    }
    if (type.form != Type::Form::Reference || !find || find(word)) return "";
    const std::size_t folder = word.find('/') + 1;  // 0 if the path leads to an object in the same file
    const bool isFile = folder && !Resources::Below(word.substr(0, folder)).empty();
    return "there is no " + Quoted(word) + (isFile ? NearestFile(word) : "");
}

/// Returns why a text does not fit its member.
std::string Misfit(std::string_view member, std::string_view text, const Type& type, const Type::Finder& find) {
    if (type.form == Type::Form::Maybe) return Misfit(member, text, static_cast<const MaybeType&>(type).inner(), find);
    const bool isList = type.form == Type::Form::List;
    const Type& item = isList ? static_cast<const ListType&>(type).item() : type;
    for (const std::string& word : isList ? Text::Split(text, ",") : std::vector{std::string(text)})
        if (const std::string reason = Misfit(std::string(Text::Trim(word)), item, find); !reason.empty())
            return std::string(member) + ": " + reason;
    if (type.form == Type::Form::Reference && find)
        return std::string(member) + ": " + Quoted(text) + " has no " + type.name;
    return std::string(member) + " cannot be " + Quoted(text);
}

std::string TextOf(pugi::xml_node element) {
    std::string text;
    for (pugi::xml_node part : element.children())
        if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
    return text;
}
}  // namespace

std::string NearestFile(std::string_view path) {
    std::vector<std::string> files;
    for (const std::string& file : Resources::Below(""))
        if (file.ends_with(".xml")) files.push_back(file.substr(0, file.size() - 4));
    return Nearest(path, files);
}

XmlFile::XmlFile(std::string name, std::string_view text) : name(std::move(name)) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    broken_ = Parse(text);
    if (!broken_.reason.empty()) document_.reset();
}

Fault XmlFile::Parse(std::string_view text) {
    if (text.size() > LARGEST) return {name, 0, "is larger than anything we write"};
    if (text.find('\0') != text.npos || !Text::IsUtf8(text)) return {name, 0, "is not a UTF-8 text"};
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1))
        lineEnds_.push_back(static_cast<std::ptrdiff_t>(end));
    const unsigned how = pugi::parse_default | pugi::parse_ws_pcdata_single | pugi::parse_doctype;
    const pugi::xml_parse_result result = document_.load_buffer(text.data(), text.size(), how, pugi::encoding_utf8);
    if (!result) return {name, LineAt(result.offset), result.description()};
    for (pugi::xml_node node : document_.children())
        if (node.type() == pugi::node_doctype) return {name, 1, "has a document type, which we do not accept"};
    return {};
}

int XmlFile::LineAt(std::ptrdiff_t offset) const {
    const auto line = std::lower_bound(lineEnds_.begin(), lineEnds_.end(), offset);
    return 1 + static_cast<int>(line - lineEnds_.begin());
}

int XmlFile::LineOf(pugi::xml_node element) const { return LineAt(element.offset_debug()); }

int XmlFile::LineOf(pugi::xml_node element, pugi::xml_attribute attribute) const {
    return LineAt(element.offset_debug() + (attribute.name() - element.name()));  // both names point into the text
}

int XmlFile::LineOf(pugi::xml_node element, std::string_view value) const {
    for (pugi::xml_attribute attribute : element.attributes())
        if (Holds(attribute.value(), value)) return LineOf(element, attribute);
    if (Holds(element.child_value(), value)) return LineOf(element);
    for (pugi::xml_node inner : element.children())
        if (inner.type() == pugi::node_element)
            if (const int line = LineOf(inner, value)) return line;
    return 0;
}

void XmlFile::EachPart(pugi::xml_node element, const std::vector<Member>& members, const void* whole,
                       const Visit& visit) const {
    EachMember(element, LineOf(element), members, whole, visit);
}

/// Members that the file does not set get the line of the element that lacks them.
void XmlFile::EachMember(pugi::xml_node element, int line, const std::vector<Member>& members, const void* whole,
                         const Visit& visit) const {
    for (const Member& member : members) {
        if (member.fixed) continue;
        const std::string name(member.name);
        const pugi::xml_node child = element.child(name.c_str());
        const pugi::xml_attribute attribute = element.attribute(name.c_str());
        const int at = child ? LineOf(child) : attribute ? LineOf(element, attribute) : line;
        LookInto(child, {member.type(), member.In(whole), at, child || attribute}, visit);
    }
}

void XmlFile::LookInto(pugi::xml_node element, const Part& part, const Visit& visit) const {
    visit(part);
    const auto& [type, value, line, isWritten] = part;
    if (type.form == Type::Form::Record)
        EachMember(element, line, static_cast<const RecordType&>(type).members, value, visit);
    if (type.form == Type::Form::Maybe) {
        const auto& maybe = static_cast<const MaybeType&>(type);
        if (const void* it = maybe.Get(value)) LookInto(element, {maybe.inner(), it, line, isWritten}, visit);
    }
    if (type.form != Type::Form::List) return;
    const auto& list = static_cast<const ListType&>(type);
    const std::string name = list.item().name;
    pugi::xml_node child = element.child(name.c_str());
    list.Each(value, [&](const void* item) {
        LookInto(child, {list.item(), item, child ? LineOf(child) : line, isWritten}, visit);
        child = child.next_sibling(name.c_str());
    });
}

void XmlReader::Wrong(pugi::xml_node element, std::string reason) {
    wrong.push_back({file_.name, file_.LineOf(element), std::move(reason)});
}

void XmlReader::Read(pugi::xml_node element, const Type& type, void* value) {
    if (depth_ == DEEPEST) return Wrong(element, "too many elements inside each other");
    ++depth_;
    switch (type.form) {
        case Type::Form::Plain:
        case Type::Form::Reference: {
            const std::string text = TextOf(element);
            if (type.Read(text, value, find_)) break;
            if (isStranger_ && dynamic_cast<const EnumType*>(&type))
                *isStranger_ = true;
            else
                Wrong(element, Misfit(element.name(), text, type, find_));
            break;
        }
        case Type::Form::Record:
            ReadMembers(element, static_cast<const RecordType&>(type).members, value);
            break;
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            const Type& item = list.item();
            list.Clear(value);
            for (pugi::xml_node child : element.children()) {
                if (child.type() != pugi::node_element) continue;
                if (item.name == child.name())
                    list.Add(value, [&](void* it) { return ReadItem(child, item, it); });
                else
                    unknown.push_back(
                        {file_.name, file_.LineOf(child),
                         std::string(element.name()) + " is a list of " + item.name + ", not of " + child.name()});
            }
            break;
        }
        case Type::Form::Dictionary:
            ReadXml(element, static_cast<const DictionaryType&>(type), value);
            break;
        case Type::Form::Maybe: {
            const auto& maybe = static_cast<const MaybeType&>(type);
            Read(element, maybe.inner(), maybe.GetOrMake(value));
            break;
        }
    }
    --depth_;
}

/// Reads an item of a list. Returns false if the item has to be left out: code that loops over lists expects neither
/// null references nor wrong values.
bool XmlReader::ReadItem(pugi::xml_node element, const Type& type, void* item) {
    const std::size_t before = wrong.size();
    bool isStranger = false;
    bool* const around = std::exchange(isStranger_, leavesOutStrangers ? &isStranger : nullptr);
    Read(element, type, item);
    isStranger_ = around;
    const bool isReference = type.form == Type::Form::Reference;
    if (isReference && wrong.size() == before && !static_cast<const ReferenceType&>(type).Get(item))
        Wrong(element, std::string(element.name()) + " leads to nobody");
    const bool isOne = isReference || type.form == Type::Form::Plain;  // a record with a wrong member is still useful
    return !isStranger && !(isOne && wrong.size() > before);
}

void XmlReader::ReadMembers(pugi::xml_node element, const std::vector<Member>& members, void* whole,
                            std::string_view except) {
    std::vector<const Member*> said;
    const auto find = [&](const char* name, pugi::xml_node at, pugi::xml_attribute attribute) -> const Member* {
        const auto complain = [&](const std::string& reason) {
            unknown.push_back({file_.name, attribute ? file_.LineOf(at, attribute) : file_.LineOf(at),
                               std::string(element.name()) + reason});
        };
        const Member* member = FindMember(members, name);
        if (member && !member->fixed) {
            if (std::ranges::count(said, member)) complain(" says " + Quoted(name) + " twice");
            if (Faults::AreGathered()) said.push_back(member);  // only the content check reports repetitions
            if (!member->type().IsRead()) complain(": nobody reads " + Quoted(name));
            return member;
        }
        std::vector<std::string> names;
        for (const Member& one : members)
            if (!one.fixed) names.emplace_back(one.name);
        complain(" has no " + Quoted(name) + Nearest(name, names));
        return nullptr;
    };
    for (pugi::xml_attribute attribute : element.attributes()) {
        const std::string_view name = attribute.name();
        if (name == except || name.starts_with("xmlns") || name.find(':') != name.npos) continue;
        const Member* member = find(attribute.name(), element, attribute);
        if (member && !member->type().Read(attribute.value(), member->In(whole), find_))
            wrong.push_back({file_.name, file_.LineOf(element, attribute),
                             Misfit(attribute.name(), attribute.value(), member->type(), find_)});
    }
    for (pugi::xml_node child : element.children()) {
        if (child.type() != pugi::node_element) continue;
        if (const Member* member = find(child.name(), child, {})) Read(child, member->type(), member->In(whole));
    }
}

void XmlReader::ReadXml(pugi::xml_node element, const DictionaryType& type, void* value) {
    type.Clear(value);
    for (pugi::xml_node item : element.children(ItemTagName)) {
        const bool added = type.Add(value, [&](void* key, void* it) {
            ReadFragment(item, KeyTagName, type.key(), key);
            ReadFragment(item, ValueTagName, type.value(), it);
            return true;
        });
        if (!added) Wrong(item, std::string(element.name()) + " has the same key twice");
    }
}

/// Reads a key or a value, which is wrapped in an element of its type: `<key><string>WARRIOR</string></key>`.
void XmlReader::ReadFragment(pugi::xml_node parent, const char* tag, const Type& type, void* value) {
    pugi::xml_node fragment = parent.child(tag).child(type.name.c_str());
    if (!fragment) return Wrong(parent, std::string("an item lacks its ") + tag);
    Read(fragment, type, value);
}
