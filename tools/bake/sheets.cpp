#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <nlohmann/json.hpp>

#include "Job.h"
#include "Picture.h"

/// Draws contact sheets: overview pictures of everything that has been baked.
namespace {

namespace fs = std::filesystem;
using bake::Box;
using bake::Picture;
using nlohmann::json;

constexpr auto GRASS = "#a6cf72", GRASS_DARK = "#98c368", INK = "#2b2233", EVENT_YELLOW = "#e9cf6a";
/// Pages that are higher than this are drawn in several parts, because cairo cannot draw them at once.
constexpr int MAX_DRAWN_HEIGHT = 32000;
/// The width of a contact sheet, the space between its pictures, and the height of a line of text, in pixels.
constexpr int PAGE_WIDTH = 2000, GAP = 8, LABEL_HEIGHT = 22;

std::string NumberText(double value) { return std::to_string(value); }

std::string EscapeXml(std::string text) {
    for (std::size_t position = 0; (position = text.find('&', position)) != std::string::npos; position++)
        text.replace(position, 1, "&amp;");
    return text;
}

std::string TextElement(double x, double y, const std::string& text, double size, const char* colour = INK) {
    return "<text x='" + NumberText(x) + "' y='" + NumberText(y) + "' font-size='" + NumberText(size) + "' fill='" +
           colour + "' font-family='\"M PLUS 1\", sans-serif' font-weight='700'>" + EscapeXml(text) + "</text>";
}

std::string RectangleElement(const Box& box, const std::string& colour) {
    return "<rect x='" + NumberText(box.x) + "' y='" + NumberText(box.y) + "' width='" + NumberText(box.width) +
           "' height='" + NumberText(box.height) + "' rx='6' fill='" + colour + "'/>";
}

/// A baked collection of clips or atlas of sprites: its JSON file and its pages. In the JSON file, w and h are the size
/// of a frame, ox and oy the position of its upper left corner relative to the pivot. The pivot of a character is
/// between the feet.
struct BakedSheet {
    json sheet;
    std::vector<Picture> pages;

