#include <algorithm>
#include <cmath>
#include <memory>
#include <random>
#include <sstream>

#include "Drawing.h"
#include "Job.h"
#include "Levels.h"
#include "Picture.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The colours, plants and other objects of each region.
constexpr auto REGIONS_FILE = "props/Regions.xml";
constexpr auto GROUNDS_FOLDER = "grounds";

/// The picture is this many pixels taller than the terrain, half of them above and half below, because the camera may
/// see a little beyond the terrain. All lengths in this file are in pixels at 1x.
constexpr int EXTRA_HEIGHT = 48;

/// The height of a circle on the ground as a share of its width. The camera looks down at an angle, so circles appear
/// as ellipses.
constexpr double CIRCLE_HEIGHT_RATIO = 0.7;

/// A point on the ground. For a point of a path or river, `halfWidth` is half of the width there.
struct GroundPoint {
    double x = 0, y = 0, halfWidth = 0;
};
using Polyline = std::vector<GroundPoint>;

/// A random number generator that gives the same numbers on every machine.
class RandomNumbers {
public:
    explicit RandomNumbers(unsigned seed) : numbers(seed) {}
    /// Returns a random number between these two.
    double Between(double low, double high) {
        constexpr double NUMBER_COUNT = 4294967296.0;  // the generator returns numbers of 32 bits
        return low + (high - low) * (numbers() / NUMBER_COUNT);
    }
    /// Returns true with this probability, from 0 to 1.
    bool Chance(double probability) { return Between(0, 1) < probability; }
    template <class List>
    auto& PickFrom(List& list) {
        return list[std::size_t(Between(0, double(list.size())))];
    }

private:
    std::mt19937 numbers;
};

/// Formats a number with one decimal.
std::string OneDecimal(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", value);
    return text;
}
std::string PointText(double x, double y) { return OneDecimal(x) + "," + OneDecimal(y); }

/// Reads the points of a path or river: "x,y x,y,halfWidth ..".
Polyline ReadPolyline(const Drawing& drawing, pugi::xml_node node) {
    Polyline line;
    std::istringstream words(node.text().get());
    for (std::string word; words >> word;) {
        std::replace(word.begin(), word.end(), ',', ' ');
        std::istringstream numbers(word);
        GroundPoint point;
        std::string extraWord;
        if (!(numbers >> point.x >> point.y))
            throw drawing.ErrorAt(node, "expected \"x,y,half width\", not \"" + word + "\"");
        numbers >> point.halfWidth;
        numbers.clear();  // the half width may be missing
        if (numbers >> extraWord) throw drawing.ErrorAt(node, "expected only \"x,y,half width\", not \"" + word + "\"");
        line.push_back(point);
    }
    return line;
}

/// Returns a smooth line through the given points (a Catmull-Rom spline). Each segment between two of them is divided
/// into `pointsPerSegment` shorter ones.
Polyline SmoothCurve(const Polyline& line, int pointsPerSegment) {
    Polyline result;
    const int last = int(line.size()) - 1;
    auto pointAt = [&](int i) { return line[std::clamp(i, 0, last)]; };
    for (int i = 0; i < last; i++) {
        const GroundPoint before = pointAt(i - 1), start = pointAt(i), end = pointAt(i + 1), after = pointAt(i + 2);
        for (int step = 0; step < pointsPerSegment; step++) {
            const double progress = double(step) / pointsPerSegment;
            auto interpolate = [progress](double a, double b, double c, double d) {
                return 0.5 * (2 * b + (c - a) * progress + (2 * a - 5 * b + 4 * c - d) * progress * progress +
                              (3 * b - a - 3 * c + d) * progress * progress * progress);
            };
            result.push_back({interpolate(before.x, start.x, end.x, after.x),
                              interpolate(before.y, start.y, end.y, after.y),
                              interpolate(before.halfWidth, start.halfWidth, end.halfWidth, after.halfWidth)});
        }
    }
    if (!line.empty()) result.push_back(line.back());
    return result;
}

