/*
 * Turns drawings that use elements of their own (part, rope, put, slot) into plain SVG. Node walks
 * the source tree recursively and appends to the string `out`, while clip paths and elements that
 * others refer to collect in `defs`; Take joins the two at the end. A Place travels down the
 * recursion with the current file, the values set there, the turn, the depth and a pointer to the
 * place around it. Text, Number and Attribute send what they read through Resolved, which inserts
 * colours and calculated values. The pointers lead to places of callers that are still running, so
 * a Place must not be kept after the call.
 */
#include "Writer.h"

#include <cctype>
#include <cstring>

#include "Formula.h"
#include "Hash.h"

namespace bake {
namespace {

constexpr auto INK = "#2b2233";

/// The deepest nesting of inserted drawings. Deeper ones insert each other in a circle.
constexpr int DEEPEST_INSERT = 32;

// Elements that SVG shows only where something refers to them. Node skips them, and Define writes
// them once a reference needs them.
const std::set<std::string> UNSEEN = {"defs",   "linearGradient", "radialGradient", "clipPath", "mask",
                                      "filter", "pattern",        "symbol",         "marker"};
// For parts, ropes, puts and slots, these attributes go to a surrounding <g>, so that they affect
// the whole result. Put does not hand them on as values.
const std::set<std::string> GROUP_ATTRIBUTES = {"transform", "opacity", "clip-path", "mask", "filter"};

// These three characters are enough for text and for attributes in double quotes, which are the
// only ones written here.
std::string Escaped(const std::string& text) {
    std::string out;
    for (char c : text) {
        if (c == '&')
            out += "&amp;";
        else if (c == '<')
            out += "&lt;";
        else if (c == '"')
            out += "&quot;";
        else
            out += c;
    }
    return out;
}

// The letter in front is needed because an XML id must not begin with a digit.
std::string NameOf(const std::string& content) { return "d" + Hexadecimal(HashOf(content)); }

// Returns the letters, digits and hyphens from `start` on, or an empty string if there are none.
// The cast is needed because isalnum is undefined for negative characters, as in UTF-8 text.
std::string WordAt(const std::string& text, std::size_t start) {
    std::size_t end = start;
    while (end < text.size() && (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '-')) end++;
    return text.substr(start, end - start);
}

}  // namespace

void Writer::Children(pugi::xml_node parent, const Place& place) {
    for (auto child : parent) Node(child, place);
}

void Writer::Node(pugi::xml_node node, const Place& place) {
    const std::string name = node.name();
    // Text counts only inside text elements. Elsewhere it is mostly indentation, which would also
    // keep empty groups from being removed.
    if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) {
        const std::string parent = node.parent().name();
        if (parent == "text" || parent == "tspan") out += Escaped(node.value());
        return;
    }
    if (node.type() != pugi::node_element || UNSEEN.count(name)) return;
    // An invisible element is left out with everything in it, so its definitions do not reach the
    // output either.
    if (node.attribute("opacity") && Number(node, "opacity", place) == 0) return;
    if (name == "part")
        Part(node, place);
    else if (name == "rope")
        Rope(node, place);
    else if (name == "put")
        Put(node, place);
    else if (name == "slot")
        Slot(node, place);
    else
        Plain(node, place);
}

std::string Writer::Take() { return (defs.empty() ? "" : "<defs>" + defs + "</defs>") + std::move(out); }

// Colours come first, so a $name inside braces is already replaced when the formula is read. Text
// that Calculated inserts is not resolved again.
std::string Writer::Resolved(pugi::xml_node at, const std::string& text, const Place& place) const {
    if (text.find_first_of("${") == std::string::npos) return text;
    return Calculated(at, Coloured(at, text, place), place);
}

// Searches from the innermost place outwards and then in the palette, so an inserted drawing sees
// the values around it, and a value hides a palette colour of the same name. Returns null if the
// name is unknown.
const std::string* Writer::Value(const std::string& name, const Place& place) const {
    for (const Place* at = &place; at; at = at->around) {
        if (auto found = at->values.find(name); found != at->values.end()) return &found->second;
    }
    if (auto found = library.palette.find(name); found != library.palette.end()) return &found->second;
    return nullptr;
}

