#include <cmath>
#include <sstream>
#include <utility>

#include "Drawing.h"
#include "Levels.h"
#include "Sheet.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The drawing of the world map. A trail of footprints leads from the card of each level to that of the next one.
constexpr auto MAP_DRAWING = "props/Map.svg";

/// The distance between two footprints and that of the first and last one from the level cards, in units of the
/// drawing, and how many footprints appear per second.
constexpr double FOOTPRINT_DISTANCE = 17, DISTANCE_FROM_CARD = 25, FOOTPRINTS_PER_SECOND = 12;

/// The middle of the map. It is the pivot of all trails, so that they need no position of their own.
constexpr double MAP_CENTRE_X = 683, MAP_CENTRE_Y = 384;

/// The space that a footprint needs around its centre.
constexpr double FOOTPRINT_RADIUS = 12;

/// How far the first and the last point of a road may be from the centres of the two cards.
constexpr double MAX_DISTANCE_TO_CARD = FOOTPRINT_RADIUS;

/// The pictures of the footprints are drawn at 2x.
constexpr int TRAIL_SCALE = 2;

/// A point of a road, or a footprint with its direction. For points of a road, `degrees` is not used.
struct PathPoint {
    double x, y, degrees;
};

/// Returns points along a path of the form "M x,y C x,y x,y x,y ..", which consists of cubic Bezier curves. Errors are
/// reported at the line of `path`.
std::vector<PathPoint> ReadCurve(const Drawing& map, pugi::xml_node path, std::string pathData) {
    for (char& c : pathData) {
        if (c == ',') c = ' ';
    }
    std::istringstream words(pathData);
    char command;
    double startX, startY;  // of the next curve
    if (!(words >> command >> startX >> startY) || command != 'M')
        throw map.ErrorAt(path, "a trail must begin with M and a point");
    std::vector<PathPoint> points = {{startX, startY, 0}};
    while (words >> std::ws && !words.eof()) {
        double control1X, control1Y, control2X, control2Y, endX, endY;
        if (words.peek() == 'C') words.get();
        if (!(words >> control1X >> control1Y >> control2X >> control2Y >> endX >> endY))
            throw map.ErrorAt(path, "a trail must continue with C and six numbers");
        constexpr int POINTS_PER_CURVE = 64;
        for (int i = 1; i <= POINTS_PER_CURVE; i++) {
            const double t = double(i) / POINTS_PER_CURVE, rest = 1 - t;
            const double startWeight = rest * rest * rest, control1Weight = 3 * rest * rest * t,
                         control2Weight = 3 * rest * t * t, endWeight = t * t * t;
            points.push_back(
                {startWeight * startX + control1Weight * control1X + control2Weight * control2X + endWeight * endX,
                 startWeight * startY + control1Weight * control1Y + control2Weight * control2Y + endWeight * endY, 0});
        }
        startX = endX;
        startY = endY;
    }
    return points;
}

/// Returns the positions of the footprints, evenly spaced between the two cards.
std::vector<PathPoint> PlaceFootprints(const std::vector<PathPoint>& road) {
    double length = 0;
    for (std::size_t i = 1; i < road.size(); i++)
        length += std::hypot(road[i].x - road[i - 1].x, road[i].y - road[i - 1].y);
    const double trailLength = length - 2 * DISTANCE_FROM_CARD;
    const int gapCount = std::max(1, int(std::lround(trailLength / FOOTPRINT_DISTANCE)));

    std::vector<PathPoint> footprints;
    double distance = 0;  // from the start of the road
    for (std::size_t i = 1; i < road.size() && int(footprints.size()) <= gapCount; i++) {
        const double dx = road[i].x - road[i - 1].x, dy = road[i].y - road[i - 1].y;
        distance += std::hypot(dx, dy);
        const double nextFootprint = DISTANCE_FROM_CARD + trailLength * double(footprints.size()) / gapCount;
        if (distance >= nextFootprint - 0.001) {  // 0.001 allows for rounding
            footprints.push_back({road[i].x, road[i].y, std::atan2(dy, dx) * 180 / M_PI});
        }
    }
    return footprints;
}

