#include "WithFigures.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "Formula.h"
#include "Rig.h"
#include "Source.h"

namespace bake {
namespace {

/// The thickness of lines in a portrait, independent of its scale, and the highest factor for them.
constexpr double LINES_OF_A_FACE = 1.163, THICKEST = 1.1;

const std::set<std::string> MOMENT = {"from", "clip", "frame"};

/// Changes a value of a pose. Returns false if the pose has no value with this name.
bool Set(Pose& pose, const pugi::xml_attribute& value) {
    if (auto number = pose.numbers.find(value.name()); number != pose.numbers.end())
        number->second = value.as_double();
    else if (auto word = pose.words.find(value.name()); word != pose.words.end())
        word->second = value.value();
    else
        return false;
    return true;
}

}  // namespace

template <class T, class Make>
const T& Figures::Take(Shelf<T>& shelf, const std::string& name, Make make) {
    std::unique_lock lock(guard);
    Once<T>& once = shelf[name];
    lock.unlock();
    std::lock_guard making(once.guard);
    if (!once.made) once.made = make();
    return *once.made;
}

std::string Figures::Strike(pugi::xml_node node) {
    const std::string file = node.attribute("from").value(), name = node.attribute("clip").value();
    const Rig& rig = Take(rigs, file, [&] { return std::make_shared<const Rig>(folders, file); });
    const auto clip = std::find_if(rig.clips.begin(), rig.clips.end(), [&](auto& clip) { return clip.name == name; });
    if (clip == rig.clips.end()) throw std::invalid_argument(file + " has no clip \"" + name + "\"");

    Motion motion = *clip;
    for (auto& key : motion.keys) {
        for (auto value : node.attributes()) Set(key.pose, value);
    }
    auto poses = Frames(motion, rig.derived, rig.springs);
    const unsigned frame = node.attribute("frame").as_uint();
    if (frame >= poses.size()) {
        throw std::invalid_argument(name + " has only " + std::to_string(poses.size()) + " frames");
    }
    Pose& pose = poses[frame];
    for (auto value : node.attributes()) {  // again, because Frames has calculated the loose parts
        if (MOMENT.count(value.name()) || Set(pose, value)) continue;
        if (!rig.look.count(value.name())) {
            throw std::invalid_argument(file + " has no value \"" + value.name() + "\"");
        }
        pose.words[value.name()] = value.value();
    }
    const Colours values = rig.Values(pose);
    return rig.Draw("behind", values) + rig.Draw("figure", values) + rig.Draw("front", values);
}

std::string Figures::In(const std::string& elements) {
    if (elements.find("<figure") == std::string::npos) return elements;
    pugi::xml_document document;
    document.load_string(("<g>" + elements + "</g>").c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
    for (auto found : document.select_nodes("//figure")) {
        auto node = found.node();
        const std::string transform = node.attribute("transform").value();
        const double weight = node.attribute("weight").as_double(1);
        for (const char* place : {"transform", "weight"}) node.remove_attribute(place);
        std::ostringstream pose;
        node.print(pose, "", pugi::format_raw);
        const auto strike = [&] { return std::make_shared<const std::string>(Strike(node)); };
        const std::string& figure = Take(struck, pose.str(), strike);
        node.remove_attributes();
        node.set_name("g");
        if (!transform.empty()) node.append_attribute("transform") = transform.c_str();
        node.append_buffer(figure.data(), figure.size());
        if (weight == 1) continue;
        for (auto line : node.select_nodes(".//@stroke-width")) {
            line.attribute().set_value(line.attribute().as_double() * weight);
        }
    }
    std::ostringstream text;
    document.print(text, "", pugi::format_raw | pugi::format_no_declaration);
    return text.str();
}

std::vector<Colours> FacesOf(const Folders& folders, bool ofUnits) {
    const auto palette = ReadColours(folders.content / "art" / "Colours.txt");
    std::vector<Colours> faces;
    for (auto& file : FilesBelow(folders.content / "art" / "figures", ".xml")) {
        if (file.parent_path().filename() != "figures") continue;  // subfolders contain rigs and parts
        const SourceFile figure(file);
        const auto face = figure.Root().child("face");
        const std::string kind = figure.Root().attribute("kind").value();
        if (!face || (kind.find("unit") != kind.npos) != ofUnits) continue;

        std::string name = file.stem().string();
        name.erase(std::remove(name.begin(), name.end(), ' '), name.end());
        const double scale = face.attribute("scale").as_double(1);
        Colours values{{"name", name},
                       {"figure", "figures/" + file.filename().string()},
                       {"weight", Decimal(std::min(THICKEST, std::round(LINES_OF_A_FACE / scale * 100) / 100))}};
        for (auto value : face.attributes()) values[value.name()] = value.value();
        for (const char* part : {"", "light", "ground"})
            if (const auto colour = palette.find(values["place"] + part); colour != palette.end())
                values[std::string("sky") + part] = colour->second;
        if (!values.count("sky"))
            throw figure.Fault(face, "place=\"" + values["place"] + "\" is not a sky in Colours.txt");
        faces.push_back(values);
    }
    return faces;
}

}  // namespace bake
