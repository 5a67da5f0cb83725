#include "WithFigures.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "FigureRig.h"
#include "Formula.h"
#include "Source.h"

namespace bake {
namespace {

/// The factor for the thickness of a figure's lines in its portrait is PORTRAIT_LINE_WEIGHT / scale, so that the lines
/// of all portraits are equally thick. But the factor is never above MAX_LINE_WEIGHT.
constexpr double PORTRAIT_LINE_WEIGHT = 1.163, MAX_LINE_WEIGHT = 1.1;

/// The attributes of a <figure> that choose the frame. All others change values of the pose or the look.
const std::set<std::string> FRAME_SELECTORS = {"from", "clip", "frame"};

/// Changes a value of a pose. Returns false if the pose has no value with this name.
bool SetPoseValue(Pose& pose, const pugi::xml_attribute& attribute) {
    if (auto number = pose.numbers.find(attribute.name()); number != pose.numbers.end())
        number->second = attribute.as_double();
    else if (auto word = pose.words.find(attribute.name()); word != pose.words.end())
        word->second = attribute.value();
    else
        return false;
    return true;
}

}  // namespace

/// Returns an item of a cache. Creates it outside the lock of the cache, so that threads can create different items at
/// the same time.
template <class T, class Make>
const T& FigureInserter::FindOrCreate(Cache<T>& cache, const std::string& name, Make create) {
    std::unique_lock lock(cacheMutex);
    CachedItem<T>& item = cache[name];
    lock.unlock();
    std::lock_guard itemLock(item.mutex);
    if (!item.value) item.value = create();
    return *item.value;
}

/// Draws the figure that a <figure> element describes, in the chosen frame and with the values that the element
/// changes.
std::string FigureInserter::DrawFigure(pugi::xml_node node) {
    const std::string file = node.attribute("from").value(), clipName = node.attribute("clip").value();
    const FigureRig& rig = FindOrCreate(rigs, file, [&] { return std::make_shared<const FigureRig>(folders, file); });
    const auto clip =
        std::find_if(rig.clips.begin(), rig.clips.end(), [&](auto& clip) { return clip.name == clipName; });
    if (clip == rig.clips.end()) throw std::invalid_argument(file + " has no clip \"" + clipName + "\"");

    Motion motion = *clip;
    for (auto& key : motion.keys) {
        for (auto attribute : node.attributes()) SetPoseValue(key.pose, attribute);
    }

    auto poses = CalculatePoses(motion, rig.derived, rig.springs);
    const unsigned frame = node.attribute("frame").as_uint();
    if (frame >= poses.size()) {
        throw std::invalid_argument("there is no frame " + std::to_string(frame) + ", because \"" + clipName +
                                    "\" of " + file + " has only " + std::to_string(poses.size()) +
                                    " frames, counted from 0");
    }

    // Set the values again, because CalculatePoses has overwritten those that it calculates.
    Pose& pose = poses[frame];
    for (auto attribute : node.attributes()) {
        if (FRAME_SELECTORS.count(attribute.name()) || SetPoseValue(pose, attribute)) continue;
        if (!rig.look.count(attribute.name())) {
            throw std::invalid_argument(file + " has no value \"" + attribute.name() + "\"");
        }
        pose.words[attribute.name()] = attribute.value();
    }
    const NamedValues values = rig.ValuesFor(pose);
    return rig.DrawPart("behind", values) + rig.DrawPart("figure", values) + rig.DrawPart("front", values);
}

/// Replaces each <figure> element by a <g> that contains the drawn figure.
std::string FigureInserter::ReplaceFigureElements(const std::string& elements) {
    if (elements.find("<figure") == std::string::npos) return elements;
    pugi::xml_document document;
    document.load_string(("<g>" + elements + "</g>").c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
    for (auto match : document.select_nodes("//figure")) {
        auto node = match.node();
        const std::string transform = node.attribute("transform").value();
        const double lineWeight = node.attribute("weight").as_double(1);

        // The other attributes describe the figure, so their text is the key of the drawn figure in the cache.
        for (const char* attribute : {"transform", "weight"}) node.remove_attribute(attribute);
        std::ostringstream cacheKey;
        node.print(cacheKey, "", pugi::format_raw);
        const auto draw = [&] { return std::make_shared<const std::string>(DrawFigure(node)); };
        const std::string& figureSvg = FindOrCreate(drawnFigures, cacheKey.str(), draw);

        node.remove_attributes();
        node.set_name("g");
        if (!transform.empty()) node.append_attribute("transform") = transform.c_str();
        node.append_buffer(figureSvg.data(), figureSvg.size());
        if (lineWeight == 1) continue;
        for (auto strokeWidth : node.select_nodes(".//@stroke-width")) {
            strokeWidth.attribute().set_value(strokeWidth.attribute().as_double() * lineWeight);
        }
    }
    std::ostringstream text;
    document.print(text, "", pugi::format_raw | pugi::format_no_declaration);
    return text.str();
}

/// Returns the values for the portraits of all units or of all enemies. Each comes from the <face> element of a figure,
/// which describes the portrait and the sky behind it.
std::vector<NamedValues> ReadFaces(const Folders& folders, bool ofUnits) {
    const auto palette = ReadColours(folders.content / "art" / "Colours.txt");
    std::vector<NamedValues> faces;
    for (auto& file : FilesBelow(folders.content / "art" / "figures", ".xml")) {
        if (file.parent_path().filename() != "figures") continue;  // subfolders contain rigs and parts
        const SourceFile figure(file);
        const auto face = figure.Root().child("face");
        const std::string kind = figure.Root().attribute("kind").value();
        if (!face || (kind.find("unit") != kind.npos) != ofUnits) continue;

        std::string name = file.stem().string();
        name.erase(std::remove(name.begin(), name.end(), ' '), name.end());
        const double scale = face.attribute("scale").as_double(1);
        NamedValues values{
            {"name", name},
            {"figure", "figures/" + file.filename().string()},
            {"weight", FormatNumber(std::min(MAX_LINE_WEIGHT, std::round(PORTRAIT_LINE_WEIGHT / scale * 100) / 100))}};
        for (auto attribute : face.attributes()) values[attribute.name()] = attribute.value();
        for (const char* suffix : {"", "light", "ground"})
            if (const auto colour = palette.find(values["place"] + suffix); colour != palette.end())
                values[std::string("sky") + suffix] = colour->second;
        if (!values.count("sky"))
            throw figure.ErrorAt(face, "place=\"" + values["place"] + "\" is not a sky in Colours.txt");
        faces.push_back(values);
    }
    return faces;
}

}  // namespace bake