/// Returns the road from a level to the next one as drawn on the map, or a straight line if the map has none.
std::vector<PathPoint> FindRoad(const Drawing& map, const std::string& level, const std::string& straightPath) {
    const auto straightRoad = ReadCurve(map, {}, straightPath);
    const auto drawnPath = map.Root().find_node([&](auto node) { return node.attribute("id").value() == level; });
    if (!drawnPath) return straightRoad;
    const auto road = ReadCurve(map, drawnPath, map.Text(drawnPath, "d"));
    for (const auto& [end, card] :
         {std::pair(road.front(), straightRoad.front()), std::pair(road.back(), straightRoad.back())})
        if (std::hypot(end.x - card.x, end.y - card.y) > MAX_DISTANCE_TO_CARD)
            throw map.ErrorAt(drawnPath, "the road from \"" + level + "\" misses a card, which stands at " +
                                             std::to_string(int(card.x)) + "," + std::to_string(int(card.y)) +
                                             ": a road leads from the card of its level to that of the next one");
    return road;
}

/// Draws the two clips of a trail: one in which the footprints appear one after the other, and one with the finished
/// trail.
Sheet DrawTrail(const Folders& folders, const std::string& level, const std::string& straightPath) {
    const Drawing map(folders, MAP_DRAWING);
    const auto footprints = PlaceFootprints(FindRoad(map, level, straightPath));
    // The right footprint is drawn mirrored, so its light must be mirrored, too.
    const std::string leftFoot = map.ToSvg(map.Find("footmark")),
                      rightFoot = map.ToSvg(map.Find("footmark"), {}, {1, 0, 0, -1});

    double minX = 1e9, minY = 1e9, maxX = -1e9, maxY = -1e9;
    for (auto& footprint : footprints) {
        minX = std::min(minX, footprint.x), maxX = std::max(maxX, footprint.x);
        minY = std::min(minY, footprint.y), maxY = std::max(maxY, footprint.y);
    }
    const double left = std::floor(minX - FOOTPRINT_RADIUS), top = std::floor(minY - FOOTPRINT_RADIUS);
    const int width = int(std::ceil(maxX + FOOTPRINT_RADIUS - left)),
              height = int(std::ceil(maxY + FOOTPRINT_RADIUS - top));

    const Clip appearing{level, FOOTPRINTS_PER_SECOND, /*isLoop=*/false, {}, {}},
        finished{level + " Idle", 1, /*isLoop=*/false, {}, {}};
    Sheet sheet{"Map Trail " + level, {}, {appearing, finished}};
    std::string drawnFootprints;  // grows by one footprint with each frame
    for (std::size_t i = 0; i < footprints.size(); i++) {
        char groupStart[96];
        const bool isLeft = i % 2 == 0;
        std::snprintf(groupStart, sizeof groupStart, "<g transform=\"translate(%.2f,%.2f) rotate(%.1f) scale(1,%d)\">",
                      footprints[i].x, footprints[i].y, footprints[i].degrees, isLeft ? 1 : -1);
        drawnFootprints += groupStart + (isLeft ? leftFoot : rightFoot) + "</g>";
        Frame frame{level + " " + std::to_string(i), Picture(TRAIL_SCALE * width, TRAIL_SCALE * height), {}, {}};
        frame.picture.Draw(drawnFootprints, TRAIL_SCALE, left, top);
        frame.offset = {int(TRAIL_SCALE * (left - MAP_CENTRE_X)), int(TRAIL_SCALE * (top - MAP_CENTRE_Y))};
        TrimToVisible(frame);
        sheet.frames.push_back(std::move(frame));
        sheet.clips[0].frames.push_back(int(i));
    }
    sheet.clips[1].frames = {int(footprints.size()) - 1};
    return sheet;
}

/// Returns the position of a level's card in the drawing of the map. The level list uses the coordinates of the game's
/// map, where the upper left corner is -171, 45 and y points up.
std::string CardPosition(pugi::xml_node level) {
    std::istringstream words(level.attribute("card").value());
    double x = 0, y = 0;
    words >> x >> y;
    std::ostringstream position;
    position << x + 171 << ',' << 45 - y;
    return position.str();
}

}  // namespace

/// Returns a job for the trail from each level to the next one.
std::vector<Job> TrailJobs(const Folders& folders) {
    std::vector<Job> jobs;
    ContentReader content(folders);
    const auto levels = ReadLevels(content);
    for (std::size_t i = 0; i + 1 < levels.size(); i++) {
        const std::string level = levels[i].attribute("name").value();
        const std::string start = CardPosition(levels[i]), end = CardPosition(levels[i + 1]);
        const std::string straightPath = "M" + start + " C" + start + " " + end + " " + end;
        const fs::path basePath = folders.out / "Collections" / ("Map Trail " + level);
        jobs.push_back({"trail of " + level, DrawingInputs(folders)(MAP_DRAWING), FigureFiles(basePath), straightPath,
                        [=] { WriteSheet(DrawTrail(folders, level, straightPath), basePath); }});
    }
    return jobs;
}

}  // namespace bake
