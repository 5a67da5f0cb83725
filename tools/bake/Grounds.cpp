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

constexpr auto REGIONS = "props/Regions.xml";
constexpr auto GROUNDS = "grounds";

/// The picture is taller than the terrain by this much, half above and half below, because the camera may see a little
/// beyond the terrain.
constexpr int MORE_HEIGHT = 48;

/// The height of a circle on the ground as a share of its width. The camera looks down at an angle, so circles appear
/// as ellipses.
constexpr double DEPTH = 0.7;

/// A point on the ground. For paths and rivers, `half` is half of their width there.
struct Spot {
    double x = 0, y = 0, half = 0;
};
using Line = std::vector<Spot>;

/// A random number generator that gives the same numbers on every machine.
class Dice {
public:
    explicit Dice(unsigned seed) : numbers(seed) {}
    double Between(double low, double high) { return low + (high - low) * (numbers() / 4294967296.0); }
    bool Happens(double share) { return Between(0, 1) < share; }
    template <class List>
    auto& OneOf(List& list) {
        return list[std::size_t(Between(0, double(list.size())))];
    }

private:
    std::mt19937 numbers;
};

std::string Number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.1f", value);
    return text;
}
std::string Point(double x, double y) { return Number(x) + "," + Number(y); }

/// Reads the points of a path or river: "x,y x,y,half ..".
Line ReadLine(const Drawing& drawing, pugi::xml_node node) {
    Line line;
    std::istringstream words(node.text().get());
    for (std::string word; words >> word;) {
        std::replace(word.begin(), word.end(), ',', ' ');
        std::istringstream numbers(word);
        Spot spot;
        std::string more;
        if (!(numbers >> spot.x >> spot.y))
            throw drawing.Fault(node, "expected \"x,y,half width\", not \"" + word + "\"");
        numbers >> spot.half;
        numbers.clear();
        if (numbers >> more) throw drawing.Fault(node, "too many numbers in \"" + word + "\"");
        line.push_back(spot);
    }
    return line;
}

/// Returns a smooth line through the given points, with `steps` points for each of them.
Line Smooth(const Line& line, int steps) {
    Line result;
    const int last = int(line.size()) - 1;
    auto at = [&](int i) { return line[std::clamp(i, 0, last)]; };
    for (int i = 0; i < last; i++) {
        const Spot a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < steps; step++) {
            const double t = double(step) / steps;
            auto mix = [t](double a, double b, double c, double d) {
                return 0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t +
                              (3 * b - a - 3 * c + d) * t * t * t);
            };
            result.push_back({mix(a.x, b.x, c.x, d.x), mix(a.y, b.y, c.y, d.y), mix(a.half, b.half, c.half, d.half)});
        }
    }
    if (!line.empty()) result.push_back(line.back());
    return result;
}

/// Returns the path of a soft, irregular blob.
std::string Blob(Dice& dice, double x, double y, double rx, double ry, int corners = 9) {
    std::vector<double> reaches;
    for (int i = 0; i < corners; i++) reaches.push_back(dice.Between(0.72, 1.15));
    Line points;
    for (int i = 0; i < corners; i++) {
        // The mean of two neighbours, because single corners would stick out.
        const double angle = 2 * M_PI * i / corners, reach = (reaches[i] + reaches[(i + 1) % corners]) / 2;
        points.push_back({x + std::cos(angle) * rx * reach, y + std::sin(angle) * ry * reach});
    }
    auto middle = [&](int i) {
        const Spot &a = points[i % corners], &b = points[(i + 1) % corners];
        return Point((a.x + b.x) / 2, (a.y + b.y) / 2);
    };
    std::string d = "M" + middle(corners - 1);
    for (int i = 0; i < corners; i++) d += "Q" + Point(points[i].x, points[i].y) + " " + middle(i);
    return d + "Z";
}

/// Returns both edges of a path or river, slightly irregular.
std::pair<Line, Line> Edges(const Line& line, Dice& dice, double uneven) {
    std::pair<Line, Line> edges;
    for (std::size_t i = 0; i < line.size(); i++) {
        const Spot &before = line[i ? i - 1 : 0], &after = line[std::min(i + 1, line.size() - 1)];
        const double dx = after.x - before.x, dy = (after.y - before.y) / DEPTH,
                     length = std::max(std::hypot(dx, dy), 0.001);
        const double x = -dy / length, y = dx / length * DEPTH;
        const double left = line[i].half * dice.Between(1 - uneven, 1 + uneven);
        const double right = line[i].half * dice.Between(1 - uneven, 1 + uneven);
        edges.first.push_back({line[i].x + x * left, line[i].y + y * left});
        edges.second.push_back({line[i].x - x * right, line[i].y - y * right});
    }
    return edges;
}

