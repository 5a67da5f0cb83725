#include "engine/data/Xml.h"

#include "engine/data/Text.h"
#include "engine/data/XmlFile.h"

namespace {
/// Appends a text to the document. Escapes the characters that have a special meaning in XML.
void AddText(std::string& document, std::string_view text) {
    while (!text.empty()) {
        const char32_t c = Text::TakeCharacter(text);
        if (c == '&')
            document += "&amp;";
        else if (c == '<')
            document += "&lt;";
        else if (c == '>')
            document += "&gt;";
        else if (c < ' ' && c != '\t' && c != '\n')  // such as '\r', which XML readers would change to '\n'
            document += "&#" + std::to_string(static_cast<int>(c)) + ";";
        else
            Text::Append(document, c);
    }
}

void AddElement(std::string& document, std::string_view name, const Type& type, const void* value);

/// Appends a key or a value of a dictionary: `<key><string>WARRIOR</string></key>`.
void AddKeyOrValue(std::string& document, std::string_view tag, const Type& type, const void* value) {
    document.append("<").append(tag).append(">");
    AddElement(document, type.name, type, value);
    document.append("</").append(tag).append(">");
}

/// Appends the pairs of a dictionary: `<item><key>..</key><value>..</value></item>`.
void AddPairs(std::string& document, const DictionaryType& type, const void* dictionary) {
    const Type &keyType = type.keyType(), &valueType = type.valueType();
    type.Each(dictionary, [&](void* key, void* value) {
        document.append("<").append(ItemTagName).append(">");
        AddKeyOrValue(document, KeyTagName, keyType, key);
        AddKeyOrValue(document, ValueTagName, valueType, value);
        document.append("</").append(ItemTagName).append(">");
    });
}

/// Appends what stands inside the element of a value: its text, or one element for each of its parts.
void AddContent(std::string& document, const Type& type, const void* value) {
    switch (type.form) {
        case Type::Form::Plain:
            AddText(document, type.AsText(value));
            break;
        case Type::Form::Record:
            for (const Member& member : static_cast<const RecordType&>(type).members)
                AddElement(document, member.name, member.type(), member.AddressIn(value));
            break;
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            list.Each(value, [&](void* item) { AddElement(document, list.itemType().name, list.itemType(), item); });
            break;
        }
        case Type::Form::Dictionary:
            AddPairs(document, static_cast<const DictionaryType&>(type), value);
            break;
        case Type::Form::Optional:
        case Type::Form::Reference:
            break;  // `AddElement` has handled these
    }
}

/// Appends the element of a value: `<name>5</name>`, or `<name />` for an empty text or list. Appends nothing for a
/// missing value or a reference to an object.
void AddElement(std::string& document, std::string_view name, const Type& type, const void* value) {
    if (type.form == Type::Form::Reference) return;  // objects exist only while the game runs
    if (type.form == Type::Form::Optional) {
        const auto& optional = static_cast<const OptionalType&>(type);
        if (const void* inner = optional.Get(value)) AddElement(document, name, optional.valueType(), inner);
        return;
    }
    document.append("<").append(name).append(">");
    const std::size_t contentStart = document.size();
    AddContent(document, type, value);
    const bool isEmpty = document.size() == contentStart;
    if (isEmpty)
        document.replace(contentStart - 1, 1, " />");  // replaces the ">" of `<name>`
    else
        document.append("</").append(name).append(">");
}
}  // namespace

/// Returns the record as an XML document. The root element has the name of the type, followed by the usual declarations
/// of XML namespaces.
std::string ToXml(const Type& type, const void* record) {
    // The first three bytes are the "byte order mark", which tells readers that the text is UTF-8.
    std::string document = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>";
    // The namespaces are inserted here, behind the name in the opening tag of the root element.
    const std::size_t rootNameEnd = document.size() + 1 + type.name.size();
    AddElement(document, type.name, type, record);
    return document.insert(rootNameEnd,
                           " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                           " xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\"");
}

/// Reads a record from an XML document. If that fails, the result contains the reason and the line. `unknownNames`
/// tells what happens to list items that contain an unknown name of an enumeration value.
Reading FromXml(std::string_view text, const Type& type, void* record, UnknownNames unknownNames) {
    const auto failure = [](const Fault& fault) { return Reading{false, fault.line, fault.reason}; };
    const XmlFile file(/*name=*/"", text);
    if (!file.Root()) return failure(file.ParseFault());
    if (file.Root().name() != type.name)
        return failure(
            {/*file=*/"", file.LineOf(file.Root()), "holds " + std::string(file.Root().name()) + ", not " + type.name});
    XmlReader reader(file);
    reader.skipsItemsWithUnknownNames = unknownNames == UnknownNames::SkipItem;
    reader.Read(file.Root(), type, record);
    return reader.valueFaults.empty() ? Reading{.ok = true} : failure(reader.valueFaults.front());
}
