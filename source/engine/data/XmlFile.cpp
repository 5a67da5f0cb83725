#include "engine/data/XmlFile.h"

#include <algorithm>
#include <utility>

#include "engine/data/Resources.h"
#include "engine/data/Text.h"

namespace {
constexpr std::size_t MAX_XML_BYTES = 16 << 20;
constexpr int MAX_XML_DEPTH = 64;

std::string Quoted(std::string_view text) {
    constexpr std::size_t MAX_LENGTH = 60;
    return "\"" + std::string(text.substr(0, MAX_LENGTH)) + (text.size() > MAX_LENGTH ? "..." : "") + "\"";
}

/// Whether the text is the value, or a list that contains the value: "Attack, Attack 2".
bool ContainsValue(std::string_view text, std::string_view value) {
    const auto isValue = [value](const std::string& part) { return Text::Trim(part) == value; };
    return text == value || std::ranges::any_of(Text::Split(text, ","), isValue);
}

/// Looks for a mistake in a word from a file, and returns an error message:
///
/// - for an unknown name of an enumeration value: `no Knigt; Knight?`
/// - for a path that leads to no object: `there is no "Player/Knigt"; Player/Knight?`
///
/// Returns "" if the word has no such mistake.
std::string WordMismatchReason(const std::string& word, const Type& type, const Type::Finder& findObject) {
    if (const auto* enumType = dynamic_cast<const EnumType*>(&type)) {
        std::vector<std::string> knownNames;
        for (const EnumType::Name& known : enumType->names) knownNames.push_back(known.name);
        const bool isKnown = std::ranges::count(knownNames, word) > 0;
        if (!isKnown) return "no " + (word.empty() ? "name" : word) + SuggestNearest(word, knownNames);
    }

    const bool isPath = type.form == Type::Form::Reference;
    const bool canCheckPath = isPath && findObject;  // some callers have no function that finds objects
    if (!canCheckPath || findObject(word)) return "";

    // The path may be meant for a file. If it begins with an existing folder, suggest a file with a similar path.
    const std::string folder = word.substr(0, word.find('/') + 1);  // "Player/", or "" if the path has no "/"
    const bool isFolder = !folder.empty() && !Resources::FilesBelow(folder).empty();
    return "there is no " + Quoted(word) + (isFolder ? SuggestNearestFile(word) : "");
}

/// Called when a text from a file does not fit the member `memberName`. Returns an error message that says why.
std::string MemberMismatchReason(std::string_view memberName, std::string_view text, const Type& type,
                                 const Type::Finder& findObject) {
    if (type.form == Type::Form::Optional)
        return MemberMismatchReason(memberName, text, static_cast<const OptionalType&>(type).valueType(), findObject);

    // The text, or one word of a list, is an unknown name or a path that leads to no object: `unit: no Knigt; Knight?`
    const bool isList = type.form == Type::Form::List;
    const Type& itemType = isList ? static_cast<const ListType&>(type).itemType() : type;
    for (const std::string& word : isList ? Text::Split(text, ",") : std::vector{std::string(text)}) {
        const std::string reason = WordMismatchReason(std::string(Text::Trim(word)), itemType, findObject);
        if (!reason.empty()) return std::string(memberName) + ": " + reason;
    }

    // Otherwise, a path leads to an object that lacks the needed behaviour: `target: "Gate" has no Door`
    const bool isPathToObject = type.form == Type::Form::Reference && findObject;
    if (isPathToObject) return std::string(memberName) + ": " + Quoted(text) + " has no " + type.name;

    // Any other mistake: `speed cannot be "fast"`
    return std::string(memberName) + " cannot be " + Quoted(text);
}

/// Returns the text directly inside the element, without that of inner elements.
std::string TextOf(pugi::xml_node element) {
    std::string text;
    for (pugi::xml_node part : element.children())
        if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
    return text;
}
}  // namespace

std::string SuggestNearestFile(std::string_view path) {
    std::vector<std::string> files;
    for (const std::string& file : Resources::FilesBelow(""))
        if (file.ends_with(".xml")) files.push_back(file.substr(0, file.size() - 4));
    return SuggestNearest(path, files);
}

XmlFile::XmlFile(std::string name, std::string_view text) : name(std::move(name)) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // a byte-order mark
    parseFault_ = Parse(text);
    if (!parseFault_.reason.empty()) document_.reset();
}

/// Parses the text. Returns the reason if that fails, or else an empty Fault. The text may come from an untrusted
/// source, so unusual documents are refused.
Fault XmlFile::Parse(std::string_view text) {
    if (text.size() > MAX_XML_BYTES) return {name, 0, "is larger than anything we write"};
    if (text.find('\0') != text.npos || !Text::IsUtf8(text)) return {name, 0, "is not a UTF-8 text"};
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1))
        lineEnds_.push_back(static_cast<std::ptrdiff_t>(end));
    // The second option keeps values that consist only of spaces. The third one keeps document types ("<!DOCTYPE"),
    // which are refused below.
    const unsigned options = pugi::parse_default | pugi::parse_ws_pcdata_single | pugi::parse_doctype;
    const pugi::xml_parse_result result = document_.load_buffer(text.data(), text.size(), options, pugi::encoding_utf8);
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

