#include <algorithm>
#include <memory>
#include <optional>
#include <sstream>

#include "Contour.h"
#include "Rig.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The area in which a frame is drawn before it is cropped, in pixels at 1x around the figure's ground point.
struct View {
    int left, up, right, down;
};
constexpr View WHOLE = {280, 320, 280, 120};
/// A frame is first sketched at a fraction of its size, to find the area that it needs. ROOM is the free space around
/// the sketch, for the contour.
constexpr int SKETCH = 4, ROOM = 2;
/// The width of the contour that shows whose side a figure is on, at 2x.
constexpr int CONTOUR = 4;

/// The content of one frame. Equal frames are drawn only once.
struct Shot {
    std::string behind, figure, front, contour = "", tint = "";
    double tinted = 0, alpha = 1;
    auto operator<=>(const Shot&) const = default;

    bool IsTinted() const { return tinted > 0 || alpha < 1; }
    /// Whether the figure has neither contour nor tint, so that it can be drawn together with the light around it.
    bool IsPlain() const { return contour.empty() && !IsTinted(); }
    std::string Whole() const { return behind + figure + front; }
};

/// Mixes a figure's colours with one colour and makes it transparent. Used for ghosts and for figures that step out of
/// the light.
void Tint(Picture& picture, const Shot& shot) {
    int colour[3] = {};
    if (shot.tinted > 0) {
        for (int i = 0; i < 3; i++) colour[i] = std::stoi(shot.tint.substr(1 + 2 * i, 2), nullptr, 16);
    }
    const int share = int(std::clamp(shot.tinted, 0.0, 1.0) * 256), left = int(std::clamp(shot.alpha, 0.0, 1.0) * 256);
    for (int y = 0; y < picture.Height(); y++) {
        for (int x = 0; x < picture.Width(); x++) {
            std::uint32_t& pixel = picture.Row(y)[x];
            const int alpha = pixel >> 24;
            if (!alpha) continue;
            std::uint32_t changed = std::uint32_t(alpha * left >> 8) << 24;
            for (int i = 0; i < 3; i++) {
                const int shift = 16 - 8 * i, part = pixel >> shift & 255, aim = colour[i] * alpha / 255;
                changed |= std::uint32_t((part + ((aim - part) * share >> 8)) * left >> 8) << shift;
            }
            pixel = changed;
        }
    }
}

Picture Paint(const Shot& shot, const View& view) {
    const int width = (view.left + view.right) * 2, height = (view.up + view.down) * 2;
    auto draw = [&](Picture& picture, const std::string& elements) {
        if (!elements.empty()) picture.Draw(elements, 2, -view.left, -view.up);
    };
    Picture picture(width, height);
    if (shot.IsPlain()) {
        draw(picture, shot.Whole());
        return picture;
    }
    draw(picture, shot.figure);
    if (!shot.contour.empty()) Surround(picture, shot.contour, CONTOUR);
    if (shot.IsTinted()) Tint(picture, shot);
    if (!shot.behind.empty()) {
        Picture behind(width, height);
        draw(behind, shot.behind);
        behind.Paste(picture, 0, 0);
        picture = std::move(behind);
    }
    draw(picture, shot.front);
    return picture;
}

/// Returns the area that a frame needs. Drawing a smaller picture takes less time.
View Around(const Shot& shot) {
    Picture sketch((WHOLE.left + WHOLE.right) / SKETCH, (WHOLE.up + WHOLE.down) / SKETCH);
    sketch.Draw(shot.Whole(), 1.0 / SKETCH, -WHOLE.left, -WHOLE.up);
    const Box used = sketch.Used();
    if (!used.width) return WHOLE;
    const int left = std::max(0, used.x - ROOM), top = std::max(0, used.y - ROOM);
    const int right = std::min(sketch.Width(), used.x + used.width + ROOM);
    const int bottom = std::min(sketch.Height(), used.y + used.height + ROOM);
    return {WHOLE.left - left * SKETCH, WHOLE.up - top * SKETCH, right * SKETCH - WHOLE.left,
            bottom * SKETCH - WHOLE.up};
}

/// Draws a frame and crops it to its visible part. Returns an empty value if it is larger than WHOLE.
std::optional<Frame> Paint(const Shot& shot) {
    for (auto& view : {Around(shot), WHOLE}) {
        Frame frame;
        frame.picture = Paint(shot, view);
        frame.offset = {-view.left * 2, -view.up * 2};
        const Box used = frame.picture.Used();
        const bool isCut = used.width && (!used.x || !used.y || used.x + used.width == frame.picture.Width() ||
                                          used.y + used.height == frame.picture.Height());
        if (isCut) continue;
        Trim(frame, 4);
        return frame;
    }
    return std::nullopt;
}