/// Returns the path data of a soft, irregular blob with the radii `rx` and `ry`.
std::string BlobPath(RandomNumbers& random, double x, double y, double rx, double ry, int corners = 9) {
    std::vector<double> cornerRadii;
    for (int i = 0; i < corners; i++) cornerRadii.push_back(random.Between(0.72, 1.15));
    Polyline points;
    for (int i = 0; i < corners; i++) {
        // The mean of two neighbours, because single corners would stick out.
        const double angle = 2 * M_PI * i / corners, radius = (cornerRadii[i] + cornerRadii[(i + 1) % corners]) / 2;
        points.push_back({x + std::cos(angle) * rx * radius, y + std::sin(angle) * ry * radius});
    }
    auto midpoint = [&](int i) {
        const GroundPoint &a = points[i % corners], &b = points[(i + 1) % corners];
        return PointText((a.x + b.x) / 2, (a.y + b.y) / 2);
    };
    std::string path = "M" + midpoint(corners - 1);
    for (int i = 0; i < corners; i++) path += "Q" + PointText(points[i].x, points[i].y) + " " + midpoint(i);
    return path + "Z";
}

/// Returns the two edges of a path or river: the right one, seen in the direction of the line, then the left one. Each
/// point of an edge is moved at random by up to `irregularity`, a share of the half width.
std::pair<Polyline, Polyline> FindEdges(const Polyline& line, RandomNumbers& random, double irregularity) {
    std::pair<Polyline, Polyline> edges;
    for (std::size_t i = 0; i < line.size(); i++) {
        const GroundPoint &before = line[i ? i - 1 : 0], &after = line[std::min(i + 1, line.size() - 1)];
        // Directions on the ground, not in the picture, which shows the ground at an angle.
        const double dx = after.x - before.x, dy = (after.y - before.y) / CIRCLE_HEIGHT_RATIO,
                     length = std::max(std::hypot(dx, dy), 0.001);
        const double normalX = -dy / length, normalY = dx / length * CIRCLE_HEIGHT_RATIO;
        const double rightWidth = line[i].halfWidth * random.Between(1 - irregularity, 1 + irregularity);
        const double leftWidth = line[i].halfWidth * random.Between(1 - irregularity, 1 + irregularity);
        edges.first.push_back({line[i].x + normalX * rightWidth, line[i].y + normalY * rightWidth});
        edges.second.push_back({line[i].x - normalX * leftWidth, line[i].y - normalY * leftWidth});
    }
    return edges;
}

/// Returns the path data of a soft curve along the points, without the initial "M" or "L". The curve passes through the
/// first and the last point, and otherwise between the points.
std::string CurveAlong(const Polyline& points) {
    std::string path = PointText(points[0].x, points[0].y);
    for (std::size_t i = 1; i + 1 < points.size(); i++) {
        const GroundPoint &a = points[i], &b = points[i + 1];
        path += "Q" + PointText(a.x, a.y) + " " + PointText((a.x + b.x) / 2, (a.y + b.y) / 2);
    }
    return path + "L" + PointText(points.back().x, points.back().y);
}

/// Returns the path data of the area between two edges.
std::string RibbonPath(const std::pair<Polyline, Polyline>& edges) {
    Polyline reversedEdge(edges.second.rbegin(), edges.second.rend());
    return "M" + CurveAlong(edges.first) + "L" + CurveAlong(reversedEdge) + "Z";
}