/// Returns a curve through the midpoints between the points, without the initial "M" or "L".
std::string Through(const Line& points) {
    std::string d = Point(points[0].x, points[0].y);
    for (std::size_t i = 1; i + 1 < points.size(); i++) {
        const Spot &a = points[i], &b = points[i + 1];
        d += "Q" + Point(a.x, a.y) + " " + Point((a.x + b.x) / 2, (a.y + b.y) / 2);
    }
    return d + "L" + Point(points.back().x, points.back().y);
}

std::string Ribbon(const std::pair<Line, Line>& edges) {
    Line back(edges.second.rbegin(), edges.second.rend());
    return "M" + Through(edges.first) + "L" + Through(back) + "Z";
}

/// Paints one ground in several layers, from its description and the colours and plants of its region.
///
///   <ground region="Forest" seed="7">        width, height: the terrain, by default 1366 x 768; beyond: how far the
///                                            picture continues to the right of the terrain, so that the last fight is
///                                            in the middle on wide screens
///     <clearing x="690" y="400" width="1140" height="640"/>    the area for fights, with forest around it
///     <path>-80,640,66 420,455,70 ..</path>  x,y,half width; there can be any number of paths and waters
///     <water>..</water>
///     <put from="props/Woods.svg" id="log" x="1116" y="420" size="1.1" flip="true"/>
///   </ground>
class GroundPainter {
public:
    GroundPainter(const Folders& folders, const fs::path& file)
        : description(folders, file), regions(folders, REGIONS), root(description.Root()), dice(0) {
        width = int(description.Number(root, "width", GROUND_WIDTH)) + int(description.Number(root, "beyond", 0));
        height = int(description.Number(root, "height", GROUND_HEIGHT));
        if (width % 2 || height % 2) throw description.Fault(root, "width and height must be even");
        dice = Dice(unsigned(description.Number(root, "seed")));

        const std::string name = description.Text(root, "region");
        region = regions.Root().find_child_by_attribute("region", "name", name.c_str());
        auto nameOf = [](auto known) { return known.attribute("name").value(); };
        if (!region)
            throw description.Fault(root,
                                    "no region \"" + name + "\"" + ThereAre(regions.Root().children("region"), nameOf));
        for (auto colour : region.child("colours").attributes()) {
            colours[colour.name()] = regions.Colour(region, colour.value());
        }

        for (auto child : root.children()) {
            const std::string kind = child.name();
            if (kind == "clearing")
                clearing = child;
            else if (kind == "path")
                paths.push_back(Smooth(ReadLine(description, child), 5));
            else if (kind == "water")
                waters.push_back(Smooth(ReadLine(description, child), 7));
            else if (kind == "put")
                PutThere(child);
            else if (child.type() == pugi::node_element)
                throw description.Fault(child, "a ground has no <" + kind + ">");
        }
        if (!clearing) throw description.Fault(root, "a ground needs a <clearing>");
        middle = {description.Number(clearing, "x"), description.Number(clearing, "y")};
        reach = {description.Number(clearing, "width") / 2, description.Number(clearing, "height") / 2};
    }

    /// Creates the whole picture as plain SVG.
    const std::string& Compose() {
        PlantWood();
        ScatterFinds();
        Grass();
        ForestFloor();
        for (auto& water : waters) Water(water);
        for (auto& path : paths) Path(path);
        Tufts();
        Flowers();
        std::stable_sort(things.begin(), things.end(), [](auto& a, auto& b) { return a.foot.y < b.foot.y; });
        for (auto& thing : things) svg += thing.elements;
        Dusk();
        return svg;
    }

    Picture Paint() const {
        Picture picture(2 * width, 2 * (height + MORE_HEIGHT));
        picture.Draw(svg, 2, 0, -MORE_HEIGHT / 2);
        return picture;
    }

private:
    /// An object on the ground. Objects further down in the picture cover the others.
    struct Thing {
        Spot foot;
        std::string elements;
    };

    // ---- free places for objects

    /// Returns 0 in the middle of the clearing, 1 at its edge, and more outside.
    double FromMiddle(double x, double y) const {
        const double across = std::abs(x - middle.x) / reach.x, along = std::abs(y - middle.y) / reach.y;
        return std::cbrt(across * across * across + along * along * along);
    }