Shot ShotOf(const Rig& rig, const Pose& pose) {
    const Colours values = rig.Values(pose);
    Shot shot{rig.Draw("behind", values), rig.Draw("figure", values), rig.Draw("front", values), rig.contour};
    if (auto tint = pose.words.find("tint"); tint != pose.words.end()) {
        shot.tint = tint->second;
        shot.tinted = pose.numbers.at("tinted");
        shot.alpha = pose.numbers.at("alpha");
    }
    return shot;
}

/// The different frames of a figure, each with the first clip that contains it.
using Shots = std::vector<std::pair<Shot, const Motion*>>;

std::vector<Shot> ShotsOf(const Rig& rig, const Motion& motion) {
    std::vector<Pose> poses;
    try {
        poses = Frames(motion, rig.derived, rig.springs);
    } catch (const std::invalid_argument& error) {
        throw rig.Fault(motion, error.what());
    }
    std::vector<Shot> shots;
    for (auto& pose : poses) shots.push_back(ShotOf(rig, pose));
    return shots;
}

/// Adds all clips to the sheet, and its frames with names but without pictures.
Shots Arrange(const Rig& rig, Sheet& sheet) {
    std::vector<const Motion*> motions;
    for (auto& clip : rig.clips) {
        if (rig.Plays(clip)) motions.push_back(&clip);
    }
    std::vector<std::vector<Shot>> ofClips(motions.size());
    ShareOut(ofClips.size(), [&](std::size_t i) { ofClips[i] = ShotsOf(rig, *motions[i]); });

    Shots shots;
    std::map<Shot, int> known;
    for (std::size_t i = 0; i < ofClips.size(); i++) {
        const Motion& motion = *motions[i];
        Clip clip{motion.name, motion.rate, motion.loop, {}, motion.events};
        for (auto& shot : ofClips[i]) {
            auto [place, isNew] = known.try_emplace(shot, int(shots.size()));
            if (isNew) {
                shots.emplace_back(std::move(shot), &motion);
                sheet.frames.emplace_back().name =
                    ofClips[i].size() == 1 ? motion.name : motion.name + " " + std::to_string(clip.frames.size());
            }
            clip.frames.push_back(place->second);
        }
        sheet.clips.push_back(std::move(clip));
    }
    return shots;
}

void PaintAll(const Rig& rig, const Shots& shots, Sheet& sheet) {
    ShareOut(shots.size(), [&](std::size_t i) {
        auto& [shot, motion] = shots[i];
        const std::string name = sheet.frames[i].name;
        auto frame = Paint(shot);
        if (!frame) throw rig.Fault(*motion, name + " reaches beyond the picture");
        sheet.frames[i] = std::move(*frame);
        sheet.frames[i].name = name;
    });
}

/// Returns a text that changes if anything in the sheet's pictures or clips changes.
std::string TextOf(const Sheet& sheet, const Shots& shots) {
    std::ostringstream text;
    text << sheet.fine;
    for (auto& clip : sheet.clips) {
        text << '\n' << clip.name << ' ' << clip.rate << ' ' << clip.loop;
        for (int frame : clip.frames) text << ' ' << frame;
        for (auto& event : clip.events) text << ' ' << event.frame << event.text;
    }
    for (auto& [shot, clip] : shots) {
        text << '\n' << shot.behind << '\n' << shot.figure << '\n' << shot.front << '\n' << shot.contour;
        text << shot.tint << ' ' << shot.tinted << ' ' << shot.alpha;
    }
    return text.str();
}

Draft DraftFigure(const Folders& folders, const fs::path& file, const fs::path& base) {
    const auto rig = std::make_shared<const Rig>(folders, file);
    Sheet sheet;
    sheet.name = file.stem().string();
    sheet.fine = 1.5;  // sharp on screens with 1080 lines, with little more than half the memory of 2
    const Shots shots = Arrange(*rig, sheet);
    return {{TextOf(sheet, shots)}, [=](auto&) mutable {
                PaintAll(*rig, shots, sheet);
                WriteSheet(std::move(sheet), base);
            }};
}

}  // namespace

std::vector<Job> FigureJobs(const Folders& folders) {
    DrawingInputs inputsOf(folders);
    std::vector<Job> jobs;
    for (const char* room : {"figures", "effects"}) {
        for (auto& path : FilesBelow(folders.content / "art" / room, ".xml")) {
            if (path.parent_path().filename() != room) continue;  // subfolders contain rigs and parts
            const fs::path file = fs::path(room) / path.filename(), base = folders.out / "Collections" / path.stem();
            jobs.push_back({file.generic_string(), inputsOf(file), FigureFiles(base), "", {}, [=] {
                                return DraftFigure(folders, file, base);
                            }});
        }
    }
    return jobs;
}

}  // namespace bake