    BakedSheet(json description, const fs::path& file) : sheet(std::move(description)) {
        for (auto& page : sheet["pages"]) pages.push_back(Picture::Load(file.parent_path() / std::string(page)));
    }
    /// Cuts a frame out of its page, or puts it together from its parts.
    Picture PictureOf(const json& frame) const {
        if (!frame.contains("parts"))
            return pages[frame["page"]].Crop({frame["x"], frame["y"], frame["w"], frame["h"]});
        Picture picture(frame["w"], frame["h"]);
        for (auto& part : frame["parts"])
            picture.Paste(pages[part[0]].Crop({part[1], part[2], part[3], part[4]}), part[5], part[6]);
        return picture;
    }
};

/// A character's picture, and the position of its upper left corner relative to the feet.
struct StandingCharacter {
    Picture picture;
    int left, top;
};

/// A page of a contact sheet. It collects pictures and SVG elements, and paints them in Save, when its height is known.
class Page {
public:
    void AddPicture(Picture picture, int x, int y) {
        height = std::max(height, y + picture.Height() + GAP);
        pictures.push_back({std::move(picture), x, y});
    }
    /// Adds SVG elements, which are drawn behind all pictures. `bottom` is the end of the space that they need.
    void AddElements(const std::string& elements, int bottom) {
        backgroundElements += elements;
        height = std::max(height, bottom);
    }
    void Save(const fs::path& file) const {
        Picture page(PAGE_WIDTH, height);
        // The grass is larger than the page, so that its round corners are cut off.
        const std::string drawing =
            RectangleElement({-9, -9, PAGE_WIDTH + 18, height + 18}, GRASS) + backgroundElements;
        for (int top = 0; top < height; top += MAX_DRAWN_HEIGHT) {
            Picture part(PAGE_WIDTH, std::min(MAX_DRAWN_HEIGHT, height - top));
            part.Draw(drawing, 1, 0, top);
            page.Paste(part, 0, top);
        }
        for (auto& [picture, x, y] : pictures) page.Paste(picture, x, y);
        page.Save(file);
    }

private:
    struct PlacedPicture {
        Picture picture;
        int x, y;
    };
    std::vector<PlacedPicture> pictures;
    std::string backgroundElements;
    int height = 0;
};

/// Draws all clips of a collection, one below the other. Frames with an event are yellow and have its text.
void DrawClipSheet(const BakedSheet& baked, const fs::path& file) {
    const double scale = baked.sheet["scale"];
    Page page;
    int top = GAP;
    for (auto& clip : baked.sheet["clips"]) {
        int minX = 0, maxX = 1, minY = 0, maxY = 1;  // the space that all frames need around the pivot
        for (int index : clip["frames"]) {
            auto& frame = baked.sheet["frames"][index];
            minX = std::min<int>(minX, frame["ox"]), maxX = std::max<int>(maxX, int(frame["ox"]) + int(frame["w"]));
            minY = std::min<int>(minY, frame["oy"]), maxY = std::max<int>(maxY, int(frame["oy"]) + int(frame["h"]));
        }

        std::string title = std::string(clip["name"]) + "   " + std::to_string(clip["frames"].size()) + " frames, " +
                            clip["rate"].dump() + " per second" + (clip["loop"] ? ", loop" : "");
        page.AddElements(TextElement(GAP, top + LABEL_HEIGHT - 7, title, 13), top + LABEL_HEIGHT);
        top += LABEL_HEIGHT;

        const int width = maxX - minX + 2, height = maxY - minY + 2;
        int x = GAP, frameNumber = 0;
        for (int index : clip["frames"]) {
            if (x + width > PAGE_WIDTH - GAP) x = GAP, top += height + GAP;
            std::string event;
            for (auto& candidate : clip["events"]) {
                if (candidate["frame"] == frameNumber) event = candidate["text"];
            }
            const std::string shadow = "<ellipse cx='" + NumberText(x - minX) + "' cy='" + NumberText(top - minY) +
                                       "' rx='" + NumberText(18 * scale) + "' ry='" + NumberText(5.5 * scale) +
                                       "' fill='#1d2438' fill-opacity='.26'/>";
            page.AddElements(
                RectangleElement({x, top, width, height}, event.empty() ? GRASS_DARK : EVENT_YELLOW) + shadow +
                    TextElement(x + 3, top + 11, event.empty() ? std::to_string(frameNumber) : event, 9, "#5f7f45"),
                top + height);
            auto& frame = baked.sheet["frames"][index];
            page.AddPicture(baked.PictureOf(frame), x - minX + int(frame["ox"]), top - minY + int(frame["oy"]));
            x += width + 2, frameNumber++;
        }
        top += height + GAP;
    }
    page.Save(file);
}

/// Draws all sprites of an atlas with their names.
void DrawSpriteSheet(const BakedSheet& baked, const fs::path& file) {
    Page page;
    int x = GAP, top = GAP, rowHeight = 0;
    for (auto& frame : baked.sheet["frames"]) {
        Picture picture = baked.PictureOf(frame);
        const std::string name = frame["name"];
        const int width = std::max(picture.Width(), int(name.size()) * 7);
        if (x > GAP && x + width > PAGE_WIDTH - GAP) x = GAP, top += rowHeight + LABEL_HEIGHT + GAP, rowHeight = 0;
        page.AddElements(RectangleElement({x, top, picture.Width(), picture.Height()}, GRASS_DARK) +
                             TextElement(x, top + picture.Height() + 13, name, 11),
                         top + picture.Height() + LABEL_HEIGHT);
        rowHeight = std::max(rowHeight, picture.Height());
        page.AddPicture(std::move(picture), x, top);
        x += width + GAP;
    }
    page.Save(file);
}

/// Returns all characters in the pose in which they stand in a fight.
std::vector<StandingCharacter> ReadCharacters(const fs::path& content) {
    std::vector<StandingCharacter> characters;
    for (auto& file : bake::FilesBelow(content / "Collections", ".json")) {
        json sheet = json::parse(std::ifstream(file));
        std::map<std::string, int> firstFrames;
        for (auto& clip : sheet["clips"]) firstFrames[clip["name"]] = clip["frames"][0];
        const bool isCharacter = firstFrames.count("Idle") && firstFrames.count("Defeated");
        if (!isCharacter) continue;
        const json frame =
            sheet["frames"][firstFrames.count("Battle Idle") ? firstFrames["Battle Idle"] : firstFrames["Idle"]];
        characters.push_back({BakedSheet(std::move(sheet), file).PictureOf(frame), frame["ox"], frame["oy"]});
    }
    return characters;
}

/// Draws all characters in four rows on one ground, to check that they stand out from its colours.
void DrawCharactersOnGround(const std::vector<StandingCharacter>& characters, const fs::path& ground,
                            const fs::path& file) {
    constexpr double ROW_POSITIONS[] = {0.4, 0.54, 0.68, 0.82};  // as shares of the ground's height
    Picture page = Picture::Load(ground);
    const auto spaceFor = [](const StandingCharacter& character) {
        return std::clamp(character.picture.Width(), 75, 165);
    };
    int totalSpace = 0;
    for (auto& character : characters) totalSpace += spaceFor(character);
    // The space that is left in all rows, divided by the number of gaps. Each row has one gap more than characters.
    const double gap = (double(page.Width()) * std::size(ROW_POSITIONS) - totalSpace) /
                       double(characters.size() + std::size(ROW_POSITIONS));

    std::string shadows;
    double x = 0;
    std::size_t row = 0;
    std::vector<std::pair<int, int>> feet;  // the position of each character
    for (auto& character : characters) {
        if (x + gap + spaceFor(character) > page.Width() && row + 1 < std::size(ROW_POSITIONS)) x = 0, row++;
        feet.emplace_back(int(x + gap + spaceFor(character) / 2.0), int(ROW_POSITIONS[row] * page.Height()));
        shadows += "<ellipse cx='" + NumberText(feet.back().first) + "' cy='" + NumberText(feet.back().second) +
                   "' rx='30' ry='9' fill='#1d2438' fill-opacity='.26'/>";
        x += gap + spaceFor(character);
    }
    page.Draw(shadows, 1);
    for (std::size_t i = 0; i < characters.size(); i++) {
        page.Paste(characters[i].picture, feet[i].first + characters[i].left, feet[i].second + characters[i].top);
    }
    page.Save(file);
}

/// Returns the file for the contact sheet of a baked file. Its name contains the whole path of the baked file, so that
/// names are unique.
fs::path ContactSheetFile(const fs::path& file, const fs::path& content, const fs::path& out) {
    std::string name = file.lexically_relative(content).replace_extension(".png").generic_string();
    std::replace(name.begin(), name.end(), '/', '-');
    return out / name;
}

}  // namespace

