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

/// A parsed XML file that knows the line of each element. The text may come from an untrusted source: nothing in it can
/// load other files or expand while it is read.
class XmlFile {
public:
    XmlFile(std::string name, std::string_view text);

    const std::string name;
    /// Returns the outermost element, or an empty node if the text is not valid XML. `ParseFault` then tells why.
    pugi::xml_node Root() const { return document_.document_element(); }
    const Fault& ParseFault() const { return parseFault_; }
    int LineOf(pugi::xml_node element) const;
    int LineOf(pugi::xml_node element, pugi::xml_attribute attribute) const;
    /// Returns the first line inside the element where this text is the value of something. Returns 0 if there is none.
    int LineOf(pugi::xml_node element, std::string_view value) const;

    /// A value that was read from the file, and its line.
    struct LocatedValue {
        const Type& type;
        const void* value;
        int line;
        bool isSetInFile;  // if false, the line is that of the element that lacks the value
    };
    /// Called for each member of the record that was read, and then for all values inside that member.
    using Visit = std::function<void(const LocatedValue&)>;
    void VisitValues(pugi::xml_node element, const std::vector<Member>& members, const void* owner,
                     const Visit& visit) const;

private:
    void VisitMembers(pugi::xml_node element, int line, const std::vector<Member>& members, const void* owner,
                      const Visit& visit) const;
    void VisitValue(pugi::xml_node element, const LocatedValue& located, const Visit& visit) const;
    Fault Parse(std::string_view text);
    int LineAt(std::ptrdiff_t offset) const;
    std::vector<std::ptrdiff_t> lineEnds_;  // offsets in the text; with them, the line of a fault is found quickly
    pugi::xml_document document_;
    Fault parseFault_;
};

/// A dictionary is written pair by pair: `<item><key>..</key><value>..</value></item>`.
constexpr const char *ItemTagName = "item", *KeyTagName = "key", *ValueTagName = "value";

/// Reads values of any type from the elements of a file. Values that the file lacks are not changed. A member may also
/// be an attribute: `<Tip content="Rest often." allowAll="true"/>`.
class XmlReader {
public:
    explicit XmlReader(const XmlFile& file, Type::Finder findObject = nullptr)
        : file_(file), findObject_(std::move(findObject)) {}

    void Read(pugi::xml_node element, const Type& type, void* value);
    /// Reads members from the attributes and inner elements. Skips the attribute with the name `ignoredAttribute`.
    void ReadMembers(pugi::xml_node element, const std::vector<Member>& members, void* owner,
                     std::string_view ignoredAttribute = "");

    /// If true, list items that contain an unknown enumeration name are left out, and that is no fault.
    bool skipsItemsWithUnknownNames = false;

    std::vector<Fault> valueFaults;  // values that do not fit their members
    std::vector<Fault> nameFaults;   // unknown and repeated elements and attributes, and those that are `Unread`

private:
    void ReportValueFault(pugi::xml_node element, std::string reason);
    bool ReadItem(pugi::xml_node element, const Type& type, void* item);
    void ReadXml(pugi::xml_node element, const DictionaryType& type, void* value);
    void ReadFragment(pugi::xml_node parent, const char* tag, const Type& type, void* value);

    const XmlFile& file_;
    const Type::Finder findObject_;
    int depth_ = 0;
    // Points to a flag that is set if the current list item contains an unknown enumeration name. Null if such names
    // are faults.
    bool* unknownNameFlag_ = nullptr;
};
