#pragma once
#include <set>

#include "Shape.h"
#include "Source.h"

namespace bake {

/// Converts drawings with the additions described in Drawing.h to plain SVG.
class Writer {
public:
    /// The context of an element: its file, its named values and its turn. Values that are missing here are looked up
    /// in `around`.
    struct Place {
        const SourceFile& file;
        const Colours& values;
        Turn turn;
        int depth = 0;
        const Place* around = nullptr;
    };

    /// `wearer` is the drawing whose elements replace the slots.
    Writer(Library& library, const SourceFile& wearer) : library(library), wearer(wearer) {}

    void Node(pugi::xml_node node, const Place& place);
    void Children(pugi::xml_node parent, const Place& place);
    /// Returns everything written so far, preceded by the definitions that it uses.
    std::string Take();

    /// Replaces the $colours and {formulas} in a text by their values.
    std::string Resolved(pugi::xml_node at, const std::string& text, const Place& place) const;

private:
    std::string Coloured(pugi::xml_node at, const std::string& text, const Place& place) const;
    std::string Calculated(pugi::xml_node at, const std::string& text, const Place& place) const;
    std::string Text(pugi::xml_node node, const char* attribute, const Place& place, const char* other = "") const;
    double Number(pugi::xml_node node, const char* attribute, const Place& place, double other = 0) const;
    const std::string* Value(const std::string& name, const Place& place) const;

    void Plain(pugi::xml_node node, const Place& place);
    void Part(pugi::xml_node part, const Place& outside);
    void Rope(pugi::xml_node rope, const Place& outside);
    void Put(pugi::xml_node put, const Place& outside);
    void Slot(pugi::xml_node slot, const Place& place);

    Place Within(pugi::xml_node node, const Place& place) const;
    bool OpenGroup(pugi::xml_node node, const Place& place);
    void Stroke(const std::string& path, const std::string& colour, double width);
    std::string Attribute(pugi::xml_attribute attribute, pugi::xml_node node, const Place& place);
    std::string Define(pugi::xml_node at, const std::string& id, const Place& place);

    Library& library;
    const SourceFile& wearer;
    std::string out, defs;
    std::set<std::string> defined;
};

}  // namespace bake
