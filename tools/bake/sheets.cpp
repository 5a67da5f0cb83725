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

constexpr auto GRASS = "#a6cf72", GRASS_DARK = "#98c368", INK = "#2b2233";
/// The largest height that can be drawn at once.
constexpr int HIGHEST = 32000;
constexpr int WIDEST = 2000, GAP = 8, LABEL = 22;

std::string Number(double value) { return std::to_string(value); }

std::string Escaped(std::string text) {
    for (std::size_t at = 0; (at = text.find('&', at)) != std::string::npos; at++) text.replace(at, 1, "&amp;");
    return text;
}

std::string Words(double x, double y, const std::string& text, double size, const char* colour = INK) {
    return "<text x='" + Number(x) + "' y='" + Number(y) + "' font-size='" + Number(size) + "' fill='" + colour +
           "' font-family='\"M PLUS 1\", sans-serif' font-weight='700'>" + Escaped(text) + "</text>";
}

std::string Rectangle(const Box& box, const std::string& colour) {
    return "<rect x='" + Number(box.x) + "' y='" + Number(box.y) + "' width='" + Number(box.width) + "' height='" +
           Number(box.height) + "' rx='6' fill='" + colour + "'/>";
}

/// One baked collection or atlas.
struct Baked {
    json sheet;
    std::vector<Picture> pages;

    Baked(json description, const fs::path& file) : sheet(std::move(description)) {
        for (auto& page : sheet["pages"]) pages.push_back(Picture::Load(file.parent_path() / std::string(page)));
    }
    Picture PictureOf(const json& frame) const {
        if (!frame.contains("parts")) return pages[frame["page"]].Cut({frame["x"], frame["y"], frame["w"], frame["h"]});
        Picture picture(frame["w"], frame["h"]);
        for (auto& part : frame["parts"])
            picture.Paste(pages[part[0]].Cut({part[1], part[2], part[3], part[4]}), part[5], part[6]);
        return picture;
    }
};

/// A character's picture, and the position of its upper left corner relative to the feet.
struct Standing {
    Picture picture;
    int left, top;
};

/// A page of a contact sheet. It collects pictures and SVG elements, and paints them in Save, when its height is known.
class Page {
public:
    void Put(Picture picture, int x, int y) {
        height = std::max(height, y + picture.Height() + GAP);
        pictures.push_back({std::move(picture), x, y});
    }
    void Draw(const std::string& elements, int bottom) {
        below += elements;
        height = std::max(height, bottom);
    }
    void Save(const fs::path& file) const {
        Picture page(WIDEST, height);
        const std::string drawing = Rectangle({-9, -9, WIDEST + 18, height + 18}, GRASS) + below;
        for (int top = 0; top < height; top += HIGHEST) {
            Picture part(WIDEST, std::min(HIGHEST, height - top));
            part.Draw(drawing, 1, 0, top);
            page.Paste(part, 0, top);
        }
        for (auto& [picture, x, y] : pictures) page.Paste(picture, x, y);
        page.Save(file);
    }

private:
    struct Placed {
        Picture picture;
        int x, y;
    };
    std::vector<Placed> pictures;
    std::string below;
    int height = 0;
};

void DrawClips(const Baked& baked, const fs::path& file) {
    const double scale = baked.sheet["scale"];
    Page page;
    int top = GAP;
    for (auto& clip : baked.sheet["clips"]) {
        int left = 0, right = 1, up = 0, down = 1;
        for (int index : clip["frames"]) {
            auto& frame = baked.sheet["frames"][index];
            left = std::min<int>(left, frame["ox"]), right = std::max<int>(right, int(frame["ox"]) + int(frame["w"]));
            up = std::min<int>(up, frame["oy"]), down = std::max<int>(down, int(frame["oy"]) + int(frame["h"]));
        }
        std::string title = std::string(clip["name"]) + "   " + std::to_string(clip["frames"].size()) + " at " +
                            clip["rate"].dump() + (clip["loop"] ? ", loop" : "");
        page.Draw(Words(GAP, top + LABEL - 7, title, 13), top + LABEL);
        top += LABEL;
        const int width = right - left + 2, height = down - up + 2;
        int x = GAP, number = 0;
        for (int index : clip["frames"]) {
            if (x + width > WIDEST - GAP) x = GAP, top += height + GAP;
            std::string event;
            for (auto& known : clip["events"]) {
                if (known["frame"] == number) event = known["text"];
            }
            page.Draw(Rectangle({x, top, width, height}, event.empty() ? GRASS_DARK : "#e9cf6a") + "<ellipse cx='" +
                          Number(x - left) + "' cy='" + Number(top - up) + "' rx='" + Number(18 * scale) + "' ry='" +
                          Number(5.5 * scale) + "' fill='#1d2438' fill-opacity='.26'/>" +
                          Words(x + 3, top + 11, event.empty() ? std::to_string(number) : event, 9, "#5f7f45"),
                      top + height);
            auto& frame = baked.sheet["frames"][index];
            page.Put(baked.PictureOf(frame), x - left + int(frame["ox"]), top - up + int(frame["oy"]));
            x += width + 2, number++;
        }
        top += height + GAP;
    }
    page.Save(file);
}

