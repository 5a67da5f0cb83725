#pragma once

#include <cstddef>
#include <functional>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Faults.h"
#include "engine/data/Type.h"

/// Which template somebody may have meant by the path of one that does not exist.
std::string NearestFile(std::string_view path);

/// A parsed XML file that can tell on which line something stands. It may come from anywhere: nothing in it leads
/// outside, and nothing in it can grow while it is read.
class XmlFile {
public:
    XmlFile(std::string name, std::string_view text);

    const std::string name;
    /// None if the text is not XML as we accept it; `Broken` tells why.
    pugi::xml_node Root() const { return document_.document_element(); }
    const Fault& Broken() const { return broken_; }
    int LineOf(pugi::xml_node element) const;
    int LineOf(pugi::xml_node element, pugi::xml_attribute attribute) const;
    /// Where in or below the element a value stands; 0 if it does not.
    int LineOf(pugi::xml_node element, std::string_view value) const;

    /// A member of what was read, and where it stands.
    struct Part {
        const Type& type;
        const void* value;
        int line;
        bool isWritten;  // else the line is that of what lacks it
    };
    /// Visits all that these members were read from, and what lies in it.
    using Visit = std::function<void(const Part&)>;
    void EachPart(pugi::xml_node element, const std::vector<Member>& members, const void* whole,
                  const Visit& visit) const;

private:
    void EachMember(pugi::xml_node element, int line, const std::vector<Member>& members, const void* whole,
                    const Visit& visit) const;
    void LookInto(pugi::xml_node element, const Part& part, const Visit& visit) const;
    Fault Parse(std::string_view text);
    int LineAt(std::ptrdiff_t offset) const;
    std::vector<std::ptrdiff_t> lineEnds_;  // a file may be nothing but faults, and each wants to know its line
    pugi::xml_document document_;
    Fault broken_;
};

/// A dictionary stands in a file pair by pair: `<item><key>..</key><value>..</value></item>`.
constexpr const char *ItemTagName = "item", *KeyTagName = "key", *ValueTagName = "value";

/// Reads values of any type from the elements of a file. What is not there keeps its value. A member may also stand as
/// an attribute: `<Tip content="Rest often." allowAll="true"/>`.
class XmlReader {
public:
    explicit XmlReader(const XmlFile& file, Type::Finder find = nullptr) : file_(file), find_(std::move(find)) {}

    void Read(pugi::xml_node element, const Type& type, void* value);
    /// But for attributes with the name in `except`.
    void ReadMembers(pugi::xml_node element, const std::vector<Member>& members, void* whole,
                     std::string_view except = "");

    /// An item of a list in which an enumeration name stands that nobody knows then stays out, and is no fault.
    bool leavesOutStrangers = false;

    std::vector<Fault> wrong;    // values that do not fit their members
    std::vector<Fault> unknown;  // elements and attributes that nobody knows, or that stand twice

private:
    void Wrong(pugi::xml_node element, std::string reason);
    bool ReadItem(pugi::xml_node element, const Type& type, void* item);
    void ReadXml(pugi::xml_node element, const DictionaryType& type, void* value);
    void ReadFragment(pugi::xml_node parent, const char* tag, const Type& type, void* value);

    const XmlFile& file_;
    const Type::Finder find_;
    int depth_ = 0;
    bool* isStranger_ = nullptr;  // the innermost item that is read; none where nothing may stay out
};
