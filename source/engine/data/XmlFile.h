#pragma once

#include <cstddef>
#include <functional>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Faults.h"
#include "engine/data/Type.h"

/// Suggests an existing XML file for a path that does not exist: "; Player/Knight?". Returns "" if no path is similar.
std::string SuggestNearestFile(std::string_view path);

/// A parsed XML file that knows the line of each element. The text may come from an untrusted source: it cannot make
/// the parser load other files or use much memory.
class XmlFile {
public:
    XmlFile(std::string name, std::string_view text);

    const std::string name;
    /// Returns the outermost element, or an empty node if the text was refused. `ParseFault` then tells why.
    pugi::xml_node Root() const { return document_.document_element(); }
    const Fault& ParseFault() const { return parseFault_; }
    int LineOf(pugi::xml_node element) const;
    int LineOf(pugi::xml_node element, pugi::xml_attribute attribute) const;
    /// Returns the first line inside `element` where an attribute or element has this value. Also finds the value in a
    /// list: "Attack 2" in "Attack, Attack 2". Returns 0 if there is no such line.
    int LineOf(pugi::xml_node element, std::string_view value) const;

    /// A value inside a record or behaviour that has been read from the file, and its line.
    struct LocatedValue {
        const Type& type;
        const void* value;
        int line;
        /// Whether the file contains this value. If not, `line` is the line of the element that lacks the value.
        bool isSetInFile;
    };
    using Visit = std::function<void(const LocatedValue&)>;
    /// Calls `visit` for each value inside `owner`, a record or behaviour that has been read from `element`. This
    /// includes values that the file does not set, but not the values in dictionaries. `members` describes the members
    /// of `owner`.
    void VisitValues(pugi::xml_node element, const std::vector<Member>& members, const void* owner,
                     const Visit& visit) const;

private:
    void VisitMembers(pugi::xml_node element, int line, const std::vector<Member>& members, const void* owner,
                      const Visit& visit) const;
    void VisitValue(pugi::xml_node element, const LocatedValue& located, const Visit& visit) const;
    Fault Parse(std::string_view text);
    int LineAt(std::ptrdiff_t offset) const;
    std::vector<std::ptrdiff_t> lineEnds_;  // the offsets of all line ends in the text
    pugi::xml_document document_;
    Fault parseFault_;
};

/// The names of the elements that a dictionary consists of: `<item><key>..</key><value>..</value></item>`.
constexpr const char *ItemTagName = "item", *KeyTagName = "key", *ValueTagName = "value";

/// Reads values of any type from the elements of an XML file. Does not change members that the file lacks. Members may
/// be elements or attributes: `<Tip content="Rest often." allowAll="true"/>`.
class XmlReader {
public:
    explicit XmlReader(const XmlFile& file, Type::Finder findObject = nullptr)
        : file_(file), findObject_(std::move(findObject)) {}

    void Read(pugi::xml_node element, const Type& type, void* value);
    /// Sets the members of `owner`, a record or behaviour, from the attributes and inner elements. Skips the attribute
    /// with the name `ignoredAttribute`.
    void ReadMembers(pugi::xml_node element, const std::vector<Member>& members, void* owner,
                     std::string_view ignoredAttribute = "");

    /// If true, list items that contain an unknown enumeration value are left out. If false, such a value is added to
    /// `valueFaults`.
    bool skipsItemsWithUnknownNames = false;

    std::vector<Fault> valueFaults;  // values that do not fit their members
    std::vector<Fault> nameFaults;   // elements and attributes that are unknown or repeated, or that the game ignores

private:
    void ReportValueFault(pugi::xml_node element, std::string reason);
    bool ReadItem(pugi::xml_node element, const Type& type, void* item);
    void ReadXml(pugi::xml_node element, const DictionaryType& type, void* value);
    void ReadKeyOrValue(pugi::xml_node parent, const char* tag, const Type& type, void* value);

    const XmlFile& file_;
    const Type::Finder findObject_;
    int depth_ = 0;
    // Points to a flag that `Read` sets if the current list item contains an unknown enumeration name. Null if such
    // names are faults.
    bool* unknownNameFlag_ = nullptr;
};
