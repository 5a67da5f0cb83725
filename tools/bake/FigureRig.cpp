#include "FigureRig.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>

namespace bake {
namespace {

/// The longest chain of poses that build on each other. Longer chains are circular.
constexpr int MAX_POSE_DEPTH = 16;
/// Pixels at 1x per unit of the battlefield.
constexpr double PIXELS_PER_UNIT = 4;

/// The folder of the characters. Figures in other folders are effects.
constexpr auto CHARACTER_FOLDER = "figures";

const std::map<std::string, Ease> EASES_BY_NAME = {
    {"smooth", Ease::Smooth}, {"fast", Ease::Fast},     {"soft", Ease::Soft}, {"flow", Ease::Flow},
    {"even", Ease::Even},     {"spring", Ease::Spring}, {"jump", Ease::Jump}};

/// The elements of a figure's file and their attributes. An empty set allows any attribute here. The attributes of
/// looks, poses and keys are checked later, when their values are read.
const std::map<std::string, std::set<std::string>> ALLOWED_ATTRIBUTES = {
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

std::set<std::string> SplitWords(const std::string& text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

/// Returns the file of the figure's rig, or an empty text if it has none.
std::string RigFileOf(const Drawing& figureDrawing) { return figureDrawing.Root().attribute("from").value(); }

/// Opens the rig's drawing. Returns the figure's own drawing if it has no rig.
Drawing OpenRigDrawing(const Folders& folders, const Drawing& figureDrawing) {
    const std::string rigFile = RigFileOf(figureDrawing);
    if (rigFile.empty()) return figureDrawing;
    if (!std::filesystem::is_regular_file(folders.content / "art" / rigFile))
        throw figureDrawing.ErrorAt(figureDrawing.Root(), "no file " + rigFile);
    return Drawing(folders, rigFile);
}

}  // namespace

/// Reads a figure and its rig. The rig comes first, because the figure overrides its values, poses and clips.
FigureRig::FigureRig(const Folders& folders, const std::filesystem::path& file)
    : figureDrawing(folders, file),
      rigDrawing(OpenRigDrawing(folders, figureDrawing)),
      rigFile(RigFileOf(figureDrawing).empty() ? file.generic_string() : RigFileOf(figureDrawing)),
      kinds(SplitWords(figureDrawing.Root().attribute("kind").value())),
      rateFactor(figureDrawing.Number(figureDrawing.Root(), "pace", 1)) {
    const bool hasRig = !RigFileOf(figureDrawing).empty();
    CheckAttributes(figureDrawing);
    if (hasRig) CheckAttributes(rigDrawing);
    if (file.parent_path() == CHARACTER_FOLDER) ReadContourColour();
    ReadLook();
    ReadValues(rigDrawing);
    if (hasRig) ReadValues(figureDrawing);
    // Check all poses, even those that no clip uses.
    for (auto& [poseDrawing, node] : poses) FindPose(*poseDrawing, node, node.attribute("name").value());
    for (auto node : rigDrawing.Root().children("clip")) ReadClip(rigDrawing, node);
    if (hasRig) {
        for (auto node : figureDrawing.Root().children("clip")) ReadClip(figureDrawing, node);
        CheckPartsAreUsed();
    }
    CopyClips();
    ReadAbilities();
}

void FigureRig::ReadContourColour() {
    contourColour = figureDrawing.ResolveValues(figureDrawing.Root(), kinds.count("unit") ? "$friend" : "$foe");
}

/// Reads the names of the ability clips that the figure uses, separated by commas.
void FigureRig::ReadAbilities() {
    std::istringstream names(figureDrawing.Root().attribute("abilities").value());
    for (std::string name; std::getline(names >> std::ws, name, ',');) {
        if (!clipNodes.count(name))
            throw figureDrawing.ErrorAt(figureDrawing.Root(),
                                        "no clip \"" + name + "\"" + AvailableNames(clips, &Motion::name));
        abilities.insert(name);
    }
}

/// Fills the clips that are `like` another one. They copy the final version of that clip, whether it comes from the rig
/// or from the figure. A clip without keys cannot be copied: it is `like` another one itself and has not been filled
/// yet.
void FigureRig::CopyClips() {
    for (auto& clip : clips) {
        auto& [source, node] = clipNodes.at(clip.name);
        auto copiedName = node.attribute("like");
        if (!copiedName) continue;
        auto copiedClip =
            std::find_if(clips.begin(), clips.end(), [&](auto& other) { return other.name == copiedName.value(); });
        if (copiedClip == clips.end() || copiedClip->keys.empty()) {
            throw source->ErrorAt(node, "no clip \"" + std::string(copiedName.value()) + "\" to be like" +
                                            AvailableNames(clips, &Motion::name));
        }
        const std::string name = clip.name;
        clip = *copiedClip;
        clip.name = name;
    }
}

/// Checks that a file contains only elements and attributes that figures can have.
void FigureRig::CheckAttributes(const Drawing& source) const {
    for (auto& match : source.Root().select_nodes("* | clip/*")) {
        const auto node = match.node();
        auto allowed = ALLOWED_ATTRIBUTES.find(node.name());
        if (allowed == ALLOWED_ATTRIBUTES.end())
            throw source.ErrorAt(node, "a figure has no <" + std::string(node.name()) + ">");
        for (auto attribute : node.attributes()) {
            if (allowed->second.empty() || allowed->second.count(attribute.name())) continue;
            throw source.ErrorAt(node, "a " + allowed->first + " has no " + attribute.name());
        }
    }
}

/// Checks that each part in the figure's file is used by a slot of the rig or by another part. Otherwise its name is
/// misspelt.
void FigureRig::CheckPartsAreUsed() const {
    std::set<std::string> usedNames, usedPrefixes;
    for (auto& slot : rigDrawing.Root().select_nodes(".//slot"))
        usedNames.insert(slot.node().attribute("name").value());
    for (auto& put : figureDrawing.Root().select_nodes(".//put[not(@from)]")) {
        const std::string id = put.node().attribute("id").value();
        const std::size_t brace = id.find('{');  // "mouth-{mood}" uses all parts that begin with "mouth-"
        brace == std::string::npos ? usedNames.insert(id) : usedPrefixes.insert(id.substr(0, brace));
    }
    for (auto part : figureDrawing.Root().children("g")) {
        const std::string id = part.attribute("id").value();
        const bool isUsed =
            usedNames.count(id) || std::any_of(usedPrefixes.begin(), usedPrefixes.end(),
                                               [&](auto& prefix) { return id.compare(0, prefix.size(), prefix) == 0; });
        if (!isUsed)
            throw figureDrawing.ErrorAt(part, "the rig has no slot \"" + id + "\"" + AvailableNames(usedNames));
    }
}

/// Whether the figure has all kinds that a pose or clip requires.
bool FigureRig::AppliesToFigure(pugi::xml_node node) const {
    const auto neededKinds = SplitWords(node.attribute("kind").value());
    return std::includes(kinds.begin(), kinds.end(), neededKinds.begin(), neededKinds.end());
}

/// Reads the look. The rig defines all of its values, and the figure can change them. A value can use those before it:
/// `sleeve="$cloth"` in the rig uses the cloth colour of the figure.
void FigureRig::ReadLook() {
    const auto rigLook = rigDrawing.Root().child("look"), figureLook = figureDrawing.Root().child("look");
    for (auto attribute : figureLook.attributes()) {
        if (!rigLook.attribute(attribute.name())) {
            throw figureDrawing.ErrorAt(figureLook,
                                        "the rig has no look \"" + std::string(attribute.name()) + "\"" +
                                            AvailableNames(rigLook.attributes(), &pugi::xml_attribute::name));
        }
    }
    for (auto attribute : rigLook.attributes()) {
        const std::string name = attribute.name(),
                          rigValue = rigDrawing.ResolveValues(rigLook, attribute.value(), look);
        auto figureValue = figureLook.attribute(name.c_str());
        const std::string value =
            figureValue ? figureDrawing.ResolveValues(figureLook, figureValue.value(), look) : rigValue;
        const auto number = ParseNumber(value);
        if (ParseNumber(rigValue) && !number)
            throw figureDrawing.ErrorAt(figureLook, name + "=\"" + value + "\" is not a number");
        if (IsColour(rigValue) && !IsColour(value)) {
            throw figureDrawing.ErrorAt(figureLook, name + "=\"" + value + "\" is no colour like $gold or #ffcb4f");
        }
        look[name] = value;
        if (number) restPose.numbers[name] = *number;  // so that formulas can use it and poses can change it
    }
}

/// Reads the default values of poses, the formulas for calculated values, the springs of loose parts, and the poses.
void FigureRig::ReadValues(const Drawing& source) {
    for (auto attribute : source.Root().child("rest").attributes()) {
        if (auto number = ParseNumber(attribute.value()))
            restPose.numbers[attribute.name()] = *number;
        else
            restPose.words[attribute.name()] = attribute.value();
    }
    for (auto node : source.Root().children("let")) {
        derived.push_back({source.Text(node, "name"), source.Text(node, "is")});
    }
    for (auto node : source.Root().children("spring")) {
        springs.push_back({source.Text(node, "name"), source.Text(node, "of"), source.Number(node, "speed", 3),
                           source.Number(node, "damping", 0.4), source.Number(node, "most", 24)});
    }
    for (auto node : source.Root().children("pose")) {
        if (AppliesToFigure(node)) poses.emplace_back(&source, node);
    }
}

/// Reads a clip. It replaces an earlier clip with the same name.
void FigureRig::ReadClip(const Drawing& source, pugi::xml_node clipNode) {
    const std::string name = source.Text(clipNode, "name");
    if (!AppliesToFigure(clipNode)) return;

    auto clipToFill = std::find_if(clips.begin(), clips.end(), [&](auto& clip) { return clip.name == name; });
    if (clipToFill == clips.end()) clipToFill = clips.insert(clips.end(), Motion{});
    clipNodes[name] = {&source, clipNode};
    if (clipNode.attribute("like")) {
        clipToFill->name = name;  // CopyClips does the rest when all clips have been read
        return;
    }

    Motion clip;
    clip.name = name;
    clip.frameRate = std::round(source.Number(clipNode, "rate", 24) * rateFactor * 10) / 10;
    clip.frameCount = int(source.Number(clipNode, "frames"));
    clip.isLoop = clipNode.attribute("loop").as_bool();
    for (auto child : clipNode.children()) {
        const std::string elementName = child.name();
        if (child.type() != pugi::node_element) continue;
        if (elementName == "key") {
            clip.keys.push_back(ReadKey(source, child));
            const double keyFrame = clip.keys.back().frame;
            if (keyFrame > clip.frameCount ||
                (clip.keys.size() > 1 && keyFrame <= clip.keys[clip.keys.size() - 2].frame)) {
                throw source.ErrorAt(child, "keys must be in the order of their time, and within the clip");
            }
            if (auto event = child.attribute("event")) clip.events.push_back({int(keyFrame), event.value()});
        } else if (elementName == "wave") {
            clip.waves.push_back({source.Text(child, "of"), source.Number(child, "height"),
                                  source.Number(child, "period", clip.frameCount), source.Number(child, "start", 0)});
            if (!restPose.numbers.count(clip.waves.back().valueName)) {
                throw source.ErrorAt(child, "unknown value \"" + clip.waves.back().valueName + "\"");
            }
        } else if (elementName == "stride") {
            clip.strides.push_back(ReadStride(source, child, clip));
        }
    }
    if (clip.keys.empty() || clip.keys[0].frame != 0)
        throw source.ErrorAt(clipNode, "a clip must begin with a key at 0");
    *clipToFill = clip;
}

/// Reads the steps of a foot. Their length follows from the figure's speed and size and from the length of the clip, so
/// that the foot does not slide on the ground.
Stride FigureRig::ReadStride(const Drawing& source, pugi::xml_node node, const Motion& clip) const {
    Stride stride;
    stride.foot = node.attribute("foot").value();
    stride.liftHeight = source.Number(node, "lift");
    stride.phase = source.Number(node, "start", 0);
    stride.groundShare = source.Number(node, "ground", 0.5);
    stride.toeAngle = source.Number(node, "roll", 0);
    auto speed = restPose.numbers.find("speed"), size = restPose.numbers.find("size");
    if (speed == restPose.numbers.end()) throw source.ErrorAt(node, "a figure that walks needs <look speed=\"..\">");
    const double figureScale = size == restPose.numbers.end() ? 1 : size->second;
    stride.groundDistance =
        speed->second * PIXELS_PER_UNIT * stride.groundShare * clip.frameCount / clip.frameRate / figureScale;
    if (!restPose.numbers.count("step" + stride.foot) ||
        (stride.toeAngle && !restPose.numbers.count("toe" + stride.foot))) {
        throw source.ErrorAt(node, "no foot \"" + stride.foot + "\": <rest> needs step" + stride.foot +
                                       (stride.toeAngle ? " and toe" + stride.foot : ""));
    }
    return stride;
}

/// Reads a <key>: its frame, its pose with changed values, and how the values change on the way to it.
Key FigureRig::ReadKey(const Drawing& source, pugi::xml_node node) const {
    Key key;
    key.frame = source.Number(node, "at");
    key.pose = node.attribute("pose") ? FindPose(source, node, node.attribute("pose").value()) : restPose;
    SetPoseValues(key.pose, source, node, {"at", "pose", "ease", "event"});
    if (auto ease = node.attribute("ease")) {
        auto found = EASES_BY_NAME.find(ease.value());
        if (found == EASES_BY_NAME.end())
            throw source.ErrorAt(node, "unknown ease \"" + std::string(ease.value()) + "\"" +
                                           AvailableNames(EASES_BY_NAME, [](auto& known) { return known.first; }));
        key.ease = found->second;
    }
    return key;
}

/// Returns the pose with this name. Several poses can have the name, because the figure can change poses of its rig.
/// Each changes values of the one before, unless it is `like` another pose. `depth` counts how many poses build on this
/// one.
Pose FigureRig::FindPose(const Drawing& source, pugi::xml_node referringNode, const std::string& poseName,
                         int depth) const {
    Pose pose = restPose;
    bool isKnown = false;
    for (auto& [poseDrawing, node] : poses) {
        if (poseName != node.attribute("name").value()) continue;
        isKnown = true;
        if (depth > MAX_POSE_DEPTH) throw poseDrawing->ErrorAt(node, "pose \"" + poseName + "\" builds on itself");
        if (auto like = node.attribute("like")) pose = FindPose(*poseDrawing, node, like.value(), depth + 1);
        SetPoseValues(pose, *poseDrawing, node, {"name", "like", "kind"});
    }
    if (!isKnown) {
        auto poseNameOf = [](auto& known) { return known.second.attribute("name").value(); };
        throw source.ErrorAt(referringNode, "unknown pose \"" + poseName + "\"" + AvailableNames(poses, poseNameOf));
    }
    return pose;
}

/// Sets the values that the attributes of an element give to a pose.
void FigureRig::SetPoseValues(Pose& pose, const Drawing& source, pugi::xml_node node,
                              const std::set<std::string>& ignoredAttributes) const {
    for (auto attribute : node.attributes()) {
        const std::string name = attribute.name();
        if (ignoredAttributes.count(name)) continue;
        if (restPose.numbers.count(name))
            pose.numbers[name] = source.Number(node, name.c_str());
        else if (restPose.words.count(name))
            pose.words[name] = attribute.value();
        else
            throw source.ErrorAt(node, "unknown value \"" + name + "\"");
    }
}

NamedValues FigureRig::ValuesFor(const Pose& pose) const {
    NamedValues values = look;
    for (auto& [name, number] : pose.numbers) values[name] = FormatNumber(number);
    for (auto& [name, word] : pose.words) values[name] = word;
    return values;
}

std::string FigureRig::DrawPart(const std::string& id, const NamedValues& values) const {
    auto hasId = [&](auto node) { return id == node.attribute("id").value(); };
    return rigDrawing.Root().find_child(hasId) ? figureDrawing.ElementOfFileToSvg(rigFile, id, values) : "";
}

bool FigureRig::IsUsedInBattles(const Motion& clip) const {
    return !clipNodes.at(clip.name).second.attribute("ability").as_bool() || abilities.count(clip.name);
}

SourceError FigureRig::ErrorAt(const Motion& clip, const std::string& message) const {
    auto& [source, node] = clipNodes.at(clip.name);
    return source->ErrorAt(node, "\"" + clip.name + "\": " + message);
}

}  // namespace bake
