#include "SvgWriter.h"

#include <cctype>
#include <cstring>

#include "Formula.h"
#include "Hash.h"

namespace bake {
namespace {

constexpr auto DEFAULT_OUTLINE_COLOUR = "#2b2233";

/// The measures of a <part> or <rope> that gives no other ones, in units of the drawing.
constexpr double DEFAULT_SHADE_OFFSET = 2.4, DEFAULT_PART_OUTLINE = 2.2, DEFAULT_ROPE_WIDTH = 3,
                 DEFAULT_ROPE_OUTLINE = 2;

/// The deepest nesting of inserted drawings. Drawings that are nested deeper insert each other in a circle.
constexpr int MAX_INSERT_DEPTH = 32;

/// Elements that are invisible where they stand. If another element refers to one of them, AddDefinition writes it.
const std::set<std::string> INVISIBLE_ELEMENTS = {"defs",   "linearGradient", "radialGradient", "clipPath", "mask",
                                                  "filter", "pattern",        "symbol",         "marker"};
/// Attributes of a <part>, <rope>, <put> or <slot> that apply to all that is drawn for this element. So they are
/// written to a <g> around it.
const std::set<std::string> GROUP_ATTRIBUTES = {"transform", "opacity", "clip-path", "mask", "filter"};

std::string EscapeXml(const std::string& text) {
    std::string escaped;
    for (char c : text) {
        if (c == '&')
            escaped += "&amp;";
        else if (c == '<')
            escaped += "&lt;";
        else if (c == '"')
            escaped += "&quot;";
        else
            escaped += c;
    }
    return escaped;
}

/// Returns an id for a definition. Equal definitions get the same id.
std::string IdFor(const std::string& content) { return "d" + Hexadecimal(HashOf(content)); }

/// Returns the word that begins at this position. It ends before the first character that is no letter, digit or
/// hyphen.
std::string WordAt(const std::string& text, std::size_t start) {
    std::size_t end = start;
    while (end < text.size() && (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '-')) end++;
    return text.substr(start, end - start);
}

}  // namespace

void SvgWriter::WriteChildren(pugi::xml_node parent, const Context& context) {
    for (auto child : parent) WriteNode(child, context);
}

/// Writes a text, or an element that is visible. Elements that are not part of SVG are converted.
void SvgWriter::WriteNode(pugi::xml_node node, const Context& context) {
    const std::string name = node.name();
    if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) {
        const std::string parent = node.parent().name();
        if (parent == "text" || parent == "tspan") svg += EscapeXml(node.value());
        return;
    }
    if (node.type() != pugi::node_element || INVISIBLE_ELEMENTS.count(name)) return;
    if (node.attribute("opacity") && AttributeNumber(node, "opacity", context) == 0) return;
    if (name == "part")
        WritePart(node, context);
    else if (name == "rope")
        WriteRope(node, context);
    else if (name == "put")
        WriteInsertedElement(node, context);
    else if (name == "slot")
        WriteSlot(node, context);
    else
        WritePlainElement(node, context);
}

std::string SvgWriter::TakeSvg() {
    return (definitions.empty() ? "" : "<defs>" + definitions + "</defs>") + std::move(svg);
}

std::string SvgWriter::Resolve(pugi::xml_node element, const std::string& text, const Context& context) const {
    if (text.find_first_of("${") == std::string::npos) return text;
    return ReplaceFormulas(element, ReplaceColours(element, text, context), context);
}

const std::string* SvgWriter::FindValue(const std::string& name, const Context& context) const {
    for (const Context* current = &context; current; current = current->parent) {
        if (auto found = current->values.find(name); found != current->values.end()) return &found->second;
    }
    if (auto found = sourceCache.palette.find(name); found != sourceCache.palette.end()) return &found->second;
    return nullptr;
}