    static bool IsOn(const std::vector<Line>& lines, double x, double y, double more) {
        return std::any_of(lines.begin(), lines.end(), [&](const Line& line) {
            return std::any_of(line.begin(), line.end(), [&](const Spot& spot) {
                return std::hypot(x - spot.x, (y - spot.y) / DEPTH) < spot.half + more;
            });
        });
    }
    bool IsFree(double x, double y, double more) const { return !IsOn(paths, x, y, more) && !IsOn(waters, x, y, more); }

    /// Whether a tree at this place would hide a part of a path or river.
    bool Hides(double x, double y, double size) const {
        for (auto lines : {&paths, &waters}) {
            const double crown = (lines == &paths ? 112 : 50) * size;
            for (auto& line : *lines) {
                for (auto& spot : line) {
                    const double below = spot.half * DEPTH;
                    const bool isBeside = std::abs(spot.x - x) > 46 * size + spot.half * 0.75;
                    if (!isBeside && spot.y + below * 0.5 > y - crown && spot.y - below - 12 < y) return true;
                }
            }
        }
        return false;
    }

    // ---- objects

    /// Adds an object. `put` is an ordinary <put> element, which can use the region's colours.
    void Stand(const Drawing& drawing, pugi::xml_node put, double x, double y, double size, bool isMirrored) {
        const double side = isMirrored ? -1 : 1;
        char place[80];
        std::snprintf(place, sizeof place, "translate(%.1f,%.1f) scale(%.3f,%.3f)", x, y, side * size, size);
        things.push_back(
            {{x, y},
             "<g transform=\"" + std::string(place) + "\">" + drawing.Element(put, colours, {side, 0, 0, 1}) + "</g>"});
    }

    void PutThere(pugi::xml_node put) {
        Stand(description, put, description.Number(put, "x"), description.Number(put, "y"),
              description.Number(put, "size", 1), put.attribute("flip").as_bool());
    }

    /// Adds a random object of this kind from the region: "trees", "bushes", "finds" or "landmarks".
    void StandAny(const char* kind, double x, double y, double size) {
        std::vector<pugi::xml_node> choice;
        for (auto put : region.child(kind).children("put")) choice.push_back(put);
        if (!choice.empty()) Stand(regions, dice.OneOf(choice), x, y, size, dice.Happens(0.5));
    }

    void PlantWood() {
        constexpr double ACROSS = 80, ALONG = 48;
        // No trees near the lower edge, because their crowns would hide the fighters there.
        const double lastTree = height * 0.7;
        bool isOdd = false;
        for (double row = 14; row < height + 30; row += ALONG, isOdd = !isOdd) {
            for (double column = isOdd ? -20 : 20; column < width + 40; column += ACROSS) {
                const double x = column + dice.Between(-20, 20), y = row + dice.Between(-13, 13);
                const double size = dice.Between(0.92, 1.2), far = FromMiddle(x, y) + dice.Between(-0.04, 0.04);
                if (far < 0.9) continue;
                if (far > 1 && y < lastTree && !Hides(x, y, size)) {
                    StandAny("trees", x, y, size);
                    trees.push_back({x, y, size});
                    const double side = x + dice.Between(-46, 46), front = y + dice.Between(12, 26);
                    if (dice.Happens(0.3) && IsFree(side, front, 26))
                        StandAny("bushes", side, front, dice.Between(0.85, 1.15));
                } else if (dice.Happens(far > 1.12 ? 0.34 : 0.16)) {
                    Thicket(x, y);
                }
            }
        }
    }

    /// Adds a group of one to three bushes.
    void Thicket(double x, double y) {
        const int count = 1 + int(dice.Between(0, 3));
        for (int i = 0; i < count; i++) {
            if (IsFree(x, y, 26)) StandAny("bushes", x, y, dice.Between(0.8, 1.25));
            x += dice.Between(24, 44) * (i % 2 ? -1.6 : 1);
            y += dice.Between(-13, 13);
        }
    }

    /// Scales a number of objects, given for a ground of 1366 x 768, to the size of this ground.
    int ForItsSize(int count) const { return int(double(count) * width * height / (1366 * 768)); }

    void ScatterFinds() {
        for (int i = 0; i < ForItsSize(70); i++) {
            const double x = dice.Between(30, width - 30), y = dice.Between(40, height - 10), far = FromMiddle(x, y);
            if (far < 0.42 || far > 1.1 || !IsFree(x, y, 22) || IsCrowded(x, y)) continue;
            // Characters are drawn over all objects on the ground, so there must be no tall objects where they walk.
            StandAny(far > 0.86 && dice.Happens(0.6) ? "landmarks" : "finds", x, y, dice.Between(0.8, 1.15));
        }
    }