void DrawSprites(const Baked& baked, const fs::path& file) {
    Page page;
    int x = GAP, top = GAP, row = 0;
    for (auto& frame : baked.sheet["frames"]) {
        Picture picture = baked.PictureOf(frame);
        const std::string name = frame["name"];
        const int width = std::max(picture.Width(), int(name.size()) * 7);
        if (x > GAP && x + width > WIDEST - GAP) x = GAP, top += row + LABEL + GAP, row = 0;
        page.Draw(Rectangle({x, top, picture.Width(), picture.Height()}, GRASS_DARK) +
                      Words(x, top + picture.Height() + 13, name, 11),
                  top + picture.Height() + LABEL);
        row = std::max(row, picture.Height());
        page.Put(std::move(picture), x, top);
        x += width + GAP;
    }
    page.Save(file);
}

/// Returns all characters in the pose in which they stand in a fight.
std::vector<Standing> Cast(const fs::path& content) {
    std::vector<Standing> cast;
    for (auto& file : bake::FilesBelow(content / "Collections", ".json")) {
        json sheet = json::parse(std::ifstream(file));
        std::map<std::string, int> first;
        for (auto& clip : sheet["clips"]) first[clip["name"]] = clip["frames"][0];
        if (!first.count("Idle") || !first.count("Defeated")) continue;
        const json frame = sheet["frames"][first.count("Battle Idle") ? first["Battle Idle"] : first["Idle"]];
        cast.push_back({Baked(std::move(sheet), file).PictureOf(frame), frame["ox"], frame["oy"]});
    }
    return cast;
}

/// Draws all characters on one ground, to check that they stand out from its colours.
void DrawOnGround(const std::vector<Standing>& cast, const fs::path& ground, const fs::path& file) {
    constexpr double ROWS[] = {0.4, 0.54, 0.68, 0.82};
    Picture page = Picture::Load(ground);
    const auto room = [](const Standing& one) { return std::clamp(one.picture.Width(), 75, 165); };
    int all = 0;
    for (auto& one : cast) all += room(one);
    const double gap = (double(page.Width()) * std::size(ROWS) - all) / double(cast.size() + std::size(ROWS));

    std::string shadows;
    double x = 0;
    std::size_t row = 0;
    std::vector<std::pair<int, int>> feet;
    for (auto& one : cast) {
        if (x + gap + room(one) > page.Width() && row + 1 < std::size(ROWS)) x = 0, row++;
        feet.emplace_back(int(x + gap + room(one) / 2.0), int(ROWS[row] * page.Height()));
        shadows += "<ellipse cx='" + Number(feet.back().first) + "' cy='" + Number(feet.back().second) +
                   "' rx='30' ry='9' fill='#1d2438' fill-opacity='.26'/>";
        x += gap + room(one);
    }
    page.Draw(shadows, 1);
    for (std::size_t i = 0; i < cast.size(); i++) {
        page.Paste(cast[i].picture, feet[i].first + cast[i].left, feet[i].second + cast[i].top);
    }
    page.Save(file);
}

/// Returns the file name of a sheet. It contains the whole path of the baked file, so that names are unique.
fs::path SheetFor(const fs::path& file, const fs::path& content, const fs::path& out) {
    std::string name = file.lexically_relative(content).replace_extension(".png").generic_string();
    std::replace(name.begin(), name.end(), '/', '-');
    return out / name;
}

}  // namespace

/// `contact_sheets BAKED OUT [WORD..]` draws everything in BAKED, the folder that `bake` has written, into pictures in
/// OUT, and all characters on every ground. If there are words, only files whose path contains one of them are drawn.
int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << "contact_sheets BAKED OUT [WORD..]\n";
        return 2;
    }
    const fs::path content = arguments[1], out = arguments[2];
    const std::vector<std::string> words(arguments + 3, arguments + count);
    fs::create_directories(out);
    auto isMeant = [&](const fs::path& file) {
        const std::string path = file.lexically_relative(content).generic_string();
        return words.empty() || std::any_of(words.begin(), words.end(),
                                            [&](auto& word) { return path.find(word) != std::string::npos; });
    };

    std::vector<fs::path> ofSheets;
    for (auto& file : bake::FilesBelow(content, ".json")) {
        if (file.filename().string()[0] == '.' || !isMeant(file)) continue;
        json description = json::parse(std::ifstream(file));
        if (!description.contains("pages")) continue;
        const Baked baked(std::move(description), file);
        for (auto& page : baked.sheet["pages"]) ofSheets.push_back(file.parent_path() / std::string(page));
        if (baked.sheet["clips"].empty())
            DrawSprites(baked, SheetFor(file, content, out));
        else
            DrawClips(baked, SheetFor(file, content, out));
    }
    for (auto& file : bake::FilesBelow(content, ".png")) {
        bool isPage = std::find(ofSheets.begin(), ofSheets.end(), file) != ofSheets.end();
        if (!isPage && isMeant(file) && !fs::exists(fs::path(file).replace_extension(".json"))) {
            fs::copy_file(file, SheetFor(file, content, out), fs::copy_options::overwrite_existing);
        }
    }
    std::vector<Standing> cast;
    for (auto& ground : bake::FilesBelow(content / "Grounds", ".png")) {
        if (!isMeant(ground)) continue;
        if (cast.empty()) cast = Cast(content);
        DrawOnGround(cast, ground, out / ("Cast on " + ground.stem().string() + ".png"));
    }
}
