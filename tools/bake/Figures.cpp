#include <algorithm>
#include <memory>
#include <optional>
#include <sstream>

#include "Contour.h"
#include "FigureRig.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// An area around the point where the figure stands: how far it reaches in each direction, in pixels at 1x.
struct Area {
    int left, up, right, down;
};
/// The largest area that a frame can fill.
constexpr Area MAX_AREA = {280, 320, 280, 120};
/// A frame is first drawn as a sketch with 1/SKETCH_SCALE of its size, to find the area that it needs. SKETCH_MARGIN is
/// the space for the contour around the visible part of the sketch, in pixels of the sketch.
constexpr int SKETCH_SCALE = 4, SKETCH_MARGIN = 2;
/// The width of the contour that shows whose side a figure is on, in pixels at 2x.
constexpr int CONTOUR_WIDTH = 4;

/// The content of one frame: the figure and the light effects behind and in front of it, as plain SVG. Frames with
/// equal content are drawn only once.
struct FrameContent {
    std::string behind, figure, front, contourColour = "", tintColour = "";
    double tintStrength = 0, alpha = 1;
    auto operator<=>(const FrameContent&) const = default;

    bool IsTintedOrTransparent() const { return tintStrength > 0 || alpha < 1; }
    /// Whether the figure can be drawn together with the effects around it, because nothing applies to it alone.
    bool IsPlain() const { return contourColour.empty() && !IsTintedOrTransparent(); }
    std::string AllElements() const { return behind + figure + front; }
};

/// Mixes a figure's colours with one colour and makes the figure transparent. Used for the ghosts of fallen units and
/// for figures that appear in a bright light, for example.
void TintFigure(Picture& picture, const FrameContent& content) {
    int colour[3] = {};
    if (content.tintStrength > 0) {
        for (int i = 0; i < 3; i++) colour[i] = std::stoi(content.tintColour.substr(1 + 2 * i, 2), nullptr, 16);
    }
    // Both are from 0 to 256. `>> 8` divides by 256.
    const int strength = int(std::clamp(content.tintStrength, 0.0, 1.0) * 256),
              opacity = int(std::clamp(content.alpha, 0.0, 1.0) * 256);
    for (int y = 0; y < picture.Height(); y++) {
        for (int x = 0; x < picture.Width(); x++) {
            std::uint32_t& pixel = picture.Row(y)[x];
            const int alpha = pixel >> 24;
            if (!alpha) continue;
            std::uint32_t changed = std::uint32_t(alpha * opacity >> 8) << 24;
            for (int i = 0; i < 3; i++) {
                const int shift = 16 - 8 * i, channel = pixel >> shift & 255, tintChannel = colour[i] * alpha / 255;
                changed |= std::uint32_t((channel + ((tintChannel - channel) * strength >> 8)) * opacity >> 8) << shift;
            }
            pixel = changed;
        }
    }
}

/// Draws a frame at 2x. Contour and tint apply only to the figure, not to the light effects around it.
Picture PaintFrame(const FrameContent& content, const Area& area) {
    const int width = (area.left + area.right) * 2, height = (area.up + area.down) * 2;
    auto drawElements = [&](Picture& picture, const std::string& elements) {
        if (!elements.empty()) picture.Draw(elements, 2, -area.left, -area.up);
    };
    Picture picture(width, height);
    if (content.IsPlain()) {
        drawElements(picture, content.AllElements());
        return picture;
    }
    drawElements(picture, content.figure);
    if (!content.contourColour.empty()) AddContour(picture, content.contourColour, CONTOUR_WIDTH);
    if (content.IsTintedOrTransparent()) TintFigure(picture, content);
    if (!content.behind.empty()) {
        Picture background(width, height);
        drawElements(background, content.behind);
        background.Paste(picture, 0, 0);
        picture = std::move(background);
    }
    drawElements(picture, content.front);
    return picture;
}