/// Returns the first line inside the element where an attribute or element has this value, alone or in a list such as
/// "Attack, Attack 2". Returns 0 if there is none.
int XmlFile::LineOf(pugi::xml_node element, std::string_view value) const {
    for (pugi::xml_attribute attribute : element.attributes())
        if (ContainsValue(attribute.value(), value)) return LineOf(element, attribute);
    if (ContainsValue(element.child_value(), value)) return LineOf(element);
    for (pugi::xml_node inner : element.children())
        if (inner.type() == pugi::node_element)
            if (const int line = LineOf(inner, value)) return line;
    return 0;
}

void XmlFile::VisitValues(pugi::xml_node element, const std::vector<Member>& members, const void* owner,
                          const Visit& visit) const {
    VisitMembers(element, LineOf(element), members, owner, visit);
}

/// Calls `visit` for all values inside `owner`. `line` is the line of `owner` in the file. Values that the
/// file does not set have no line of their own, and get this one.
void XmlFile::VisitMembers(pugi::xml_node element, int line, const std::vector<Member>& members, const void* owner,
                           const Visit& visit) const {
    for (const Member& member : members) {
        if (member.staticAddress) continue;  // files do not set static members
        const std::string name(member.name);
        const pugi::xml_node child = element.child(name.c_str());
        const pugi::xml_attribute attribute = element.attribute(name.c_str());
        const int memberLine = child ? LineOf(child) : attribute ? LineOf(element, attribute) : line;
        const bool isSetInFile = child || attribute;
        VisitValue(child, {member.type(), member.AddressIn(owner), memberLine, isSetInFile}, visit);
    }
}

/// Calls `visit` for a value, and then for the values inside it: the members of a record, the items of a list, or the
/// content of an optional value. `element` is the XML element that contains the value. It is empty if the file has no
/// such element.
void XmlFile::VisitValue(pugi::xml_node element, const LocatedValue& located, const Visit& visit) const {
    visit(located);
    const auto& [type, value, line, isSetInFile] = located;

    if (type.form == Type::Form::Record)
        VisitMembers(element, line, static_cast<const RecordType&>(type).members, value, visit);

    if (type.form == Type::Form::Optional) {
        const auto& optional = static_cast<const OptionalType&>(type);
        const void* content = optional.Get(value);
        if (content) VisitValue(element, {optional.valueType(), content, line, isSetInFile}, visit);
    }

    if (type.form == Type::Form::List) {
        // Usually, each item has its own element. But a list can also be an attribute, such as "Attack, Attack 2". Then
        // there are no elements for the items, and all items have the line of the list.
        const auto& list = static_cast<const ListType&>(type);
        const std::string itemName = list.itemType().name;
        pugi::xml_node itemElement = element.child(itemName.c_str());
        list.Each(value, [&](const void* item) {
            const int itemLine = itemElement ? LineOf(itemElement) : line;
            VisitValue(itemElement, {list.itemType(), item, itemLine, isSetInFile}, visit);
            itemElement = itemElement.next_sibling(itemName.c_str());
        });
    }
}

void XmlReader::ReportValueFault(pugi::xml_node element, std::string reason) {
    valueFaults.push_back({file_.name, file_.LineOf(element), std::move(reason)});
}

void XmlReader::Read(pugi::xml_node element, const Type& type, void* value) {
    if (depth_ == MAX_XML_DEPTH) return ReportValueFault(element, "too many elements inside each other");
    ++depth_;
    switch (type.form) {
        case Type::Form::Plain:
        case Type::Form::Reference: {
            const std::string text = TextOf(element);
            if (type.Read(text, value, findObject_)) break;
            if (unknownNameFlag_ && dynamic_cast<const EnumType*>(&type))
                *unknownNameFlag_ = true;
            else
                ReportValueFault(element, MemberMismatchReason(element.name(), text, type, findObject_));
            break;
        }
        case Type::Form::Record:
            ReadMembers(element, static_cast<const RecordType&>(type).members, value);
            break;
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            const Type& itemType = list.itemType();
            list.Clear(value);
            for (pugi::xml_node child : element.children()) {
                if (child.type() != pugi::node_element) continue;
                if (itemType.name == child.name())
                    list.Add(value, [&](void* newItem) { return ReadItem(child, itemType, newItem); });
                else
                    nameFaults.push_back(
                        {file_.name, file_.LineOf(child),
                         std::string(element.name()) + " is a list of " + itemType.name + ", not of " + child.name()});
            }
            break;
        }
        case Type::Form::Dictionary:
            ReadXml(element, static_cast<const DictionaryType&>(type), value);
            break;
        case Type::Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            Read(element, optional.valueType(), optional.GetOrMake(value));
            break;
        }
    }
    --depth_;
}