/// Paints the ground of a level in several layers, from its description and from the colours and plants of its region.
///
///   <ground region="Forest" seed="7">        seed: any number, from which all random positions follow; width,
///                                            height: the terrain, by default 1366 x 768; beyond: how far the picture
///                                            continues to the right of the terrain, so that the last fight is in the
///                                            middle on wide screens
///     <clearing x="690" y="400" width="1140" height="640"/>    the area for fights, with forest around it; x, y: its
///                                                              centre
///     <path>-80,640,66 420,455,70 ..</path>  x,y,half width; there can be any number of paths and waters
///     <water>..</water>
///     <put from="props/Woods.svg" id="log" x="1116" y="420" size="1.1" flip="true"/>
///   </ground>
class GroundPainter {
public:
    /// Reads the description of a ground and finds its region.
    GroundPainter(const Folders& folders, const fs::path& file)
        : description(folders, file), regions(folders, REGIONS_FILE), root(description.Root()), random(0) {
        width =
            int(description.Number(root, "width", DEFAULT_GROUND_WIDTH)) + int(description.Number(root, "beyond", 0));
        height = int(description.Number(root, "height", DEFAULT_GROUND_HEIGHT));
        if (width % 2 || height % 2) throw description.ErrorAt(root, "width + beyond, and height, must be even");
        random = RandomNumbers(unsigned(description.Number(root, "seed")));

        const std::string name = description.Text(root, "region");
        region = regions.Root().find_child_by_attribute("region", "name", name.c_str());
        auto nameOf = [](auto known) { return known.attribute("name").value(); };
        if (!region)
            throw description.ErrorAt(
                root, "no region \"" + name + "\"" + AvailableNames(regions.Root().children("region"), nameOf));
        for (auto colour : region.child("colours").attributes()) {
            colours[colour.name()] = regions.ResolveValues(region, colour.value());
        }

        for (auto child : root.children()) {
            const std::string kind = child.name();
            if (kind == "clearing")
                clearing = child;
            else if (kind == "path")
                paths.push_back(SmoothCurve(ReadPolyline(description, child), 5));
            else if (kind == "water")
                waters.push_back(SmoothCurve(ReadPolyline(description, child), 7));
            else if (kind == "put")
                AddPlacedObject(child);
            else if (child.type() == pugi::node_element)
                throw description.ErrorAt(child, "a ground has no <" + kind + ">");
        }
        if (!clearing) throw description.ErrorAt(root, "a ground needs a <clearing>");
        clearingCentre = {description.Number(clearing, "x"), description.Number(clearing, "y")};
        clearingRadius = {description.Number(clearing, "width") / 2, description.Number(clearing, "height") / 2};
    }

    /// Creates the whole picture as plain SVG. Must be called once, before Paint.
    const std::string& ComposeSvg() {
        // Objects are chosen first, because the forest floor depends on the trees, but drawn after the ground.
        AddForest();
        AddSmallObjects();

        PaintGrass();
        PaintForestFloor();
        for (auto& water : waters) PaintWater(water);
        for (auto& path : paths) PaintPath(path);
        PaintTufts();
        PaintFlowers();

        // Objects that stand further down in the picture cover those behind them.
        std::stable_sort(objects.begin(), objects.end(), [](auto& a, auto& b) { return a.position.y < b.position.y; });
        for (auto& object : objects) svg += object.elements;
        DarkenBorders();
        return svg;
    }

    /// Returns the picture at 2x.
    Picture Paint() const {
        Picture picture(2 * width, 2 * (height + EXTRA_HEIGHT));
        picture.Draw(svg, 2, 0, -EXTRA_HEIGHT / 2);
        return picture;
    }

private:
    /// An object on the ground, and the point where it stands.
    struct GroundObject {
        GroundPoint position;
        std::string elements;
    };

    // ---- where objects can stand

    /// Returns how far a point is from the centre of the clearing: 0 in the centre, 1 at the edge, more outside. The
    /// clearing has the shape of a rectangle with very round corners.
    double ClearingCentreDistance(double x, double y) const {
        const double relativeX = std::abs(x - clearingCentre.x) / clearingRadius.x,
                     relativeY = std::abs(y - clearingCentre.y) / clearingRadius.y;
        return std::cbrt(relativeX * relativeX * relativeX + relativeY * relativeY * relativeY);
    }

    /// Whether a point is on one of these paths or rivers, or less than `margin` beside it.
    static bool IsNear(const std::vector<Polyline>& lines, double x, double y, double margin) {
        return std::any_of(lines.begin(), lines.end(), [&](const Polyline& line) {
            return std::any_of(line.begin(), line.end(), [&](const GroundPoint& point) {
                return std::hypot(x - point.x, (y - point.y) / CIRCLE_HEIGHT_RATIO) < point.halfWidth + margin;
            });
        });
    }
    bool IsFree(double x, double y, double margin) const {
        return !IsNear(paths, x, y, margin) && !IsNear(waters, x, y, margin);
    }

