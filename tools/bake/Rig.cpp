/*
 * Reads an animated figure and the rig that it builds on, and turns both into looks, poses and
 * clips. The rig is read first and the figure second, so that the figure's values, poses and clips
 * change or replace those of the rig. The values at rest decide which names poses and keys may
 * set, so they must be complete before any pose or clip is read. Clips that copy others are filled
 * when all clips are known. Mistakes in the sources are thrown as errors at the node that caused
 * them.
 */
#include "Rig.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>

namespace bake {
namespace {

/// The deepest chain of poses that build on each other. Longer chains are circular.
constexpr int DEEPEST_POSE = 16;
/// Pixels at 1x per unit of the battlefield.
constexpr double PIXELS_IN_UNIT = 4;

/// The folder of the characters. Figures in other folders are effects.
constexpr auto FIGURES = "figures";

// The names that a key's `ease` may have. ReadKey lists them in its error message.
const std::map<std::string, Ease> EASES = {{"smooth", Ease::Smooth}, {"fast", Ease::Fast}, {"soft", Ease::Soft},
                                           {"flow", Ease::Flow},     {"even", Ease::Even}, {"spring", Ease::Spring},
                                           {"jump", Ease::Jump}};

/// The elements of a figure's file and their attributes. An empty set allows all values that the rig knows.
const std::map<std::string, std::set<std::string>> ELEMENTS = {
    {"look", {}},
    {"face", {"scale", "x", "y", "weight", "place"}},
    {"rest", {}},
    {"let", {"name", "is"}},
    {"spring", {"name", "of", "speed", "damping", "most"}},
    {"pose", {}},
    {"clip", {"name", "kind", "like", "rate", "frames", "loop", "ability"}},
    {"key", {}},
    {"wave", {"of", "height", "period", "start"}},
    {"stride", {"foot", "lift", "start", "ground", "roll"}},
    {"g", {}},
    {"linearGradient", {}},
    {"radialGradient", {}}};

// The set drops duplicates and is sorted, which std::includes in IsMeant relies on.
std::set<std::string> WordsOf(const std::string& text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

// Empty if the figure has no rig and stands on its own.
std::string BaseOf(const Drawing& own) { return own.Root().attribute("from").value(); }

/// Opens the rig's drawing. Returns the figure's own drawing if it has no rig.
Drawing OpenBase(const Folders& folders, const Drawing& own) {
    const std::string file = BaseOf(own);
    if (file.empty()) return own;
    // Checked here so that the error points to the figure that names the rig.
    if (!std::filesystem::is_regular_file(folders.content / "art" / file))
        throw own.Fault(own.Root(), "no file " + file);
    return Drawing(folders, file);
}

}  // namespace

// `own` must be initialised first, because the other members are read from it. The poses and
// `clipNodes` keep pointers to `own` and `base`, so they hold only while the Rig stays where it
// is.
Rig::Rig(const Folders& folders, const std::filesystem::path& file)
    : own(folders, file),
      base(OpenBase(folders, own)),
      baseFile(BaseOf(own).empty() ? file.generic_string() : BaseOf(own)),
      kinds(WordsOf(own.Root().attribute("kind").value())),
      pace(own.Number(own.Root(), "pace", 1)) {
    // Without a rig, `base` is the figure's own drawing. Reading `own` as well would then add its
    // springs, poses and derived values twice.
    const bool hasBase = !BaseOf(own).empty();
    CheckWords(own);
    if (hasBase) CheckWords(base);
    if (file.parent_path() == FIGURES) ReadSide();
    ReadLook();
    ReadValues(base);
    if (hasBase) ReadValues(own);
    // Check all poses, even those that no clip uses.
    for (auto& [from, node] : poses) PoseNamed(*from, node, node.attribute("name").value());
    for (auto node : base.Root().children("clip")) ReadClip(base, node);
    if (hasBase) {
        for (auto node : own.Root().children("clip")) ReadClip(own, node);
        CheckParts();
    }
    CopyClips();
    ReadAbilities();
}

// The contour colour shows the side: `$friend` if the kinds include "unit", otherwise `$foe`.
void Rig::ReadSide() { contour = own.Colour(own.Root(), kinds.count("unit") ? "$friend" : "$foe"); }

void Rig::ReadAbilities() {
    std::istringstream names(own.Root().attribute("abilities").value());
    // Names are separated by commas, and the spaces before a name are skipped. "jump, big jump"
    // gives "jump" and "big jump", since spaces within a name stay.
    for (std::string name; std::getline(names >> std::ws, name, ',');) {
        if (!clipNodes.count(name))
            throw own.Fault(own.Root(), "no clip \"" + name + "\"" + ThereAre(clips, &Motion::name));
        abilities.insert(name);
    }
}

/// Fills clips with `like`. They copy the figure's version of the other clip, whether it comes from the rig or the
/// figure.
void Rig::CopyClips() {
    for (auto& clip : clips) {
        auto& [source, node] = clipNodes.at(clip.name);
        auto like = node.attribute("like");
        if (!like) continue;
        auto model = std::find_if(clips.begin(), clips.end(), [&](auto& other) { return other.name == like.value(); });
        // A model without keys has not been filled yet. A clip that itself uses `like` can
        // therefore serve as a model only if it comes earlier in `clips`. A clip that has no keys
        // and names itself ends here too.
        if (model == clips.end() || model->keys.empty()) {
            throw source->Fault(
                node, "no clip \"" + std::string(like.value()) + "\" to be like" + ThereAre(clips, &Motion::name));
        }
        // The assignment below overwrites the name. `clipNodes` is left alone, so Plays and Fault
        // still use the node of the copying clip, including its `ability`.
        const std::string name = clip.name;
        clip = *model;
        clip.name = name;
    }
}

void Rig::CheckWords(const Drawing& source) const {
    // Takes the children of the root and those of its clips. What lies deeper, such as the shapes
    // in a `g`, is not checked here.
    for (auto& found : source.Root().select_nodes("* | clip/*")) {
        const auto node = found.node();
        auto element = ELEMENTS.find(node.name());
        if (element == ELEMENTS.end()) throw source.Fault(node, "a figure has no <" + std::string(node.name()) + ">");
        for (auto attribute : node.attributes()) {
            // Elements with an empty set are let through. Names in `look`, `pose` and `key` are
            // compared with the known values later, in ReadLook and Set.
            if (element->second.empty() || element->second.count(attribute.name())) continue;
            throw source.Fault(node, "a " + element->first + " has no " + attribute.name());
        }
    }
}

/// Checks that each part of the figure is used by a slot or by another part. Otherwise its name is misspelt.
void Rig::CheckParts() const {
    std::set<std::string> wanted, beginnings;
    for (auto& slot : base.Root().select_nodes(".//slot")) wanted.insert(slot.node().attribute("name").value());
    // A `put` with `from` does not count as a use of the figure's own part.
    for (auto& put : own.Root().select_nodes(".//put[not(@from)]")) {
        const std::string id = put.node().attribute("id").value();
        const std::size_t brace = id.find('{');  // "mouth-{mood}" uses all parts that begin with "mouth-"
        brace == std::string::npos ? wanted.insert(id) : beginnings.insert(id.substr(0, brace));
    }
    for (auto part : own.Root().children("g")) {
        const std::string id = part.attribute("id").value();
        const bool isWanted =
            wanted.count(id) || std::any_of(beginnings.begin(), beginnings.end(), [&](auto& beginning) {
                // Compares just the start of the id, so "mouth-happy" fits the beginning "mouth-".
                // An id shorter than the beginning never fits.
                return id.compare(0, beginning.size(), beginning) == 0;
            });
        if (!isWanted) throw own.Fault(part, "the rig has no slot \"" + id + "\"" + ThereAre(wanted));
    }
}

// A node is meant for this figure if the figure has all the kinds that the node lists. `kind="unit
// rider"` needs both words, and a node without `kind` suits all figures.
bool Rig::IsMeant(pugi::xml_node node) const {
    const auto needed = WordsOf(node.attribute("kind").value());
    return std::includes(kinds.begin(), kinds.end(), needed.begin(), needed.end());
}

/// Reads the look. The rig defines all of its values, and the figure can change them. `sleeve="$cloth"` uses the cloth
/// colour of the figure.
void Rig::ReadLook() {
    // The first loop rejects names that the rig does not define. The second can then go through
    // the rig's attributes alone without missing a change.
    const auto standard = base.Root().child("look"), given = own.Root().child("look");
    for (auto attribute : given.attributes()) {
        if (!standard.attribute(attribute.name())) {
            throw own.Fault(given, "the rig has no look \"" + std::string(attribute.name()) + "\"" +
                                       ThereAre(standard.attributes(), &pugi::xml_attribute::name));
        }
    }
    for (auto attribute : standard.attributes()) {
        // `look` is still being filled and already has the figure's changes. A value that refers
        // to another look must therefore come after it in the rig.
        const std::string name = attribute.name(), usual = base.Colour(standard, attribute.value(), look);
        auto change = given.attribute(name.c_str());
        const std::string value = change ? own.Colour(given, change.value(), look) : usual;
        const auto number = NumberIn(value);
        // The rig's usual value sets the type: a number can be replaced only by a number and a
        // colour only by a colour. Other words may change freely.
        if (NumberIn(usual) && !number) throw own.Fault(given, name + "=\"" + value + "\" is not a number");
        if (IsColour(usual) && !IsColour(value)) {
            throw own.Fault(given, name + "=\"" + value + "\" is no colour like $gold or #ffcb4f");
        }
        look[name] = value;
        if (number) rest.numbers[name] = *number;  // so that formulas can use it and poses can change it
    }
}

// Called for the rig and then for the figure. A value at rest replaces an earlier one of the same
// name, even a number from the look, while derived values, springs and poses are added to the
// list. Their order matters to PoseNamed, which applies the rig's version of a pose first.
void Rig::ReadValues(const Drawing& source) {
    for (auto attribute : source.Root().child("rest").attributes()) {
        if (auto number = NumberIn(attribute.value()))
            rest.numbers[attribute.name()] = *number;
        else
            rest.words[attribute.name()] = attribute.value();
    }
    for (auto node : source.Root().children("let")) {
        derived.push_back({source.Text(node, "name"), source.Text(node, "is")});
    }
    for (auto node : source.Root().children("spring")) {
        springs.push_back({source.Text(node, "name"), source.Text(node, "of"), source.Number(node, "speed", 3),
                           source.Number(node, "damping", 0.4), source.Number(node, "most", 24)});
    }
    for (auto node : source.Root().children("pose")) {
        if (IsMeant(node)) poses.emplace_back(&source, node);
    }
}

void Rig::ReadClip(const Drawing& source, pugi::xml_node node) {
    const std::string name = source.Text(node, "name");
    if (!IsMeant(node)) return;

    // A clip of the figure replaces the rig's clip of the same name and keeps its position in the
    // list.
    auto place = std::find_if(clips.begin(), clips.end(), [&](auto& clip) { return clip.name == name; });
    if (place == clips.end()) place = clips.insert(clips.end(), Motion{});
    // Points to the latest definition, so errors and `ability` come from the figure if it has its
    // own version.
    clipNodes[name] = {&source, node};
    if (node.attribute("like")) {
        place->name = name;  // CopyClips fills it when all clips have been read
        return;
    }

    Motion clip;
    clip.name = name;
    // Rounds to one decimal. A rate of 24 at a pace of 0.83 is 19.92 and becomes 19.9. The rate
    // and the frames must be known before the children are read, because ReadStride computes with
    // them.
    clip.rate = std::round(source.Number(node, "rate", 24) * pace * 10) / 10;
    clip.frames = int(source.Number(node, "frames"));
    clip.loop = node.attribute("loop").as_bool();
    for (auto child : node.children()) {
        const std::string kind = child.name();
        if (child.type() != pugi::node_element) continue;
        if (kind == "key") {
            clip.keys.push_back(ReadKey(source, child));
            const double at = clip.keys.back().at;
            // Two keys at the same time are refused as well. The first key has no predecessor and
            // is compared just with the end of the clip.
            if (at > clip.frames || (clip.keys.size() > 1 && at <= clip.keys[clip.keys.size() - 2].at)) {
                throw source.Fault(child, "keys must be in the order of their time, and within the clip");
            }
            // Events fall on whole frames. The fraction is cut off, so a key at 7.5 gives an event
            // at 7.
            if (auto event = child.attribute("event")) clip.events.push_back({int(at), event.value()});
        } else if (kind == "wave") {
            // Without a `period`, the wave takes the whole length of the clip.
            clip.waves.push_back({source.Text(child, "of"), source.Number(child, "height"),
                                  source.Number(child, "period", clip.frames), source.Number(child, "start", 0)});
            if (!rest.numbers.count(clip.waves.back().of)) {
                throw source.Fault(child, "unknown value \"" + clip.waves.back().of + "\"");
            }
        } else if (kind == "stride") {
            clip.strides.push_back(ReadStride(source, child, clip));
        }
    }
    // The clip needs a key at 0 so that there is a pose from its first frame on.
    if (clip.keys.empty() || clip.keys[0].at != 0) throw source.Fault(node, "a clip must begin with a key at 0");
    *place = clip;
}

/// Reads a stride. Its length follows from the figure's speed, size and pace, so that the foot does not slide on the
/// ground.
Stride Rig::ReadStride(const Drawing& source, pugi::xml_node node, const Motion& clip) const {
    Stride stride;
    stride.foot = node.attribute("foot").value();
    stride.lift = source.Number(node, "lift");
    stride.start = source.Number(node, "start", 0);
    stride.ground = source.Number(node, "ground", 0.5);
    stride.roll = source.Number(node, "roll", 0);
    // Both may come from the look, because ReadLook also puts its numbers among the values at
    // rest.
    auto speed = rest.numbers.find("speed"), size = rest.numbers.find("size");
    if (speed == rest.numbers.end()) throw source.Fault(node, "a figure that walks needs a look \"speed\"");
    // The way that the figure covers while the foot is on the ground: speed in pixels, times the
    // length of the clip in seconds, times the share on the ground. A speed of 2, 24 frames at a
    // rate of 24 and a ground of 0.5 give 2 * 4 * 0.5 * 1 = 4 pixels. At a size of 2 it is 2,
    // because the length is divided by the size.
    stride.length = speed->second * PIXELS_IN_UNIT * stride.ground * clip.frames / clip.rate /
                    (size == rest.numbers.end() ? 1 : size->second);
    // A foot "Left" needs a value "stepLeft" at rest, and also "toeLeft" if it rolls.
    if (!rest.numbers.count("step" + stride.foot) || (stride.roll && !rest.numbers.count("toe" + stride.foot))) {
        throw source.Fault(node, "no foot \"" + stride.foot + "\"");
    }
    return stride;
}

Key Rig::ReadKey(const Drawing& source, pugi::xml_node node) const {
    Key key;
    key.at = source.Number(node, "at");
    // A key starts from its named pose or from rest, not from the key before it. Values that it
    // leaves out therefore do not carry over.
    key.pose = node.attribute("pose") ? PoseNamed(source, node, node.attribute("pose").value()) : rest;
    // The excluded names belong to the key itself and are not values of the pose.
    Set(key.pose, source, node, {"at", "pose", "ease", "event"});
    if (auto ease = node.attribute("ease")) {
        auto found = EASES.find(ease.value());
        if (found == EASES.end())
            throw source.Fault(node, "unknown ease \"" + std::string(ease.value()) + "\"" +
                                         ThereAre(EASES, [](auto& known) { return known.first; }));
        key.ease = found->second;
    }
    return key;
}

/// Returns the pose with this name from the rig, with the changes that the figure makes to it.
Pose Rig::PoseNamed(const Drawing& source, pugi::xml_node at, const std::string& name, int depth) const {
    // Goes through all definitions with this name, the rig's before the figure's, and lays their
    // values over each other. Values that none of them sets stay at rest.
    Pose pose = rest;
    bool isKnown = false;
    for (auto& [from, node] : poses) {
        if (name != node.attribute("name").value()) continue;
        isKnown = true;
        // Poses that refer to each other in a circle would otherwise recurse without end.
        if (depth > DEEPEST_POSE) throw from->Fault(node, "pose \"" + name + "\" builds on itself");
        // Replaces all that was gathered so far. If the figure's version of a pose has `like`, the
        // rig's version of that pose is dropped.
        if (auto like = node.attribute("like")) pose = PoseNamed(*from, node, like.value(), depth + 1);
        Set(pose, *from, node, {"name", "like", "kind"});
    }
    if (!isKnown) {
        auto nameOf = [](auto& known) { return known.second.attribute("name").value(); };
        throw source.Fault(at, "unknown pose \"" + name + "\"" + ThereAre(poses, nameOf));
    }
    return pose;
}

// The names known at rest decide what a pose can set and whether it is a number or a word. An
// unknown name is an error, which catches misspelt values.
void Rig::Set(Pose& pose, const Drawing& source, pugi::xml_node node, const std::set<std::string>& except) const {
    for (auto attribute : node.attributes()) {
        const std::string name = attribute.name();
        if (except.count(name)) continue;
        if (rest.numbers.count(name))
            pose.numbers[name] = source.Number(node, name.c_str());
        else if (rest.words.count(name))
            pose.words[name] = attribute.value();
        else
            throw source.Fault(node, "unknown value \"" + name + "\"");
    }
}

// Later entries win: the pose's numbers replace looks of the same name, and its words replace
// both. Numbers become text, because drawings take all values as text.
Colours Rig::Values(const Pose& pose) const {
    Colours values = look;
    for (auto& [name, number] : pose.numbers) values[name] = Decimal(number);
    for (auto& [name, word] : pose.words) values[name] = word;
    return values;
}

// Looks for the id among the direct children of the rig's root. An id that the rig does not have
// there gives an empty text and no error.
std::string Rig::Draw(const std::string& id, const Colours& values) const {
    auto isThere = [&](auto node) { return id == node.attribute("id").value(); };
    return base.Root().find_child(isThere) ? own.Wearing(baseFile, id, values) : "";
}

// A clip marked as an ability plays only if the figure lists it in `abilities`. All others play.
// The clip must be one of this rig, because at() throws for unknown names.
bool Rig::Plays(const Motion& clip) const {
    return !clipNodes.at(clip.name).second.attribute("ability").as_bool() || abilities.count(clip.name);
}

SourceError Rig::Fault(const Motion& clip, const std::string& message) const {
    auto& [source, node] = clipNodes.at(clip.name);
    return source->Fault(node, "\"" + clip.name + "\": " + message);
}

}  // namespace bake
