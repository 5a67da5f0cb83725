// Finds slips that can be recognised in any content file, whatever it is for.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "check/Checks.h"
#include "engine/data/Text.h"

namespace {
/// Numbers whose names end like this are times, distances, amounts or prices, so they cannot be negative.
constexpr std::string_view MEASURES[] = {
    "time",        "delay",    "duration",   "interval",   "seconds",  "radius",   "castingrange", "areaofeffect",
    "floatheight", "stealamt", "bonusvalue", "percentage", "point",    "cooldown", "cost",         "price",
    "mana",        "health",   "exp",        "scores",     "width",    "length",   "fps",          "reward",
    "required",    "usage",    "tapcount",   "addition",   "decrement"};

bool IsMeasure(std::string_view name) {
    const std::string lower = Text::Lower(name);
    return std::ranges::any_of(MEASURES, [&](std::string_view end) { return lower.ends_with(end); });
}

/// Returns the name of the upper limit that belongs to a lower limit: "intervalMax" for "intervalMin". Returns an empty
/// text for other names.
std::string UpperEnd(std::string_view name) {
    std::string upper(name);
    for (const auto& [least, most] : {std::pair("min", "max"), std::pair("Min", "Max")})
        if (const std::size_t at = upper.find(least); at == 0 || (at != upper.npos && *least == 'M'))
            return upper.replace(at, 3, most);
    return {};
}

/// Returns the value of an element's attribute, or of its child element with this name.
std::string_view Said(pugi::xml_node element, const std::string& name) {
    const pugi::xml_attribute attribute = element.attribute(name.c_str());
    return attribute ? attribute.value() : element.child(name.c_str()).child_value();
}

/// Elements that need a position. Without one they would stand in the middle of the stage.
constexpr std::pair<std::string_view, const char*> PLACES[] = {
    {"PathPoint", "position"},   {"EnemySpawn", "assignedSpawnPos"}, {"ObstacleSpawn", "position"},
    {"SwitchSpawn", "position"}, {"SceneAssetSpawn", "position"},    {"NPCSpawn", "spawnPos"}};

/// Layers and tags that the code uses by name. Others are allowed, unless they look like a misspelt one of these.
const std::vector<std::string> LAYERS = {"Player", "Enemy", "Projectile", "Walkable"},
                               TAGS = {"Player", "Enemy",          "Item",        "Obstacle",    "Terrain",
                                       "2DGUI",  "MainMenuCamera", "Select Left", "Select Right"};

/// Positions beyond this are mistakes.
constexpr double FARTHEST = 20000;

template <class... Args>
void Tell(const XmlFile& file, int line, fmt::format_string<Args...> form, Args&&... args) {
    Faults::Report({file.name, line, fmt::format(form, std::forward<Args>(args)...)});
}

void LookAtNumber(const XmlFile& file, int line, pugi::xml_node element, std::string_view name, std::string_view text) {
    const bool isBelow0 = text.size() > 1 && text[0] == '-' && text.find(' ') == text.npos;
    if (isBelow0 && IsMeasure(name)) Tell(file, line, "{} is below 0", name);
    const std::string upper = text.empty() ? "" : UpperEnd(name);
    const std::string_view most = upper.empty() ? "" : Said(element, upper);
    if (!most.empty() && std::atof(std::string(text).c_str()) > std::atof(std::string(most).c_str()))
        Tell(file, line, "{} is above {}", name, upper);
}

void LookAtWord(const XmlFile& file, int line, std::string_view name, std::string_view text) {
    if (name == "hexCode" && (text.size() != 6 || text.find_first_not_of("0123456789ABCDEFabcdef") != text.npos))
        Tell(file, line, "{} is not a colour: write it like FFCC00", text);
    const bool isLayer = name == "layer" || name.ends_with("RespondLayer") || name.ends_with("layerMask");
    const std::vector<std::string>& known = isLayer ? LAYERS : TAGS;
    if (!(isLayer || name == "tag") || std::ranges::count(known, text)) return;
    if (const std::string meant = SuggestNearest(text, known); !meant.empty())
        Tell(file, line, "there is no {} \"{}\"{}", name, text, meant);
}

void LookAtObject(const XmlFile& file, pugi::xml_node object) {
    for (const char* place : {"position", "angles"})
        if (const pugi::xml_attribute attribute = object.attribute(place);
            attribute && Text::Split(attribute.value(), " ").size() != 3)
            Tell(file, file.LineOf(object, attribute), "{} needs three numbers", place);
    for (const std::string& number : Text::Split(object.attribute("scale").value(), " "))
        if (std::atof(number.c_str()) == 0) Tell(file, file.LineOf(object), "an object with a scale of 0 is invisible");
    for (const std::string& number : Text::Split(object.attribute("position").value(), " "))
        if (std::abs(std::atof(number.c_str())) > FARTHEST)
            Tell(file, file.LineOf(object), "an object at {} is too far away to be seen", number);
}

void LookAtPanel(const XmlFile& file, pugi::xml_node panel) {
    const std::string type = panel.attribute("type").value();
    if (!std::string_view(panel.attribute("panel").value()).ends_with("/" + type))
        Tell(file, file.LineOf(panel), "the panel of type \"{}\" must have the same name as its type", type);
}

/// Returns the name of an object or the type of a panel. Returns an empty text for other elements.
std::string_view NameOf(pugi::xml_node element) {
    if (std::string_view(element.name()) == "Object") return element.attribute("name").value();
    return element.attribute("panel") ? element.attribute("type").value() : "";
}

void LookInside(const XmlFile& file, pugi::xml_node element) {
    const bool isParent = element.find_child([](pugi::xml_node inner) { return inner.type() == pugi::node_element; });
    std::vector<std::string_view> names;
    for (const pugi::xml_node inner : element.children()) {
        if (inner.type() == pugi::node_pcdata && isParent && !Text::Trim(inner.value()).empty())
            Tell(file, file.LineOf(element), "the text \"{}\" has no effect here", Text::Trim(inner.value()));
        if (inner.type() != pugi::node_element) continue;
        LookAtNumber(file, file.LineOf(inner), element, inner.name(), inner.child_value());
        if (std::string_view(inner.name()) == "MenuPanel") LookAtPanel(file, inner);
        const std::string_view name = NameOf(inner);
        if (!name.empty() && std::ranges::count(names, name))
            Tell(file, file.LineOf(inner), "there are two \"{}\" here", name);
        names.push_back(name);
    }
}
}  // namespace

void Checks::LookForSlips(const XmlFile& file, pugi::xml_node element) {
    for (const pugi::xml_attribute attribute : element.attributes()) {
        const int line = file.LineOf(element, attribute);
        LookAtNumber(file, line, element, attribute.name(), attribute.value());
        LookAtWord(file, line, attribute.name(), attribute.value());
    }
    for (const auto& [name, place] : PLACES)
        if (name == element.name() && !element.child(place) && !element.attribute(place))
            Tell(file, file.LineOf(element), "\"{}\" has no {}", Said(element, "name"), place);
    if (std::string_view(element.name()) == "Object") LookAtObject(file, element);
    LookInside(file, element);
}
