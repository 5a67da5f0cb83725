#pragma once
#include <set>

#include "Shape.h"
#include "Source.h"

namespace bake {

/// Converts drawings to plain SVG. Drawing.h describes what they contain in addition to SVG.
class SvgWriter {
public:
    /// The surroundings of an element.
    struct Context {
        const SourceFile& file;
        const NamedValues& values;
        LinearTransform transform;        // how the surroundings are turned and scaled on the screen
        int depth = 0;                    // how many insertions and references have led to this element
        const Context* parent = nullptr;  // where values that are missing here are looked up; may be null
    };

    /// Each <slot> is replaced by the element of `slotFile` whose id is the name of the slot.
    SvgWriter(SourceCache& sourceCache, const SourceFile& slotFile) : sourceCache(sourceCache), slotFile(slotFile) {}

    /// Write an element or a text, and all children of an element.
    void WriteNode(pugi::xml_node node, const Context& context);
    void WriteChildren(pugi::xml_node parent, const Context& context);
    /// Returns the SVG that has been written, preceded by the definitions that it uses. Call this only once, at the
    /// end.
    std::string TakeSvg();

    /// Replaces the $colours and {formulas} in a text by their values.
    std::string Resolve(pugi::xml_node element, const std::string& text, const Context& context) const;

private:
    std::string ReplaceColours(pugi::xml_node element, const std::string& text, const Context& context) const;
    std::string ReplaceFormulas(pugi::xml_node element, const std::string& text, const Context& context) const;
    std::string AttributeText(pugi::xml_node node, const char* attribute, const Context& context,
                              const char* defaultText = "") const;
    double AttributeNumber(pugi::xml_node node, const char* attribute, const Context& context,
                           double defaultNumber = 0) const;
    const std::string* FindValue(const std::string& name, const Context& context) const;

    void WritePlainElement(pugi::xml_node node, const Context& context);
    void WritePart(pugi::xml_node part, const Context& outerContext);
    void WriteRope(pugi::xml_node rope, const Context& outerContext);
    void WriteInsertedElement(pugi::xml_node put, const Context& outerContext);
    void WriteSlot(pugi::xml_node slot, const Context& context);

    Context ContextInside(pugi::xml_node node, const Context& context) const;
    bool OpenGroupIfNeeded(pugi::xml_node node, const Context& context);
    void WriteStroke(const std::string& pathStart, const std::string& colour, double width);
    std::string FormatAttribute(pugi::xml_attribute attribute, pugi::xml_node node, const Context& context);
    std::string AddDefinition(pugi::xml_node referringNode, const std::string& id, const Context& context);

    SourceCache& sourceCache;
    const SourceFile& slotFile;
    std::string svg, definitions;
    std::set<std::string> definedIds;
};

}  // namespace bake