    bool IsCrowded(double x, double y) const {
        return std::any_of(things.begin(), things.end(), [&](const Thing& thing) {
            return std::abs(thing.foot.x - x) < 52 && thing.foot.y > y - 26 && thing.foot.y < y + 100;
        });
    }

    // ---- paint

    std::string Colour(const char* name) const {
        auto found = colours.find(name);
        if (found == colours.end()) throw regions.Fault(region, std::string("the region needs the colour ") + name);
        return found->second;
    }
    void Fill(const std::string& d, const std::string& colour, double opacity = 1) {
        svg += "<path d=\"" + d + "\" fill=\"" + colour + "\" fill-opacity=\"" + std::to_string(opacity) + "\"/>";
    }
    void Stroke(const std::string& d, const std::string& colour, double width, double opacity = 1) {
        svg += "<path d=\"" + d + "\" fill=\"none\" stroke=\"" + colour + "\" stroke-width=\"" + Number(width) +
               "\" stroke-opacity=\"" + std::to_string(opacity) +
               "\" stroke-linejoin=\"round\" stroke-linecap=\"round\"/>";
    }
    void Ellipse(double x, double y, double rx, double ry, const std::string& colour, double opacity = 1) {
        svg += "<ellipse cx=\"" + Number(x) + "\" cy=\"" + Number(y) + "\" rx=\"" + Number(rx) + "\" ry=\"" +
               Number(ry) + "\" fill=\"" + colour + "\" fill-opacity=\"" + std::to_string(opacity) + "\"/>";
    }

    std::string WholeGround() const {
        return "M0," + Number(-MORE_HEIGHT / 2) + "h" + Number(width) + "v" + Number(height + MORE_HEIGHT) + "H0Z";
    }

    void Grass() {
        Fill(WholeGround(), Colour("grass"));
        Hollows();
        Patches();
        Blades();
    }

    /// Adds large light areas along the paths and dark ones beside them, to direct the eye to the fights.
    void Hollows() {
        constexpr double APART = 300;
        for (double x = APART / 2; x < width; x += APART) {
            for (double y : {0.1, 0.88})
                Pool(x + dice.Between(-90, 90), height * y + dice.Between(-30, 30), dice.Between(200, 300),
                     "grass-dark");
        }
        for (auto& path : paths) {
            double last = -APART;
            for (auto& spot : path) {
                if (std::abs(spot.x - last) < APART * 0.8) continue;
                last = spot.x;
                Pool(spot.x, spot.y - 10, dice.Between(300, 380), "grass-light");
            }
        }
    }

    /// Adds an area of light or shade in three steps, like layers of cut paper.
    void Pool(double x, double y, double size, const char* colour) {
        for (double step : {1.0, 0.78, 0.56})
            Fill(Blob(dice, x, y, size * step, size * step * 0.5, 14), Colour(colour), 0.26);
    }

    /// Adds patches of higher and lower grass, each of three overlapping blobs.
    void Patches() {
        constexpr double ACROSS = 195, ALONG = 155;
        const int columns = int(width / ACROSS), rows = int(height / ALONG);
        for (int i = 0; i < columns * rows; i++) {
            const double x = (i % columns + dice.Between(0, 1)) * width / columns;
            const double y = (i / columns + dice.Between(0, 1)) * height / rows, size = dice.Between(34, 78);
            const std::string colour = Colour(i % 2 ? "grass-dark" : "grass-light");
            std::string d;
            for (int part = -1; part <= 1; part++) {
                const double rx = size * (part ? dice.Between(0.5, 0.8) : 1.1);
                d += Blob(dice, x + part * size * dice.Between(0.9, 1.2), y + dice.Between(-7, 7), rx, rx * 0.36);
            }
            Fill(d, colour, 0.6);
        }
    }

    /// Adds faint blades of grass all over the ground.
    void Blades() {
        std::string light, dark;
        for (int i = 0; i < ForItsSize(620); i++) {
            const double x = dice.Between(0, width), y = dice.Between(-20, height + 20), high = dice.Between(4, 9);
            const double lean = dice.Between(-3, 3);
            std::string& strokes = i % 2 ? dark : light;
            strokes += "M" + Point(x, y) + "q" + Point(lean * 0.2, -high * 0.6) + " " + Point(lean, -high);
            if (i % 3 == 0)
                strokes +=
                    "M" + Point(x + 5, y + 1) + "q" + Point(0.6, -high * 0.5) + " " + Point(lean + 2, -high * 0.8);
        }
        Stroke(light, Colour("grass-light"), 2.2, 0.8);
        Stroke(dark, Colour("grass-dark"), 2.2, 0.9);
    }

