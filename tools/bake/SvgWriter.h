#pragma once
#include <set>

#include "Shape.h"
#include "Source.h"

namespace bake {

/// Converts drawings to plain SVG. Drawing.h describes what they contain in addition to SVG.
class SvgWriter {
public:
    /// What is known about the surroundings of an element: its file, its named values and its transform on the screen.
    /// Values that are missing here are looked up in `parent`. `depth` counts how many drawings are inserted into each
    /// other.
    struct Context {
        const SourceFile& file;
        const NamedValues& values;
        LinearTransform transform;
        int depth = 0;
        const Context* parent = nullptr;
    };

    /// The elements of `slotFile` replace the <slot> elements of the drawing.
    SvgWriter(SourceCache& sourceCache, const SourceFile& slotFile) : sourceCache(sourceCache), slotFile(slotFile) {}

    void WriteNode(pugi::xml_node node, const Context& context);
    void WriteChildren(pugi::xml_node parent, const Context& context);
    /// Returns the SVG that has been written, preceded by the definitions that it uses. The writer is empty afterwards.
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