    /// Whether a tree at this point would hide a part of a path or river.
    bool HidesPathOrWater(double x, double y, double size) const {
        for (auto lines : {&paths, &waters}) {
            const double crownHeight = (lines == &paths ? 112 : 50) * size;  // the top of a crown may hide water
            for (auto& line : *lines) {
                for (auto& point : line) {
                    const double halfHeight = point.halfWidth * CIRCLE_HEIGHT_RATIO;
                    const bool isBeside = std::abs(point.x - x) > 46 * size + point.halfWidth * 0.75;
                    if (!isBeside && point.y + halfHeight * 0.5 > y - crownHeight && point.y - halfHeight - 12 < y)
                        return true;
                }
            }
        }
        return false;
    }

    // ---- objects

    /// Adds an object that stands at x, y. `put` is an ordinary <put> element, which can use the region's colours.
    void AddObject(const Drawing& drawing, pugi::xml_node put, double x, double y, double size, bool isMirrored) {
        const double mirrorFactor = isMirrored ? -1 : 1;
        char transform[80];
        std::snprintf(transform, sizeof transform, "translate(%.1f,%.1f) scale(%.3f,%.3f)", x, y, mirrorFactor * size,
                      size);
        objects.push_back({{x, y},
                           "<g transform=\"" + std::string(transform) + "\">" +
                               drawing.ToSvg(put, colours, {mirrorFactor, 0, 0, 1}) + "</g>"});
    }

    /// Adds an object that the description of the ground places itself.
    void AddPlacedObject(pugi::xml_node put) {
        AddObject(description, put, description.Number(put, "x"), description.Number(put, "y"),
                  description.Number(put, "size", 1), put.attribute("flip").as_bool());
    }

    /// Adds a random object of this kind from the region: "trees", "bushes", "finds" or "landmarks".
    void AddRandomObject(const char* kind, double x, double y, double size) {
        std::vector<pugi::xml_node> choices;
        for (auto put : region.child(kind).children("put")) choices.push_back(put);
        if (!choices.empty()) AddObject(regions, random.PickFrom(choices), x, y, size, random.Chance(0.5));
    }

    /// Adds trees and bushes around the clearing, in a grid that is hidden by random shifts.
    void AddForest() {
        constexpr double TREE_DISTANCE_X = 80, TREE_DISTANCE_Y = 48;
        // No trees near the lower edge. Fighters are drawn over the ground and would seem to stand on the crowns.
        const double lowestTreeY = height * 0.7;
        bool isOddRow = false;
        for (double rowY = 14; rowY < height + 30; rowY += TREE_DISTANCE_Y, isOddRow = !isOddRow) {
            for (double columnX = isOddRow ? -20 : 20; columnX < width + 40; columnX += TREE_DISTANCE_X) {
                const double x = columnX + random.Between(-20, 20), y = rowY + random.Between(-13, 13);
                const double size = random.Between(0.92, 1.2),
                             centreDistance = ClearingCentreDistance(x, y) + random.Between(-0.04, 0.04);
                if (centreDistance < 0.9) continue;  // the clearing ends at 1, but bushes may grow inside its edge
                if (centreDistance > 1 && y < lowestTreeY && !HidesPathOrWater(x, y, size)) {
                    AddRandomObject("trees", x, y, size);
                    trees.push_back({x, y, size});  // for PaintForestFloor
                    const double bushX = x + random.Between(-46, 46), bushY = y + random.Between(12, 26);
                    if (random.Chance(0.3) && IsFree(bushX, bushY, 26))
                        AddRandomObject("bushes", bushX, bushY, random.Between(0.85, 1.15));
                } else if (random.Chance(centreDistance > 1.12 ? 0.34 : 0.16)) {
                    AddBushGroup(x, y);
                }
            }
        }
    }

    /// Adds a group of up to three bushes. Leaves out those that would be on a path or in water.
    void AddBushGroup(double x, double y) {
        const int count = 1 + int(random.Between(0, 3));
        for (int i = 0; i < count; i++) {
            if (IsFree(x, y, 26)) AddRandomObject("bushes", x, y, random.Between(0.8, 1.25));
            x += random.Between(24, 44) * (i % 2 ? -1.6 : 1);
            y += random.Between(-13, 13);
        }
    }