    void ForestFloor() {
        for (double rim : {1.22, 1.0}) {
            for (auto& tree : trees) {
                const double size = tree.half * rim;
                Fill(Blob(dice, tree.x + 6, tree.y + 6, 78 * size, 40 * size), Colour(rim > 1 ? "floor-rim" : "floor"));
            }
        }
    }

    void Water(const Line& line) {
        const auto edges = Edges(line, dice, 0.07);
        const std::string d = Ribbon(edges);
        Stroke(d, Colour("bank"), 22, 0.55);
        Stroke(d, Colour("bank"), 11);
        Fill(d, Colour("water"));
        Line inner = line;
        for (auto& spot : inner) spot = {spot.x - 3, spot.y + 5, spot.half * 0.78};
        Fill(Ribbon(Edges(inner, dice, 0.1)), Colour("water-light"), 0.6);
        Stroke("M" + Through(edges.first), Colour("foam"), 2.6, 0.8);
        Stroke("M" + Through(edges.second), Colour("foam"), 2.6, 0.8);
        for (auto& spot : line) {
            const double x = spot.x + dice.Between(-0.6, 0.6) * spot.half,
                         y = spot.y + dice.Between(-0.5, 0.5) * spot.half * DEPTH;
            const double length = dice.Between(8, 26);
            Stroke("M" + Point(x, y) + "q" + Point(length / 2, -2.5) + " " + Point(length, 0), Colour("foam"), 2.2,
                   0.75);
        }
        GrowOver(edges);
    }

    void Path(const Line& line) {
        const auto edges = Edges(line, dice, 0.1);
        const std::string d = Ribbon(edges);
        Stroke(d, Colour("path-rim"), 9, 0.8);
        Fill(d, Colour("path"));
        // The darker edge and everything on the path is clipped to the path.
        svg += "<clipPath id=\"path" + std::to_string(pathCount) + "\"><path d=\"" + d +
               "\"/></clipPath><g clip-path=\"url(#path" + std::to_string(pathCount) + ")\">";
        pathCount++;
        Stroke(d, Colour("path-dark"), 16);
        Ruts(line);
        for (auto& spot : line) {
            const double x = spot.x + dice.Between(-0.7, 0.7) * spot.half,
                         y = spot.y + dice.Between(-0.45, 0.45) * spot.half;
            Fill(Blob(dice, x, y, dice.Between(18, 52), dice.Between(5, 12), 7),
                 Colour(dice.Happens(0.7) ? "path-light" : "path-dark"), 0.6);
        }
        for (int i = 0; i < 3; i++) {
            for (auto& spot : line) {
                const double x = spot.x + dice.Between(-0.85, 0.85) * spot.half,
                             y = spot.y + dice.Between(-0.6, 0.6) * spot.half;
                const double size = dice.Between(1.6, 4);
                Ellipse(x + 0.6, y + 1.2, size, size * 0.72, Colour("path-shade"));
                Ellipse(x, y, size, size * 0.7, Colour("pebble"));
            }
        }
        svg += "</g>";
        GrowOver(edges);
    }

    /// Adds the tracks of carts.
    void Ruts(const Line& line) {
        for (double side : {-0.42, 0.42}) {
            Line rut = line;
            for (auto& spot : rut) spot.y += side * spot.half * DEPTH + dice.Between(-1.5, 1.5);
            Stroke("M" + Through(rut), Colour("path-dark"), 9, 0.3);
        }
    }

    /// Adds grass along the edges of paths and waters to hide the hard line.
    void GrowOver(const std::pair<Line, Line>& edges) {
        for (auto edge : {&edges.first, &edges.second}) {
            for (std::size_t i = 0; i + 1 < edge->size(); i++) {
                const Spot &a = (*edge)[i], &b = (*edge)[i + 1];
                for (int j = 0; j < 3; j++) {
                    const double t = dice.Between(0, 1);
                    Tuft(a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t + 3, dice.Between(1, 1.6), false);
                }
            }
        }
    }