// Replaces $name and $name*change. In "$skin*dark", the name ends at index 5, where the * stands;
// the change "dark" follows from index 6, and copying goes on at index 10.
std::string Writer::Coloured(pugi::xml_node at, const std::string& text, const Place& place) const {
    std::string result;
    std::size_t done = 0;
    for (std::size_t dollar; (dollar = text.find('$', done)) != std::string::npos;) {
        result.append(text, done, dollar - done);
        const std::string name = WordAt(text, dollar + 1);
        done = dollar + 1 + name.size();
        const std::string* colour = Value(name, place);
        if (!colour) throw place.file.Fault(at, "unknown colour $" + name);
        if (done == text.size() || text[done] != '*') {
            result += *colour;
            continue;
        }
        const std::string change = WordAt(text, done + 1), changed = Changed(*colour, change);
        if (changed.empty())
            throw place.file.Fault(at,
                                   "a colour can only be changed with *dark, *light or *ink: $" + name + "*" + change);
        done += 1 + change.size();
        result += changed;
    }
    return result.append(text, done);
}

std::string Writer::Calculated(pugi::xml_node at, const std::string& text, const Place& place) const {
    std::string result;
    std::size_t done = 0;
    // Reads the number at the beginning of a value; a value that begins with none counts as 0.
    auto number = [&](const std::string& name) {
        const std::string* value = Value(name, place);
        if (!value) throw place.file.Fault(at, "unknown value {" + name + "}");
        return std::strtod(value->c_str(), nullptr);
    };
    for (std::size_t open; (open = text.find('{', done)) != std::string::npos;) {
        const std::size_t close = text.find('}', open);
        if (close == std::string::npos) throw place.file.Fault(at, "a } is missing after {");
        result.append(text, done, open - done);
        const std::string formula = text.substr(open + 1, close - open - 1);
        done = close + 1;
        // A lone name is inserted exactly as its value is written, without passing through
        // Calculate and Decimal. Anything else is a formula.
        if (const std::string* word = Value(formula, place)) {  // the value may be a word: "human-{mood}"
            result += *word;
            continue;
        }
        // Calculate does not know the drawing, so its error is thrown again with the element where
        // the formula stands.
        try {
            result += Decimal(Calculate(formula, number));
        } catch (const std::invalid_argument& error) {
            throw place.file.Fault(at, error.what());
        }
    }
    return result.append(text, done);
}

// `other` stands in for a missing attribute only and is not resolved; an attribute that is present
// but empty gives an empty text.
std::string Writer::Text(pugi::xml_node node, const char* attribute, const Place& place, const char* other) const {
    auto given = node.attribute(attribute);
    return given ? Resolved(node, given.value(), place) : other;
}

double Writer::Number(pugi::xml_node node, const char* attribute, const Place& place, double other) const {
    auto given = node.attribute(attribute);
    if (!given) return other;
    const std::string text = Resolved(node, given.value(), place);
    if (auto number = NumberIn(text)) return *number;
    throw place.file.Fault(node, std::string(attribute) + "=\"" + text + "\" is not a number");
}

// Returns the place for the content of an element. Only the turn changes: it adds up over nested
// transforms, so that Part can shade a shape according to its final direction.
Writer::Place Writer::Within(pugi::xml_node node, const Place& place) const {
    Place inside = place;
    if (node.attribute("transform")) inside.turn = place.turn * TurnOf(Text(node, "transform", place));
    return inside;
}

/// Opens a <g> if the element has attributes that need one. Returns whether it did.
bool Writer::OpenGroup(pugi::xml_node node, const Place& place) {
    std::string attributes;
    for (auto attribute : node.attributes()) {
        if (GROUP_ATTRIBUTES.count(attribute.name())) attributes += Attribute(attribute, node, place);
    }
    if (attributes.empty()) return false;
    out += "<g" + attributes + ">";
    return true;
}