    /// Converts a number of objects for a ground of the default size to the number for the area of this ground.
    int ScaleCountToArea(int count) const {
        return int(double(count) * width * height / (DEFAULT_GROUND_WIDTH * DEFAULT_GROUND_HEIGHT));
    }

    /// Scatters small objects over the clearing, and some larger ones near its edge. Leaves the centre free.
    void AddSmallObjects() {
        for (int i = 0; i < ScaleCountToArea(70); i++) {
            const double x = random.Between(30, width - 30), y = random.Between(40, height - 10),
                         centreDistance = ClearingCentreDistance(x, y);
            if (centreDistance < 0.42 || centreDistance > 1.1 || !IsFree(x, y, 22) || IsCrowded(x, y)) continue;
            // Characters are drawn over all objects on the ground, so there must be no tall objects where they walk.
            AddRandomObject(centreDistance > 0.86 && random.Chance(0.6) ? "landmarks" : "finds", x, y,
                            random.Between(0.8, 1.15));
        }
    }

    /// Whether there is already an object near this point or in front of it.
    bool IsCrowded(double x, double y) const {
        return std::any_of(objects.begin(), objects.end(), [&](const GroundObject& object) {
            return std::abs(object.position.x - x) < 52 && object.position.y > y - 26 && object.position.y < y + 100;
        });
    }

    // ---- layers of the picture

    std::string RegionColour(const char* name) const {
        auto found = colours.find(name);
        if (found == colours.end()) throw regions.ErrorAt(region, std::string("the region needs the colour ") + name);
        return found->second;
    }
    void FillPath(const std::string& pathData, const std::string& colour, double opacity = 1) {
        svg +=
            "<path d=\"" + pathData + "\" fill=\"" + colour + "\" fill-opacity=\"" + std::to_string(opacity) + "\"/>";
    }
    void StrokePath(const std::string& pathData, const std::string& colour, double width, double opacity = 1) {
        svg += "<path d=\"" + pathData + "\" fill=\"none\" stroke=\"" + colour + "\" stroke-width=\"" +
               OneDecimal(width) + "\" stroke-opacity=\"" + std::to_string(opacity) +
               "\" stroke-linejoin=\"round\" stroke-linecap=\"round\"/>";
    }
    void FillEllipse(double x, double y, double rx, double ry, const std::string& colour, double opacity = 1) {
        svg += "<ellipse cx=\"" + OneDecimal(x) + "\" cy=\"" + OneDecimal(y) + "\" rx=\"" + OneDecimal(rx) +
               "\" ry=\"" + OneDecimal(ry) + "\" fill=\"" + colour + "\" fill-opacity=\"" + std::to_string(opacity) +
               "\"/>";
    }

    /// Returns the path data of the whole picture.
    std::string GroundRectangle() const {
        return "M0," + OneDecimal(-EXTRA_HEIGHT / 2) + "h" + OneDecimal(width) + "v" +
               OneDecimal(height + EXTRA_HEIGHT) + "H0Z";
    }

    void PaintGrass() {
        FillPath(GroundRectangle(), RegionColour("grass"));
        PaintLightAndDarkAreas();
        PaintGrassPatches();
        PaintGrassBlades();
    }

    /// Adds large light areas along the paths and dark ones at the upper and lower edge, to direct the eye to the
    /// fights.
    void PaintLightAndDarkAreas() {
        constexpr double AREA_DISTANCE = 300;
        for (double x = AREA_DISTANCE / 2; x < width; x += AREA_DISTANCE) {
            for (double heightShare : {0.1, 0.88})
                PaintSoftArea(x + random.Between(-90, 90), height * heightShare + random.Between(-30, 30),
                              random.Between(200, 300), "grass-dark");
        }
        for (auto& path : paths) {
            double lastX = -AREA_DISTANCE;
            for (auto& point : path) {
                if (std::abs(point.x - lastX) < AREA_DISTANCE * 0.8) continue;
                lastX = point.x;
                PaintSoftArea(point.x, point.y - 10, random.Between(300, 380), "grass-light");
            }
        }
    }