    void Tuft(double x, double y, double size, bool isTall) {
        const int blades = isTall ? 3 + int(dice.Between(0, 3)) : 3;
        for (int i = 0; i < blades; i++) {
            const double side = i - (blades - 1) / 2.0, angle = (side * 20 + dice.Between(-5, 5)) * M_PI / 180;
            const double length = size * (isTall ? 10 : 7) * dice.Between(0.8, 1.15) * (1 - std::abs(side) * 0.12);
            const double dx = std::sin(angle) * length, dy = -std::cos(angle) * length, foot = x + side * size * 1.7;
            Fill("M" + Point(foot - size * 1.1, y) + "Q" + Point(foot + dx * 0.3, y + dy * 0.6) + " " +
                     Point(foot + dx, y + dy) + "Q" + Point(foot + dx * 0.5 + size, y + dy * 0.4) + " " +
                     Point(foot + size * 1.1, y) + "Z",
                 Colour(isTall && i == blades / 2 ? "blade-light" : "blade"));
        }
    }

    void Tufts() {
        for (int i = 0; i < width * height / 5200; i++) {
            const double x = dice.Between(0, width), y = dice.Between(-16, height + 24);
            if (IsFree(x, y, 6)) Tuft(x, y, dice.Between(1, 1.7), i % 3 == 0);
        }
    }

    /// Adds small groups of flowers outside the middle of the clearing.
    void Flowers() {
        std::vector<pugi::xml_node> kinds;
        for (auto kind : region.children("flower")) kinds.push_back(kind);
        if (kinds.empty()) return;
        for (int i = 0; i < ForItsSize(46); i++) {
            const double x = dice.Between(20, width - 20), y = dice.Between(10, height + 10);
            if (FromMiddle(x, y) < 0.5 || !IsFree(x, y, 14)) continue;
            const auto kind = dice.OneOf(kinds);
            for (int j = 0, count = 2 + int(dice.Between(0, 3)); j < count; j++) {
                Flower(kind, x + dice.Between(-17, 17), y + dice.Between(-10, 10), dice.Between(1.2, 1.6));
            }
        }
    }

    void Flower(pugi::xml_node kind, double x, double y, double size) {
        Stroke("M" + Point(x, y) + "v" + Number(-5 * size), Colour("blade"), 1.4 * size);
        const double top = y - 6.4 * size;
        for (int petal = 0; petal < 5; petal++) {
            const double angle = (petal * 72 - 90) * M_PI / 180;
            Ellipse(x + std::cos(angle) * 2.3 * size, top + std::sin(angle) * 2 * size, 1.75 * size, 1.75 * size,
                    regions.Text(kind, "petals"));
        }
        Ellipse(x, top, 1.4 * size, 1.4 * size, regions.Text(kind, "heart"));
    }

    /// Darkens the borders of the picture like the shadow of a forest.
    void Dusk() {
        const std::string shade = Colour("dusk");
        svg += "<radialGradient id=\"dusk\" cx=\".5\" cy=\".46\" r=\".66\"><stop offset=\".6\" stop-color=\"" + shade +
               "\" stop-opacity=\"0\"/><stop offset=\"1\" stop-color=\"" + shade +
               "\" stop-opacity=\".38\"/></radialGradient>";
        Fill(WholeGround(), "url(#dusk)");
    }

    Drawing description, regions;
    pugi::xml_node root, region, clearing;
    int width = 0, height = 0, pathCount = 0;
    Dice dice;
    Colours colours;
    Spot middle, reach;
    std::vector<Line> paths, waters;
    Line trees;
    std::vector<Thing> things;
    std::string svg;
};

}  // namespace

std::vector<Job> GroundJobs(const Folders& folders) {
    DrawingInputs inputsOf(folders);
    std::vector<Job> jobs;
    for (auto& path : FilesBelow(folders.content / "art" / GROUNDS, ".xml")) {
        const fs::path file = path.lexically_relative(folders.content / "art");
        const fs::path out = folders.out / "Grounds" / (path.stem().string() + "_HD.png");
        std::vector<fs::path> inputs = inputsOf(file);
        for (auto& input : inputsOf(REGIONS)) inputs.push_back(input);
        // Saved at 1.5 times the size, the same as the figures on it.
        jobs.push_back(
            {file.generic_string(), inputs, {out}, "", {}, [=] {
                 const auto painter = std::make_shared<GroundPainter>(folders, file);
                 return Draft{{painter->Compose()}, [=](auto&) { painter->Paint().ThreeQuarters().Save(out); }};
             }});
    }
    return jobs;
}

}  // namespace bake