// Two files may use the same id for different things, so a reference is replaced by the id that
// Define returns. This adds the definition as a side effect. Links that do not begin with # stay
// as they are.
std::string Writer::Attribute(pugi::xml_attribute attribute, pugi::xml_node node, const Place& place) {
    std::string name = attribute.name(), value = Resolved(node, attribute.value(), place);
    if (auto at = value.find("url(#"); at != std::string::npos) {
        const auto start = at + std::strlen("url(#"), end = value.find(')', start);
        value = value.substr(0, start) + Define(node, value.substr(start, end - start), place) + ")";
    } else if ((name == "href" || name == "xlink:href") && value[0] == '#') {
        value = "#" + Define(node, value.substr(1), place);
    }
    return " " + name + "=\"" + Escaped(value) + "\"";
}

void Writer::Plain(pugi::xml_node node, const Place& place) {
    const std::size_t start = out.size();
    out += std::string("<") + node.name();
    for (auto attribute : node.attributes()) {
        // The id is dropped, because a drawing that is inserted twice would otherwise repeat it.
        // References use the ids from Define.
        if (std::strcmp(attribute.name(), "id")) out += Attribute(attribute, node, place);
    }
    if (!node.first_child()) {
        out += "/>";
        return;
    }
    out += ">";
    const std::size_t inside = out.size();
    Children(node, Within(node, place));
    // A group whose children drew nothing is taken back, including its opening tag. Other elements
    // stay even when empty, since an empty mask or clip path still has an effect.
    if (out.size() == inside && !std::strcmp(node.name(), "g"))
        out.resize(start);
    else
        out += std::string("</") + node.name() + ">";
}

// Draws a shape in layers: its shadow, its fill, its children cut off at its edge, and the outline
// on top.
void Writer::Part(pugi::xml_node part, const Place& outside) {
    const Place place = Within(part, outside);
    const std::string fill = Text(part, "fill", place);
    const std::string d = part.attribute("d")
                              ? Text(part, "d", place)
                              : OutlineOf([&](const char* measure) { return Number(part, measure, place); });
    if (d.empty()) throw place.file.Fault(part, "a part needs d, or measures of an ellipse, a box, a star or a swing");
    if (fill.empty()) throw place.file.Fault(part, "a part needs a fill");

    const bool isGroup = OpenGroup(part, outside);
    const double shade = Number(part, "shade", place, 2.4), line = Number(part, "line", place, 2.2);
    const std::string rule = part.attribute("rule").value(), path = "<path d=\"" + d + "\"";
    const std::string face = path + (rule.empty() ? "" : " fill-rule=\"" + rule + "\"") + " fill=\"";

    // Nothing can reach beyond the edge of a flat part without children, so it needs no clip path.
    if (shade == 0 && !part.first_child()) {
        out += face + fill + "\"/>";
    } else {
        // The id depends on the outline and its rule alone, so parts of the same shape share one
        // clip path.
        const std::string clip = path + (rule.empty() ? "/>" : " clip-rule=\"" + rule + "\"/>"), id = NameOf(clip);
        if (defined.insert(id).second) defs += "<clipPath id=\"" + id + "\">" + clip + "</clipPath>";
        out += "<g clip-path=\"url(#" + id + ")\">";
        if (shade != 0) {
            const std::string dark = Text(part, "dark", place), below = dark.empty() ? Changed(fill, "dark") : dark;
            if (below.empty()) throw place.file.Fault(part, fill + " has no darker shade; set dark=\"..\"");
            // The dark face lies below, and the same shape in the fill colour is moved on top of
            // it. The strip that stays uncovered is the shadow, and the clip path cuts off what
            // the moved shape covers outside. The turn includes the part's own transform, because
            // the path is drawn inside that transform.
            out += face + below + "\"/>" + face + fill + "\" transform=\"" + TowardsLight(place.turn, shade) + "\"/>";
        } else {
            out += face + fill + "\"/>";
        }
        Children(part, place);
        out += "</g>";
    }
    // The outline comes after the clipped group has ended. A stroke is centred on its path, so a
    // line of 2.2 reaches 1.1 outwards, and clipping would remove that half.
    if (line != 0) Stroke(path, Text(part, "ink", place, INK), line);
    if (isGroup) out += "</g>";
}