    /// Adds an area of light or shade: three transparent blobs, each on top of a larger one. `size` is the horizontal
    /// radius of the largest.
    void PaintSoftArea(double x, double y, double size, const char* colour) {
        for (double sizeFactor : {1.0, 0.78, 0.56})
            FillPath(BlobPath(random, x, y, size * sizeFactor, size * sizeFactor * 0.5, 14), RegionColour(colour),
                     0.26);
    }

    /// Adds patches of higher and lower grass, each of three overlapping blobs.
    void PaintGrassPatches() {
        constexpr double PATCH_DISTANCE_X = 195, PATCH_DISTANCE_Y = 155;
        const int columns = int(width / PATCH_DISTANCE_X), rows = int(height / PATCH_DISTANCE_Y);
        for (int i = 0; i < columns * rows; i++) {
            const double x = (i % columns + random.Between(0, 1)) * width / columns;
            const double y = (i / columns + random.Between(0, 1)) * height / rows, size = random.Between(34, 78);
            const std::string colour = RegionColour(i % 2 ? "grass-dark" : "grass-light");
            std::string pathData;
            for (int part = -1; part <= 1; part++) {
                const double rx = size * (part ? random.Between(0.5, 0.8) : 1.1);
                pathData += BlobPath(random, x + part * size * random.Between(0.9, 1.2), y + random.Between(-7, 7), rx,
                                     rx * 0.36);
            }
            FillPath(pathData, colour, 0.6);
        }
    }

    /// Adds faint blades of grass all over the ground.
    void PaintGrassBlades() {
        std::string light, dark;
        for (int i = 0; i < ScaleCountToArea(620); i++) {
            const double x = random.Between(0, width), y = random.Between(-20, height + 20),
                         bladeHeight = random.Between(4, 9);
            const double lean = random.Between(-3, 3);
            std::string& strokes = i % 2 ? dark : light;
            strokes += "M" + PointText(x, y) + "q" + PointText(lean * 0.2, -bladeHeight * 0.6) + " " +
                       PointText(lean, -bladeHeight);
            if (i % 3 == 0)
                strokes += "M" + PointText(x + 5, y + 1) + "q" + PointText(0.6, -bladeHeight * 0.5) + " " +
                           PointText(lean + 2, -bladeHeight * 0.8);
        }
        StrokePath(light, RegionColour("grass-light"), 2.2, 0.8);
        StrokePath(dark, RegionColour("grass-dark"), 2.2, 0.9);
    }

    /// Adds the forest floor below the trees, with a rim in another colour. Paints the rims of all trees first, so that
    /// there are none between neighbouring trees.
    void PaintForestFloor() {
        for (double scale : {1.22, 1.0}) {
            for (auto& tree : trees) {
                const double size = tree.halfWidth * scale;
                FillPath(BlobPath(random, tree.x + 6, tree.y + 6, 78 * size, 40 * size),
                         RegionColour(scale > 1 ? "floor-rim" : "floor"));
            }
        }
    }

    /// Adds a river: banks, water with a lighter middle, foam along the edges, and ripples.
    void PaintWater(const Polyline& line) {
        const auto edges = FindEdges(line, random, 0.07);
        const std::string pathData = RibbonPath(edges);
        StrokePath(pathData, RegionColour("bank"), 22, 0.55);
        StrokePath(pathData, RegionColour("bank"), 11);
        FillPath(pathData, RegionColour("water"));
        Polyline inner = line;
        for (auto& point : inner) point = {point.x - 3, point.y + 5, point.halfWidth * 0.78};
        FillPath(RibbonPath(FindEdges(inner, random, 0.1)), RegionColour("water-light"), 0.6);
        StrokePath("M" + CurveAlong(edges.first), RegionColour("foam"), 2.6, 0.8);
        StrokePath("M" + CurveAlong(edges.second), RegionColour("foam"), 2.6, 0.8);
        for (auto& point : line) {
            const double x = point.x + random.Between(-0.6, 0.6) * point.halfWidth,
                         y = point.y + random.Between(-0.5, 0.5) * point.halfWidth * CIRCLE_HEIGHT_RATIO;
            const double length = random.Between(8, 26);
            StrokePath("M" + PointText(x, y) + "q" + PointText(length / 2, -2.5) + " " + PointText(length, 0),
                       RegionColour("foam"), 2.2, 0.75);
        }
        PaintEdgeGrass(edges);
    }