/// Replaces "$gold" by the colour with this name, and "$gold*dark40" by a darker version of it.
std::string SvgWriter::ReplaceColours(pugi::xml_node element, const std::string& text, const Context& context) const {
    std::string result;
    std::size_t position = 0;
    for (std::size_t dollar; (dollar = text.find('$', position)) != std::string::npos;) {
        result.append(text, position, dollar - position);
        const std::string name = WordAt(text, dollar + 1);
        position = dollar + 1 + name.size();
        const std::string* colour = FindValue(name, context);
        if (!colour) throw context.file.ErrorAt(element, "unknown colour $" + name);
        if (position == text.size() || text[position] != '*') {
            result += *colour;
            continue;
        }
        const std::string modifier = WordAt(text, position + 1), modifiedColour = ModifyColour(*colour, modifier);
        if (modifiedColour.empty())
            throw context.file.ErrorAt(element, "$" + name + "*" + modifier + " is no colour: $" + name + " is " +
                                                    *colour + ", and only *dark, *light and *ink can change a colour");
        position += 1 + modifier.size();
        result += modifiedColour;
    }
    return result.append(text, position);
}

/// Replaces formulas such as "{12 - 0.5*lean}" by their results.
std::string SvgWriter::ReplaceFormulas(pugi::xml_node element, const std::string& text, const Context& context) const {
    std::string result;
    std::size_t position = 0;
    auto valueOf = [&](const std::string& name) {
        const std::string* value = FindValue(name, context);
        if (!value) throw context.file.ErrorAt(element, "unknown value {" + name + "}");
        return std::strtod(value->c_str(), nullptr);
    };
    for (std::size_t openBrace; (openBrace = text.find('{', position)) != std::string::npos;) {
        const std::size_t closeBrace = text.find('}', openBrace);
        if (closeBrace == std::string::npos) throw context.file.ErrorAt(element, "a } is missing after {");
        result.append(text, position, openBrace - position);
        const std::string formula = text.substr(openBrace + 1, closeBrace - openBrace - 1);
        position = closeBrace + 1;
        if (const std::string* word = FindValue(formula, context)) {  // the value may be a word: "human-{mood}"
            result += *word;
            continue;
        }
        try {
            result += FormatNumber(Calculate(formula, valueOf));
        } catch (const std::invalid_argument& error) {
            throw context.file.ErrorAt(element, error.what());
        }
    }
    return result.append(text, position);
}

std::string SvgWriter::AttributeText(pugi::xml_node node, const char* attribute, const Context& context,
                                     const char* defaultText) const {
    auto givenAttribute = node.attribute(attribute);
    return givenAttribute ? Resolve(node, givenAttribute.value(), context) : defaultText;
}

double SvgWriter::AttributeNumber(pugi::xml_node node, const char* attribute, const Context& context,
                                  double defaultNumber) const {
    auto givenAttribute = node.attribute(attribute);
    if (!givenAttribute) return defaultNumber;
    const std::string text = Resolve(node, givenAttribute.value(), context);
    if (auto number = ParseNumber(text)) return *number;
    throw context.file.ErrorAt(node, std::string(attribute) + "=\"" + text + "\" is not a number");
}

/// Returns the surroundings of an element's children. They are turned and scaled with the element.
SvgWriter::Context SvgWriter::ContextInside(pugi::xml_node node, const Context& context) const {
    Context inner = context;
    if (node.attribute("transform"))
        inner.transform = context.transform * LinearTransformOf(AttributeText(node, "transform", context));
    return inner;
}

/// Opens a <g> if the element has attributes that need one. Returns whether the caller must close the <g>.
bool SvgWriter::OpenGroupIfNeeded(pugi::xml_node node, const Context& context) {
    std::string attributes;
    for (auto attribute : node.attributes()) {
        if (GROUP_ATTRIBUTES.count(attribute.name())) attributes += FormatAttribute(attribute, node, context);
    }
    if (attributes.empty()) return false;
    svg += "<g" + attributes + ">";
    return true;
}

/// Returns an attribute as SVG text. If it refers to another element of the file, such as a gradient, adds that to the
/// definitions and refers to its new id.
std::string SvgWriter::FormatAttribute(pugi::xml_attribute attribute, pugi::xml_node node, const Context& context) {
    std::string name = attribute.name(), value = Resolve(node, attribute.value(), context);
    if (auto urlPosition = value.find("url(#"); urlPosition != std::string::npos) {
        const auto idStart = urlPosition + std::strlen("url(#"), idEnd = value.find(')', idStart);
        value = value.substr(0, idStart) + AddDefinition(node, value.substr(idStart, idEnd - idStart), context) + ")";
    } else if ((name == "href" || name == "xlink:href") && value[0] == '#') {
        value = "#" + AddDefinition(node, value.substr(1), context);
    }
    return " " + name + "=\"" + EscapeXml(value) + "\"";
}