/// Reads an item of a list. Returns false if the item is useless and must not be added to the list.
bool XmlReader::ReadItem(pugi::xml_node element, const Type& type, void* item) {
    const std::size_t faultsBefore = valueFaults.size();

    // Read the item. If the item contains an unknown name of an enumeration value, `Read` sets the flag to which
    // `unknownNameFlag_` points. Without a flag, `Read` reports a fault.
    bool hasUnknownName = false;
    bool* const previousFlag = unknownNameFlag_;  // this list can be inside an item of another list
    unknownNameFlag_ = skipsItemsWithUnknownNames ? &hasUnknownName : nullptr;
    Read(element, type, item);
    unknownNameFlag_ = previousFlag;

    // A list must not contain null references.
    const bool isReference = type.form == Type::Form::Reference;
    const bool isNullReference =
        isReference && valueFaults.size() == faultsBefore && !static_cast<const ReferenceType&>(type).Get(item);
    if (isNullReference) ReportValueFault(element, std::string(element.name()) + " leads to nobody");

    // An item that is a single value is useless if this value is wrong. A record with a wrong member is still useful.
    if (hasUnknownName) return false;
    const bool isSingleValue = isReference || type.form == Type::Form::Plain;
    const bool hasFault = valueFaults.size() > faultsBefore;
    return !(isSingleValue && hasFault);
}

/// Sets the members of `owner` from the attributes and inner elements. Reports names that are unknown or repeated, or
/// that the game does not use.
void XmlReader::ReadMembers(pugi::xml_node element, const std::vector<Member>& members, void* owner,
                            std::string_view ignoredAttribute) {
    std::vector<const Member*> alreadySet;
    // Returns null if there is no such member. `attribute` is empty for a member that is an element.
    const auto findMember = [&](const char* name, pugi::xml_node node, pugi::xml_attribute attribute) -> const Member* {
        const auto reportNameFault = [&](const std::string& reason) {
            nameFaults.push_back({file_.name, attribute ? file_.LineOf(node, attribute) : file_.LineOf(node),
                                  std::string(element.name()) + reason});
        };
        const Member* member = FindMember(members, name);
        if (member && !member->staticAddress) {
            if (std::ranges::count(alreadySet, member)) reportNameFault(" says " + Quoted(name) + " twice");
            if (Faults::AreCollected()) alreadySet.push_back(member);  // only the content check reports repetitions
            if (!member->type().IsUsedByGame()) reportNameFault(": nobody reads " + Quoted(name));
            return member;
        }
        std::vector<std::string> names;
        for (const Member& candidate : members)
            if (!candidate.staticAddress) names.emplace_back(candidate.name);
        reportNameFault(" has no " + Quoted(name) + SuggestNearest(name, names));
        return nullptr;
    };
    for (pugi::xml_attribute attribute : element.attributes()) {
        const std::string_view name = attribute.name();
        const bool belongsToXml = name.starts_with("xmlns") || name.find(':') != name.npos;
        if (name == ignoredAttribute || belongsToXml) continue;
        const Member* member = findMember(attribute.name(), element, attribute);
        if (member && !member->type().Read(attribute.value(), member->AddressIn(owner), findObject_))
            valueFaults.push_back(
                {file_.name, file_.LineOf(element, attribute),
                 MemberMismatchReason(attribute.name(), attribute.value(), member->type(), findObject_)});
    }
    for (pugi::xml_node child : element.children()) {
        if (child.type() != pugi::node_element) continue;
        if (const Member* member = findMember(child.name(), child, {}))
            Read(child, member->type(), member->AddressIn(owner));
    }
}

/// Reads a dictionary, pair by pair: `<item><key>..</key><value>..</value></item>`.
void XmlReader::ReadXml(pugi::xml_node element, const DictionaryType& type, void* value) {
    type.Clear(value);
    for (pugi::xml_node item : element.children(ItemTagName)) {
        const bool added = type.Add(value, [&](void* key, void* entry) {
            ReadKeyOrValue(item, KeyTagName, type.keyType(), key);
            ReadKeyOrValue(item, ValueTagName, type.valueType(), entry);
            return true;  // add this pair
        });
        if (!added) ReportValueFault(item, std::string(element.name()) + " has the same key twice");
    }
}

/// Reads a key or a value of a dictionary, which is wrapped in an element of its type:
/// `<key><string>WARRIOR</string></key>`.
void XmlReader::ReadKeyOrValue(pugi::xml_node parent, const char* tag, const Type& type, void* value) {
    pugi::xml_node wrappedValue = parent.child(tag).child(type.name.c_str());
    if (!wrappedValue) return ReportValueFault(parent, std::string("an item lacks its ") + tag);
    Read(wrappedValue, type, value);
}