    /// Adds a path with cart tracks, patches and pebbles.
    void PaintPath(const Polyline& line) {
        const auto edges = FindEdges(line, random, 0.1);
        const std::string pathData = RibbonPath(edges);
        StrokePath(pathData, RegionColour("path-rim"), 9, 0.8);
        FillPath(pathData, RegionColour("path"));
        // The darker edge and everything on the path is clipped to the path.
        svg += "<clipPath id=\"path" + std::to_string(pathCount) + "\"><path d=\"" + pathData +
               "\"/></clipPath><g clip-path=\"url(#path" + std::to_string(pathCount) + ")\">";
        pathCount++;
        StrokePath(pathData, RegionColour("path-dark"), 16);
        PaintCartTracks(line);
        for (auto& point : line) {
            const double x = point.x + random.Between(-0.7, 0.7) * point.halfWidth,
                         y = point.y + random.Between(-0.45, 0.45) * point.halfWidth;
            FillPath(BlobPath(random, x, y, random.Between(18, 52), random.Between(5, 12), 7),
                     RegionColour(random.Chance(0.7) ? "path-light" : "path-dark"), 0.6);
        }
        for (int i = 0; i < 3; i++) {
            for (auto& point : line) {
                const double x = point.x + random.Between(-0.85, 0.85) * point.halfWidth,
                             y = point.y + random.Between(-0.6, 0.6) * point.halfWidth;
                const double size = random.Between(1.6, 4);
                FillEllipse(x + 0.6, y + 1.2, size, size * 0.72, RegionColour("path-shade"));
                FillEllipse(x, y, size, size * 0.7, RegionColour("pebble"));
            }
        }
        svg += "</g>";
        PaintEdgeGrass(edges);
    }

    /// Adds the two tracks of cart wheels to a path.
    void PaintCartTracks(const Polyline& line) {
        for (double side : {-0.42, 0.42}) {
            Polyline track = line;
            for (auto& point : track)
                point.y += side * point.halfWidth * CIRCLE_HEIGHT_RATIO + random.Between(-1.5, 1.5);
            StrokePath("M" + CurveAlong(track), RegionColour("path-dark"), 9, 0.3);
        }
    }

    /// Adds grass along the edges of paths and waters to hide the hard line.
    void PaintEdgeGrass(const std::pair<Polyline, Polyline>& edges) {
        for (auto edge : {&edges.first, &edges.second}) {
            for (std::size_t i = 0; i + 1 < edge->size(); i++) {
                const GroundPoint &a = (*edge)[i], &b = (*edge)[i + 1];
                for (int j = 0; j < 3; j++) {
                    const double progress = random.Between(0, 1);
                    PaintTuft(a.x + (b.x - a.x) * progress, a.y + (b.y - a.y) * progress + 3, random.Between(1, 1.6),
                              /*isTall=*/false);
                }
            }
        }
    }

    /// Adds a tuft of grass: some blades that spread like a fan.
    void PaintTuft(double x, double y, double size, bool isTall) {
        const int blades = isTall ? 3 + int(random.Between(0, 3)) : 3;
        for (int i = 0; i < blades; i++) {
            const double offset = i - (blades - 1) / 2.0, angle = (offset * 20 + random.Between(-5, 5)) * M_PI / 180;
            const double length = size * (isTall ? 10 : 7) * random.Between(0.8, 1.15) * (1 - std::abs(offset) * 0.12);
            const double dx = std::sin(angle) * length, dy = -std::cos(angle) * length, footX = x + offset * size * 1.7;
            FillPath("M" + PointText(footX - size * 1.1, y) + "Q" + PointText(footX + dx * 0.3, y + dy * 0.6) + " " +
                         PointText(footX + dx, y + dy) + "Q" + PointText(footX + dx * 0.5 + size, y + dy * 0.4) + " " +
                         PointText(footX + size * 1.1, y) + "Z",
                     RegionColour(isTall && i == blades / 2 ? "blade-light" : "blade"));
        }
    }

