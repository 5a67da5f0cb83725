// Finds mistakes that can be recognised in any content file, such as negative times and misspelt layers.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "check/Checks.h"
#include "engine/data/Text.h"

namespace {
/// Numbers whose names end like this are times, distances, amounts or prices, so they cannot be negative.
constexpr std::string_view NON_NEGATIVE_ENDINGS[] = {
    "time",        "delay",    "duration",   "interval",   "seconds",  "radius",   "castingrange", "areaofeffect",
    "floatheight", "stealamt", "bonusvalue", "percentage", "point",    "cooldown", "cost",         "price",
    "mana",        "health",   "exp",        "scores",     "width",    "length",   "fps",          "reward",
    "required",    "usage",    "tapcount",   "addition",   "decrement"};

bool CannotBeNegative(std::string_view name) {
    const std::string lower = Text::Lower(name);
    return std::ranges::any_of(NON_NEGATIVE_ENDINGS, [&](std::string_view ending) { return lower.ends_with(ending); });
}

/// Returns the name of the upper limit that belongs to a lower limit: "intervalMax" for "intervalMin", "max" for "min".
/// Returns an empty text for other names, also for those that contain "min" by chance, such as "terminal".
std::string UpperLimitName(std::string_view name) {
    std::string upperName(name);
    for (const auto& [minWord, maxWord] : {std::pair("min", "max"), std::pair("Min", "Max")})
        if (const std::size_t position = upperName.find(minWord);
            position == 0 || (position != upperName.npos && *minWord == 'M'))
            return upperName.replace(position, 3, maxWord);
    return {};
}

/// Returns the value of an element's attribute, or of its child element with this name.
std::string_view ValueOf(pugi::xml_node element, const std::string& name) {
    const pugi::xml_attribute attribute = element.attribute(name.c_str());
    return attribute ? attribute.value() : element.child(name.c_str()).child_value();
}

/// Elements that need a position. Without one they would stand in the middle of the stage.
constexpr std::pair<std::string_view, const char*> REQUIRED_POSITIONS[] = {
    {"PathPoint", "position"},   {"EnemySpawn", "assignedSpawnPos"}, {"ObstacleSpawn", "position"},
    {"SwitchSpawn", "position"}, {"SceneAssetSpawn", "position"},    {"NPCSpawn", "spawnPos"}};

/// Layers and tags that the code uses by name. Others are allowed, unless they look like a misspelt one of these.
const std::vector<std::string> KNOWN_LAYERS = {"Player", "Enemy", "Projectile", "Walkable"},
                               KNOWN_TAGS = {"Player", "Enemy",          "Item",        "Obstacle",    "Terrain",
                                             "2DGUI",  "MainMenuCamera", "Select Left", "Select Right"};

/// Objects with a larger coordinate are too far away to be seen.
constexpr double MAX_COORDINATE = 20000;

template <class... Args>
void ReportSlip(const XmlFile& file, int line, fmt::format_string<Args...> pattern, Args&&... args) {
    Faults::Report({file.name, line, fmt::format(pattern, std::forward<Args>(args)...)});
}

/// Checks the value `text` of the member `name`. Reports a number below 0 where that makes no sense, and a lower limit
/// above its upper limit. `element` is the XML element that contains both limits.
void CheckNumber(const XmlFile& file, int line, pugi::xml_node element, std::string_view name, std::string_view text) {
    const bool isSingleNumber = text.find(' ') == text.npos;  // several numbers are a position, for example
    const bool isNegative = text.size() > 1 && text[0] == '-' && isSingleNumber;
    if (isNegative && CannotBeNegative(name)) ReportSlip(file, line, "{} is below 0", name);

    const std::string upperName = text.empty() ? "" : UpperLimitName(name);
    const std::string_view upperValue = upperName.empty() ? "" : ValueOf(element, upperName);
    if (!upperValue.empty() && std::atof(std::string(text).c_str()) > std::atof(std::string(upperValue).c_str()))
        ReportSlip(file, line, "{} is above {}", name, upperName);
}

/// Reports invalid colours, and layers and tags that look misspelt.
void CheckColorLayerOrTag(const XmlFile& file, int line, std::string_view name, std::string_view text) {
    if (name == "hexCode" && (text.size() != 6 || text.find_first_not_of("0123456789ABCDEFabcdef") != text.npos))
        ReportSlip(file, line, "{} is not a colour: write it like FFCC00", text);

    const bool isLayer = name == "layer" || name.ends_with("RespondLayer") || name.ends_with("layerMask");
    const std::vector<std::string>& knownNames = isLayer ? KNOWN_LAYERS : KNOWN_TAGS;
    if (!(isLayer || name == "tag") || std::ranges::count(knownNames, text)) return;
    if (const std::string suggestion = SuggestNearest(text, knownNames); !suggestion.empty())
        ReportSlip(file, line, "there is no {} \"{}\"{}", name, text, suggestion);
}

void CheckObjectAttributes(const XmlFile& file, pugi::xml_node object) {
    for (const char* attributeName : {"position", "angles"})
        if (const pugi::xml_attribute attribute = object.attribute(attributeName);
            attribute && Text::Split(attribute.value(), " ").size() != 3)
            ReportSlip(file, file.LineOf(object, attribute), "{} needs three numbers", attributeName);
    for (const std::string& factor : Text::Split(object.attribute("scale").value(), " "))
        if (std::atof(factor.c_str()) == 0)
            ReportSlip(file, file.LineOf(object), "an object with a scale of 0 is invisible");
    for (const std::string& coordinate : Text::Split(object.attribute("position").value(), " "))
        if (std::abs(std::atof(coordinate.c_str())) > MAX_COORDINATE)
            ReportSlip(file, file.LineOf(object), "an object at {} is too far away to be seen", coordinate);
}

void CheckMenuPanel(const XmlFile& file, pugi::xml_node panel) {
    const std::string type = panel.attribute("type").value();
    if (!std::string_view(panel.attribute("panel").value()).ends_with("/" + type))
        ReportSlip(file, file.LineOf(panel), "the panel of type \"{}\" must have the same name as its type", type);
}

/// Returns the name of an object or the type of a panel. Returns an empty text for other elements.
std::string_view NameOf(pugi::xml_node element) {
    if (std::string_view(element.name()) == "Object") return element.attribute("name").value();
    return element.attribute("panel") ? element.attribute("type").value() : "";
}

/// Checks the elements directly inside this one: their numbers, and that objects and panels have different names. Also
/// reports text between the elements, which the game ignores.
void CheckChildren(const XmlFile& file, pugi::xml_node element) {
    const bool hasChildElements =
        element.find_child([](pugi::xml_node inner) { return inner.type() == pugi::node_element; });
    std::vector<std::string_view> names;
    for (const pugi::xml_node child : element.children()) {
        if (child.type() == pugi::node_pcdata && hasChildElements && !Text::Trim(child.value()).empty())
            ReportSlip(file, file.LineOf(element), "the text \"{}\" has no effect here", Text::Trim(child.value()));
        if (child.type() != pugi::node_element) continue;

        CheckNumber(file, file.LineOf(child), element, child.name(), child.child_value());
        if (std::string_view(child.name()) == "MenuPanel") CheckMenuPanel(file, child);
        const std::string_view name = NameOf(child);
        if (!name.empty() && std::ranges::count(names, name))
            ReportSlip(file, file.LineOf(child), "there are two \"{}\" here: give one of them another name", name);
        names.push_back(name);
    }
}
}  // namespace

/// Checks an element, its attributes, and the elements directly inside it.
void Checks::CheckXmlElement(const XmlFile& file, pugi::xml_node element) {
    for (const pugi::xml_attribute attribute : element.attributes()) {
        const int line = file.LineOf(element, attribute);
        CheckNumber(file, line, element, attribute.name(), attribute.value());
        CheckColorLayerOrTag(file, line, attribute.name(), attribute.value());
    }
    for (const auto& [elementName, positionMember] : REQUIRED_POSITIONS)
        if (elementName == element.name() && !element.child(positionMember) && !element.attribute(positionMember))
            ReportSlip(file, file.LineOf(element), "\"{}\" has no {}", ValueOf(element, "name"), positionMember);
    if (std::string_view(element.name()) == "Object") CheckObjectAttributes(file, element);
    CheckChildren(file, element);
}
