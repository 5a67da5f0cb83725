#include <cmath>
#include <sstream>
#include <utility>

#include "Drawing.h"
#include "Levels.h"
#include "Sheet.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

constexpr auto MAP = "props/Map.svg";

/// Footprints: the distance between them, their distance from the cards at both ends, and how many appear per second.
constexpr double STRIDE = 17, FROM_PLACE = 25, MARKS_PER_SECOND = 12;

/// The pivot of all trails is the middle of the map, so that they need no position of their own.
constexpr double MIDDLE_X = 683, MIDDLE_Y = 384;

/// The space that a footprint needs around its centre.
constexpr double MARK_REACH = 12;

struct Step {
    double x, y, degrees;
};

/// Returns points along a path of the form "M x,y C x,y x,y x,y ..".
std::vector<Step> Follow(const Drawing& map, pugi::xml_node path, std::string d) {
    for (char& c : d) {
        if (c == ',') c = ' ';
    }
    std::istringstream words(d);
    char command;
    double x, y;
    if (!(words >> command >> x >> y) || command != 'M') throw map.Fault(path, "a trail must begin with M and a point");
    std::vector<Step> way = {{x, y, 0}};
    while (words >> std::ws && !words.eof()) {
        double ax, ay, bx, by, endX, endY;
        if (words.peek() == 'C') words.get();
        if (!(words >> ax >> ay >> bx >> by >> endX >> endY))
            throw map.Fault(path, "a trail must continue with C and six numbers");
        constexpr int PIECES = 64;
        for (int i = 1; i <= PIECES; i++) {
            const double t = double(i) / PIECES, s = 1 - t;
            const double a = s * s * s, b = 3 * s * s * t, c = 3 * s * t * t, e = t * t * t;
            way.push_back({a * x + b * ax + c * bx + e * endX, a * y + b * ay + c * by + e * endY, 0});
        }
        x = endX;
        y = endY;
    }
    return way;
}

/// Returns the positions of the footprints, evenly spaced between the two cards.
std::vector<Step> Steps(const std::vector<Step>& way) {
    double length = 0;
    for (std::size_t i = 1; i < way.size(); i++) length += std::hypot(way[i].x - way[i - 1].x, way[i].y - way[i - 1].y);
    const double walked = length - 2 * FROM_PLACE;
    const int gaps = std::max(1, int(std::lround(walked / STRIDE)));

    std::vector<Step> steps;
    double done = 0;
    for (std::size_t i = 1; i < way.size() && int(steps.size()) <= gaps; i++) {
        const double dx = way[i].x - way[i - 1].x, dy = way[i].y - way[i - 1].y;
        done += std::hypot(dx, dy);
        if (done >= FROM_PLACE + walked * double(steps.size()) / gaps - 0.001) {
            steps.push_back({way[i].x, way[i].y, std::atan2(dy, dx) * 180 / M_PI});
        }
    }
    return steps;
}

/// Returns the road from a level to the next one as drawn on the map, or a straight line if the map has none.
std::vector<Step> Way(const Drawing& map, const std::string& level, const std::string& straight) {
    const auto direct = Follow(map, {}, straight);
    const auto drawn = map.Root().find_node([&](auto node) { return node.attribute("id").value() == level; });
    if (!drawn) return direct;
    const auto way = Follow(map, drawn, map.Text(drawn, "d"));
    for (const auto& [end, card] : {std::pair(way.front(), direct.front()), std::pair(way.back(), direct.back())})
        if (std::hypot(end.x - card.x, end.y - card.y) > MARK_REACH)
            throw map.Fault(drawn, "the road from \"" + level + "\" misses a card, which stands at " +
                                       std::to_string(int(card.x)) + "," + std::to_string(int(card.y)));
    return way;
}

/// Draws the two clips of a trail: one in which the footprints appear one after the other, and one with the finished
/// trail.
Sheet Trail(const Folders& folders, const std::string& level, const std::string& straight) {
    const Drawing map(folders, MAP);
    const auto steps = Steps(Way(map, level, straight));
    const std::string left = map.Element(map.Find("footmark")),
                      right = map.Element(map.Find("footmark"), {}, {1, 0, 0, -1});

    double minX = 1e9, minY = 1e9, maxX = -1e9, maxY = -1e9;
    for (auto& step : steps) {
        minX = std::min(minX, step.x), maxX = std::max(maxX, step.x);
        minY = std::min(minY, step.y), maxY = std::max(maxY, step.y);
    }
    minX = std::floor(minX - MARK_REACH), minY = std::floor(minY - MARK_REACH);
    const int width = int(std::ceil(maxX + MARK_REACH - minX)), height = int(std::ceil(maxY + MARK_REACH - minY));

    Sheet sheet{
        "Map Trail " + level, {}, {{level, MARKS_PER_SECOND, false, {}, {}}, {level + " Idle", 1, false, {}, {}}}};
    std::string marks;
    for (std::size_t i = 0; i < steps.size(); i++) {
        char place[96];
        const bool isLeft = i % 2 == 0;
        std::snprintf(place, sizeof place, "<g transform=\"translate(%.2f,%.2f) rotate(%.1f) scale(1,%d)\">",
                      steps[i].x, steps[i].y, steps[i].degrees, isLeft ? 1 : -1);
        marks += place + (isLeft ? left : right) + "</g>";
        Frame frame{level + " " + std::to_string(i), Picture(2 * width, 2 * height), {}, {}};
        frame.picture.Draw(marks, 2, minX, minY);
        frame.offset = {int(2 * (minX - MIDDLE_X)), int(2 * (minY - MIDDLE_Y))};
        Trim(frame);
        sheet.frames.push_back(std::move(frame));
        sheet.clips[0].frames.push_back(int(i));
    }
    sheet.clips[1].frames = {int(steps.size()) - 1};
    return sheet;
}

/// Returns the position of a level's card in the coordinates of the map's drawing.
std::string PlaceOf(pugi::xml_node level) {
    std::istringstream words(level.attribute("card").value());
    double x = 0, y = 0;
    words >> x >> y;
    std::ostringstream place;
    place << x + 171 << ',' << 45 - y;
    return place.str();
}

}  // namespace

/// Returns a job for the trail from each level to the next one.
std::vector<Job> TrailJobs(const Folders& folders) {
    std::vector<Job> jobs;
    Records records(folders);
    const auto levels = Levels(records);
    for (std::size_t i = 0; i + 1 < levels.size(); i++) {
        const std::string level = levels[i].attribute("name").value();
        const std::string from = PlaceOf(levels[i]), to = PlaceOf(levels[i + 1]);
        const std::string straight = "M" + from + " C" + from + " " + to + " " + to;
        const fs::path base = folders.out / "Collections" / ("Map Trail " + level);
        jobs.push_back({"trail of " + level, DrawingInputs(folders)(MAP), FigureFiles(base), straight,
                        [=] { WriteSheet(Trail(folders, level, straight), base); }});
    }
    return jobs;
}

}  // namespace bake