    void PaintTufts() {
        constexpr int SQUARE_PIXELS_PER_TUFT = 5200;
        for (int i = 0; i < width * height / SQUARE_PIXELS_PER_TUFT; i++) {
            const double x = random.Between(0, width), y = random.Between(-16, height + 24);
            if (IsFree(x, y, 6)) PaintTuft(x, y, random.Between(1, 1.7), i % 3 == 0);
        }
    }

    /// Adds small groups of flowers outside the middle of the clearing.
    void PaintFlowers() {
        std::vector<pugi::xml_node> kinds;
        for (auto kind : region.children("flower")) kinds.push_back(kind);
        if (kinds.empty()) return;
        for (int i = 0; i < ScaleCountToArea(46); i++) {
            const double x = random.Between(20, width - 20), y = random.Between(10, height + 10);
            if (ClearingCentreDistance(x, y) < 0.5 || !IsFree(x, y, 14)) continue;
            const auto kind = random.PickFrom(kinds);
            for (int j = 0, count = 2 + int(random.Between(0, 3)); j < count; j++) {
                PaintFlower(kind, x + random.Between(-17, 17), y + random.Between(-10, 10), random.Between(1.2, 1.6));
            }
        }
    }

    /// Adds a flower: a stalk, five petals and the middle. x, y is the end of the stalk on the ground.
    void PaintFlower(pugi::xml_node kind, double x, double y, double size) {
        StrokePath("M" + PointText(x, y) + "v" + OneDecimal(-5 * size), RegionColour("blade"), 1.4 * size);
        const double top = y - 6.4 * size;
        for (int petal = 0; petal < 5; petal++) {
            const double angle = (petal * 72 - 90) * M_PI / 180;
            FillEllipse(x + std::cos(angle) * 2.3 * size, top + std::sin(angle) * 2 * size, 1.75 * size, 1.75 * size,
                        regions.Text(kind, "petals"));
        }
        FillEllipse(x, top, 1.4 * size, 1.4 * size, regions.Text(kind, "heart"));
    }

    /// Darkens the borders of the picture, as if they were in the shadow of a forest.
    void DarkenBorders() {
        const std::string shade = RegionColour("dusk");
        svg += "<radialGradient id=\"dusk\" cx=\".5\" cy=\".46\" r=\".66\"><stop offset=\".6\" stop-color=\"" + shade +
               "\" stop-opacity=\"0\"/><stop offset=\"1\" stop-color=\"" + shade +
               "\" stop-opacity=\".38\"/></radialGradient>";
        FillPath(GroundRectangle(), "url(#dusk)");
    }

    Drawing description, regions;
    pugi::xml_node root, region, clearing;
    int width = 0, height = 0;  // of the picture, without EXTRA_HEIGHT
    int pathCount = 0;          // for the ids of clip paths
    RandomNumbers random;
    NamedValues colours;
    GroundPoint clearingCentre, clearingRadius;  // `clearingRadius` has the horizontal and the vertical radius
    std::vector<Polyline> paths, waters;
    Polyline trees;  // `halfWidth` is the size of a tree
    std::vector<GroundObject> objects;
    std::string svg;
};

}  // namespace

std::vector<Job> GroundJobs(const Folders& folders) {
    DrawingInputs inputsOf(folders);
    std::vector<Job> jobs;
    for (auto& path : FilesBelow(folders.content / "art" / GROUNDS_FOLDER, ".xml")) {
        const fs::path file = path.lexically_relative(folders.content / "art");
        const fs::path out = folders.out / "Grounds" / (path.stem().string() + "_HD.png");
        std::vector<fs::path> inputs = inputsOf(file);
        for (auto& input : inputsOf(REGIONS_FILE)) inputs.push_back(input);
        // Saved at 1.5 times the size, the same as the figures on it.
        jobs.push_back(
            {file.generic_string(), inputs, {out}, "", {}, [=] {
                 const auto painter = std::make_shared<GroundPainter>(folders, file);
                 return Draft{{painter->ComposeSvg()}, [=](auto&) { painter->Paint().ThreeQuarterSize().Save(out); }};
             }});
    }
    return jobs;
}

}  // namespace bake