void Writer::Rope(pugi::xml_node rope, const Place& outside) {
    const std::string path = "<path d=\"" + Text(rope, "d", outside) + "\"";
    const double width = Number(rope, "width", outside, 3), line = Number(rope, "line", outside, 2);
    const bool isGroup = OpenGroup(rope, outside);
    Stroke(path, Text(rope, "ink", outside, INK), width + 2 * line);
    Stroke(path, Text(rope, "fill", outside), width);
    if (isGroup) out += "</g>";
}

// `path` is an unfinished element, such as <path d="..", which this completes.
void Writer::Stroke(const std::string& path, const std::string& colour, double width) {
    out += path + " fill=\"none\" stroke=\"" + colour + "\" stroke-width=\"" + Decimal(width) +
           "\" stroke-linejoin=\"round\" stroke-linecap=\"round\"/>";
}

// Inserts a drawing from this or another file. The id may contain values: with the pose "open",
// "hand-{pose}" inserts "hand-open".
void Writer::Put(pugi::xml_node put, const Place& outside) {
    const std::string from = Text(put, "from", outside), id = Text(put, "id", outside);
    const SourceFile& file = from.empty() ? outside.file : library.Open(from, outside.file, put);
    const auto target = file.Find(id);
    if (!target) throw outside.file.Fault(put, "no \"" + id + "\" in " + file.Name() + ThereAre(file.Ids()));
    // Without this limit, drawings that insert each other would recurse until the stack overflows.
    if (outside.depth > DEEPEST_INSERT) throw outside.file.Fault(put, "\"" + id + "\" is inserted into itself");

    Colours values;
    for (auto attribute : put.attributes()) {
        const std::string name = attribute.name();
        if (name == "from" || name == "id" || GROUP_ATTRIBUTES.count(name)) continue;
        // The remaining attributes become values of the inserted drawing. They are resolved here,
        // with the values outside, because Value returns a text as it is stored.
        values[name] = Resolved(put, attribute.value(), outside);
    }
    const std::size_t start = out.size();
    const bool isGroup = OpenGroup(put, outside);
    const std::size_t inside = out.size();
    Node(target, {file, values, Within(put, outside).turn, outside.depth + 1, &outside});
    if (out.size() == inside)
        out.resize(start);  // removes the empty group
    else if (isGroup)
        out += "</g>";
}

// Shows what the wearer's file has under the name of the slot, or else the slot's own children as
// a default. The worn drawing finds its references in the wearer's file but still sees the values
// around the slot.
void Writer::Slot(pugi::xml_node slot, const Place& place) {
    const auto worn = wearer.Find(slot.attribute("name").value());
    const bool isGroup = OpenGroup(slot, place);
    const Place inside = Within(slot, place);
    if (worn)
        Node(worn, {wearer, {}, inside.turn, place.depth + 1, &place});
    else
        Children(slot, inside);
    if (isGroup) out += "</g>";
}

/// Adds an element that others refer to, such as a gradient or a mask, to the definitions. Returns its new id, a hash
/// of its content, so that ids from different files never collide.
std::string Writer::Define(pugi::xml_node at, const std::string& id, const Place& place) {
    const auto node = place.file.Find(id);
    if (!node) throw place.file.Fault(at, "no \"" + id + "\" in this file");
    if (place.depth > DEEPEST_INSERT) throw place.file.Fault(at, "\"" + id + "\" refers to itself");
    // The caller may be in the middle of a tag, so its output is set aside while Plain writes the
    // definition to `out`, and is put back afterwards.
    std::string before = std::move(out);
    out.clear();
    // Calls Plain because Node would skip a gradient or mask. Values still come from the
    // surrounding place, so one gradient with two different colours gives two definitions.
    // Whatever it refers to itself is added to `defs` before it.
    Plain(node, {place.file, {}, {}, place.depth + 1, &place});
    const std::string text = std::move(out), name = NameOf(text);
    out = std::move(before);
    if (defined.insert(name).second) {
        const auto end = text.find_first_of(" />", 1);
        defs += text.substr(0, end) + " id=\"" + name + "\"" + text.substr(end);
    }
    return name;
}

}  // namespace bake