/// Returns the area that a frame needs, found with a small sketch. Drawing only this area takes less time.
Area FindNeededArea(const FrameContent& content) {
    Picture sketch((MAX_AREA.left + MAX_AREA.right) / SKETCH_SCALE, (MAX_AREA.up + MAX_AREA.down) / SKETCH_SCALE);
    sketch.Draw(content.AllElements(), 1.0 / SKETCH_SCALE, -MAX_AREA.left, -MAX_AREA.up);
    const Box usedBox = sketch.VisibleBox();
    if (!usedBox.width) return MAX_AREA;  // the frame is empty, or too fine to be visible in the sketch
    const int left = std::max(0, usedBox.x - SKETCH_MARGIN), top = std::max(0, usedBox.y - SKETCH_MARGIN);
    const int right = std::min(sketch.Width(), usedBox.x + usedBox.width + SKETCH_MARGIN);
    const int bottom = std::min(sketch.Height(), usedBox.y + usedBox.height + SKETCH_MARGIN);
    return {MAX_AREA.left - left * SKETCH_SCALE, MAX_AREA.up - top * SKETCH_SCALE, right * SKETCH_SCALE - MAX_AREA.left,
            bottom * SKETCH_SCALE - MAX_AREA.up};
}

/// Draws a frame and crops it to its visible part. Tries the area that it seems to need, then the largest one. Returns
/// an empty value if it does not fit into that either.
std::optional<Frame> PaintFrame(const FrameContent& content) {
    for (auto& area : {FindNeededArea(content), MAX_AREA}) {
        Frame frame;
        frame.picture = PaintFrame(content, area);
        frame.offset = {-area.left * 2, -area.up * 2};
        const Box usedBox = frame.picture.VisibleBox();
        const bool isCutOff =
            usedBox.width && (!usedBox.x || !usedBox.y || usedBox.x + usedBox.width == frame.picture.Width() ||
                              usedBox.y + usedBox.height == frame.picture.Height());
        if (isCutOff) continue;
        TrimToVisible(frame, /*sizeMultiple=*/4);
        return frame;
    }
    return std::nullopt;
}

/// Returns the content of a frame that shows the figure in this pose.
FrameContent ReadFrameContent(const FigureRig& rig, const Pose& pose) {
    const NamedValues values = rig.ValuesFor(pose);
    FrameContent content{rig.DrawPart("behind", values), rig.DrawPart("figure", values), rig.DrawPart("front", values),
                         rig.contourColour};
    if (auto tintColour = pose.words.find("tint"); tintColour != pose.words.end()) {
        content.tintColour = tintColour->second;
        content.tintStrength = pose.numbers.at("tinted");
        content.alpha = pose.numbers.at("alpha");
    }
    return content;
}

/// The different frames of a figure, each with the first clip that contains it.
using UniqueFrames = std::vector<std::pair<FrameContent, const Motion*>>;

/// Returns the content of all frames of a clip.
std::vector<FrameContent> ReadClipFrames(const FigureRig& rig, const Motion& motion) {
    std::vector<Pose> poses;
    try {
        poses = CalculatePoses(motion, rig.derived, rig.springs);
    } catch (const std::invalid_argument& error) {
        throw rig.ErrorAt(motion, error.what());
    }
    std::vector<FrameContent> frames;
    for (auto& pose : poses) frames.push_back(ReadFrameContent(rig, pose));
    return frames;
}