/// Writes an ordinary SVG element with its children. Leaves out a <g> if nothing in it is visible.
void SvgWriter::WritePlainElement(pugi::xml_node node, const Context& context) {
    const std::size_t elementStart = svg.size();
    svg += std::string("<") + node.name();
    for (auto attribute : node.attributes()) {
        const bool isId = !std::strcmp(attribute.name(), "id");
        if (!isId) svg += FormatAttribute(attribute, node, context);
    }
    if (!node.first_child()) {
        svg += "/>";
        return;
    }
    svg += ">";
    const std::size_t contentStart = svg.size();
    WriteChildren(node, ContextInside(node, context));
    const bool isGroup = !std::strcmp(node.name(), "g");
    if (isGroup && svg.size() == contentStart)
        svg.resize(elementStart);
    else
        svg += std::string("</") + node.name() + ">";
}

/// Writes a <part>, a shape in the game's style. It consists of four layers: the shape in a darker shade, the shape in
/// its own colour, moved towards the light, the children, and an outline. All but the outline is clipped to the shape.
void SvgWriter::WritePart(pugi::xml_node part, const Context& outerContext) {
    const Context context = ContextInside(part, outerContext);
    const std::string fill = AttributeText(part, "fill", context);
    const std::string pathData =
        part.attribute("d")
            ? AttributeText(part, "d", context)
            : OutlineFromMeasures([&](const char* measure) { return AttributeNumber(part, measure, context); });
    if (pathData.empty())
        throw context.file.ErrorAt(part, "a part needs d, or measures of an ellipse, a box, a star or a swing");
    if (fill.empty()) throw context.file.ErrorAt(part, "a part needs a fill");

    const bool hasGroup = OpenGroupIfNeeded(part, outerContext);
    const double shadeOffset = AttributeNumber(part, "shade", context, DEFAULT_SHADE_OFFSET),
                 outlineWidth = AttributeNumber(part, "line", context, DEFAULT_PART_OUTLINE);
    const std::string fillRule = part.attribute("rule").value(), pathStart = "<path d=\"" + pathData + "\"";
    const std::string filledPathStart =
        pathStart + (fillRule.empty() ? "" : " fill-rule=\"" + fillRule + "\"") + " fill=\"";

    if (shadeOffset == 0 && !part.first_child()) {
        svg += filledPathStart + fill + "\"/>";
    } else {
        const std::string clipShape = pathStart + (fillRule.empty() ? "/>" : " clip-rule=\"" + fillRule + "\"/>"),
                          clipId = IdFor(clipShape);
        if (definedIds.insert(clipId).second)
            definitions += "<clipPath id=\"" + clipId + "\">" + clipShape + "</clipPath>";
        svg += "<g clip-path=\"url(#" + clipId + ")\">";
        if (shadeOffset != 0) {
            const std::string givenShade = AttributeText(part, "dark", context),
                              shadeColour = givenShade.empty() ? ModifyColour(fill, "dark") : givenShade;
            if (shadeColour.empty())
                throw context.file.ErrorAt(part,
                                           fill + " is no colour like #ffcb4f, so set the shade with dark=\"..\"");
            svg += filledPathStart + shadeColour + "\"/>" + filledPathStart + fill + "\" transform=\"" +
                   ShiftTowardsLight(context.transform, shadeOffset) + "\"/>";
        } else {
            svg += filledPathStart + fill + "\"/>";
        }
        WriteChildren(part, context);
        svg += "</g>";
    }
    if (outlineWidth != 0)
        WriteStroke(pathStart, AttributeText(part, "ink", context, DEFAULT_OUTLINE_COLOUR), outlineWidth);
    if (hasGroup) svg += "</g>";
}