/// `contact_sheets BAKED OUT [WORD..]` draws everything in BAKED, the folder that `bake` has written, into pictures in
/// OUT, and all characters on every ground. If there are words, only files whose path contains one of them are drawn.
int main(int argumentCount, char** arguments) {
    if (argumentCount < 3) {
        std::cerr << "usage: contact_sheets BAKED OUT [WORD..]\n"
                     "Draws everything in BAKED, the folder that `bake` has written, into pictures in OUT.\n"
                     "If there are words, draws only files whose path contains one of them, such as Knight.\n";
        return 2;
    }
    const fs::path content = arguments[1], out = arguments[2];
    const std::vector<std::string> nameFilters(arguments + 3, arguments + argumentCount);
    fs::create_directories(out);
    auto matchesFilters = [&](const fs::path& file) {
        const std::string path = file.lexically_relative(content).generic_string();
        return nameFilters.empty() || std::any_of(nameFilters.begin(), nameFilters.end(),
                                                  [&](auto& filter) { return path.find(filter) != std::string::npos; });
    };

    std::vector<fs::path> pageFiles;  // pictures that belong to a JSON file
    for (auto& file : bake::FilesBelow(content, ".json")) {
        const bool isHidden = file.filename().string()[0] == '.';
        if (isHidden || !matchesFilters(file)) continue;
        json description = json::parse(std::ifstream(file));
        if (!description.contains("pages")) continue;
        const BakedSheet baked(std::move(description), file);
        for (auto& page : baked.sheet["pages"]) pageFiles.push_back(file.parent_path() / std::string(page));
        if (baked.sheet["clips"].empty())
            DrawSpriteSheet(baked, ContactSheetFile(file, content, out));
        else
            DrawClipSheet(baked, ContactSheetFile(file, content, out));
    }
    for (auto& file : bake::FilesBelow(content, ".png")) {
        const bool isPage = std::find(pageFiles.begin(), pageFiles.end(), file) != pageFiles.end() ||
                            fs::exists(fs::path(file).replace_extension(".json"));
        if (!isPage && matchesFilters(file)) {  // a single picture
            fs::copy_file(file, ContactSheetFile(file, content, out), fs::copy_options::overwrite_existing);
        }
    }

    std::vector<StandingCharacter> characters;
    for (auto& ground : bake::FilesBelow(content / "Grounds", ".png")) {
        if (!matchesFilters(ground)) continue;
        if (characters.empty()) characters = ReadCharacters(content);
        DrawCharactersOnGround(characters, ground, out / ("Cast on " + ground.stem().string() + ".png"));
    }
}