/// Adds all clips of a figure that battles can show to the sheet, and the frames that they use. The frames get their
/// pictures later, in PaintFrames. Returns the content of each frame.
UniqueFrames AddClips(const FigureRig& rig, Sheet& sheet) {
    std::vector<const Motion*> motions;
    for (auto& clip : rig.clips) {
        if (rig.IsUsedInBattles(clip)) motions.push_back(&clip);
    }
    std::vector<std::vector<FrameContent>> framesByClip(motions.size());
    RunInParallel(framesByClip.size(), [&](std::size_t i) { framesByClip[i] = ReadClipFrames(rig, *motions[i]); });

    UniqueFrames uniqueFrames;
    std::map<FrameContent, int> frameIndices;
    for (std::size_t i = 0; i < framesByClip.size(); i++) {
        const Motion& motion = *motions[i];
        Clip clip{motion.name, motion.frameRate, motion.isLoop, {}, motion.events};
        for (auto& content : framesByClip[i]) {
            auto [entry, isNew] = frameIndices.try_emplace(content, int(uniqueFrames.size()));
            if (isNew) {
                uniqueFrames.emplace_back(std::move(content), &motion);
                sheet.frames.emplace_back().name =
                    framesByClip[i].size() == 1 ? motion.name : motion.name + " " + std::to_string(clip.frames.size());
            }
            clip.frames.push_back(entry->second);
        }
        sheet.clips.push_back(std::move(clip));
    }
    return uniqueFrames;
}

/// Draws the pictures of all frames, in parallel.
void PaintFrames(const FigureRig& rig, const UniqueFrames& uniqueFrames, Sheet& sheet) {
    RunInParallel(uniqueFrames.size(), [&](std::size_t i) {
        auto& [content, motion] = uniqueFrames[i];
        const std::string name = sheet.frames[i].name;
        auto frame = PaintFrame(content);
        if (!frame) {
            const auto& [left, up, right, down] = MAX_AREA;
            throw rig.ErrorAt(*motion, name + " reaches beyond the picture, which ends " + std::to_string(left) +
                                           " pixels left, " + std::to_string(up) + " above, " + std::to_string(right) +
                                           " right and " + std::to_string(down) + " below the origin");
        }
        sheet.frames[i] = std::move(*frame);
        sheet.frames[i].name = name;
    });
}

/// Returns a text that changes whenever the sheet's pictures or clips change.
std::string DescribeContent(const Sheet& sheet, const UniqueFrames& uniqueFrames) {
    std::ostringstream text;
    text << sheet.highResolutionScale;
    for (auto& clip : sheet.clips) {
        text << '\n' << clip.name << ' ' << clip.frameRate << ' ' << clip.isLoop;
        for (int frame : clip.frames) text << ' ' << frame;
        for (auto& event : clip.events) text << ' ' << event.frame << event.text;
    }
    for (auto& [content, clip] : uniqueFrames) {
        text << '\n'
             << content.behind << '\n'
             << content.figure << '\n'
             << content.front << '\n'
             << content.contourColour;
        text << content.tintColour << ' ' << content.tintStrength << ' ' << content.alpha;
    }
    return text.str();
}

/// Reads a figure. The returned draft can paint its sheet, which counts as one page: if anything in it changes, all of
/// it is painted again.
Draft CreateFigureDraft(const Folders& folders, const fs::path& file, const fs::path& basePath) {
    const auto rig = std::make_shared<const FigureRig>(folders, file);
    Sheet sheet;
    sheet.name = file.stem().string();
    sheet.highResolutionScale = 1.5;  // sharp on screens with 1080 lines, with little more than half the memory of 2
    const UniqueFrames uniqueFrames = AddClips(*rig, sheet);
    return {{DescribeContent(sheet, uniqueFrames)}, [=](auto&) mutable {
                PaintFrames(*rig, uniqueFrames, sheet);
                WriteSheet(std::move(sheet), basePath);
            }};
}

}  // namespace

std::vector<Job> FigureJobs(const Folders& folders) {
    DrawingInputs inputsOf(folders);
    std::vector<Job> jobs;
    for (const char* subfolder : {"figures", "effects"}) {
        for (auto& path : FilesBelow(folders.content / "art" / subfolder, ".xml")) {
            if (path.parent_path().filename() != subfolder) continue;  // subfolders contain rigs and parts
            const fs::path file = fs::path(subfolder) / path.filename(),
                           basePath = folders.out / "Collections" / path.stem();
            jobs.push_back({file.generic_string(), inputsOf(file), FigureFiles(basePath), "", {}, [=] {
                                return CreateFigureDraft(folders, file, basePath);
                            }});
        }
    }
    return jobs;
}

}  // namespace bake