/// Writes a <rope>, a line with an outline: a wide line in the colour of the outline, and a narrower one on it.
void SvgWriter::WriteRope(pugi::xml_node rope, const Context& outerContext) {
    const std::string pathStart = "<path d=\"" + AttributeText(rope, "d", outerContext) + "\"";
    const double width = AttributeNumber(rope, "width", outerContext, DEFAULT_ROPE_WIDTH),
                 outlineWidth = AttributeNumber(rope, "line", outerContext, DEFAULT_ROPE_OUTLINE);
    const bool hasGroup = OpenGroupIfNeeded(rope, outerContext);
    WriteStroke(pathStart, AttributeText(rope, "ink", outerContext, DEFAULT_OUTLINE_COLOUR), width + 2 * outlineWidth);
    WriteStroke(pathStart, AttributeText(rope, "fill", outerContext), width);
    if (hasGroup) svg += "</g>";
}

void SvgWriter::WriteStroke(const std::string& pathStart, const std::string& colour, double width) {
    svg += pathStart + " fill=\"none\" stroke=\"" + colour + "\" stroke-width=\"" + FormatNumber(width) +
           "\" stroke-linejoin=\"round\" stroke-linecap=\"round\"/>";
}

/// Writes the element that a <put> inserts. The attributes `from` and `id` of the <put> say which one. Those in
/// GROUP_ATTRIBUTES apply to the whole inserted element. All others are values that the element can use by name.
void SvgWriter::WriteInsertedElement(pugi::xml_node put, const Context& outerContext) {
    const std::string from = AttributeText(put, "from", outerContext), id = AttributeText(put, "id", outerContext);
    const SourceFile& file = from.empty() ? outerContext.file : sourceCache.Open(from, outerContext.file, put);
    const auto target = file.Find(id);
    if (!target)
        throw outerContext.file.ErrorAt(put,
                                        "no \"" + id + "\" in " + file.FileName() + AvailableNames(file.TopLevelIds()));
    if (outerContext.depth > MAX_INSERT_DEPTH)
        throw outerContext.file.ErrorAt(put, "\"" + id + "\" is inserted into itself");

    NamedValues values;
    for (auto attribute : put.attributes()) {
        const std::string name = attribute.name();
        if (name == "from" || name == "id" || GROUP_ATTRIBUTES.count(name)) continue;
        values[name] = Resolve(put, attribute.value(), outerContext);
    }
    const std::size_t elementStart = svg.size();
    const bool hasGroup = OpenGroupIfNeeded(put, outerContext);
    const std::size_t contentStart = svg.size();
    WriteNode(target,
              {file, values, ContextInside(put, outerContext).transform, outerContext.depth + 1, &outerContext});
    if (svg.size() == contentStart)
        svg.resize(elementStart);  // removes the empty group
    else if (hasGroup)
        svg += "</g>";
}

/// Writes the element that replaces a <slot>. If there is no such element, writes the children of the slot.
void SvgWriter::WriteSlot(pugi::xml_node slot, const Context& context) {
    const auto replacement = slotFile.Find(slot.attribute("name").value());
    const bool hasGroup = OpenGroupIfNeeded(slot, context);
    const Context innerContext = ContextInside(slot, context);
    if (replacement)
        WriteNode(replacement, {slotFile, /*values=*/{}, innerContext.transform, context.depth + 1, &context});
    else
        WriteChildren(slot, innerContext);
    if (hasGroup) svg += "</g>";
}

/// Adds an element that others refer to, such as a gradient or a mask, to the definitions. Returns its new id, a hash
/// of its content. So two files can use the same id for different elements.
std::string SvgWriter::AddDefinition(pugi::xml_node referringNode, const std::string& id, const Context& context) {
    const auto node = context.file.Find(id);
    if (!node) throw context.file.ErrorAt(referringNode, "no \"" + id + "\" in this file");
    if (context.depth > MAX_INSERT_DEPTH) throw context.file.ErrorAt(referringNode, "\"" + id + "\" refers to itself");

    // WritePlainElement appends to `svg`, so the SVG that has been written before is put aside.
    std::string svgBefore = std::move(svg);
    svg.clear();
    WritePlainElement(node, {context.file, /*values=*/{}, /*transform=*/{}, context.depth + 1, &context});
    const std::string definition = std::move(svg), newId = IdFor(definition);
    svg = std::move(svgBefore);

    if (definedIds.insert(newId).second) {
        const auto tagNameEnd = definition.find_first_of(" />", 1);
        definitions += definition.substr(0, tagNameEnd) + " id=\"" + newId + "\"" + definition.substr(tagNameEnd);
    }
    return newId;
}

}  // namespace bake
