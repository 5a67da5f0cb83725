#include "Shape.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <vector>

namespace bake {
namespace {

constexpr double RADIANS_PER_DEGREE = M_PI / 180;

/// How far the lighter face of a part is moved towards the light, per unit of the part's `shade`.
constexpr double SHIFT_TO_LIGHT_X = -1, SHIFT_TO_LIGHT_Y = -0.62;

struct Point {
    double x, y;
};

std::string PolygonPath(const std::vector<Point>& points) {
    std::string path;
    for (auto& point : points) path += (path.empty() ? "M" : "L") + FormatNumber(point.x) + "," + FormatNumber(point.y);
    return path + "Z";
}

std::string EllipsePath(double cx, double cy, double rx, double ry) {
    std::string radii = "a" + FormatNumber(rx) + "," + FormatNumber(ry) + " 0 1 1 ";
    return "M" + FormatNumber(cx - rx) + "," + FormatNumber(cy) + radii + FormatNumber(2 * rx) + ",0" + radii +
           FormatNumber(-2 * rx) + ",0Z";
}

std::string RoundBoxPath(double x, double y, double width, double height, double radius) {
    radius = std::min({radius, width / 2, height / 2});
    auto corner = [&](double dx, double dy) {
        return "a" + FormatNumber(radius) + "," + FormatNumber(radius) + " 0 0 1 " + FormatNumber(dx) + "," +
               FormatNumber(dy);
    };
    return "M" + FormatNumber(x + radius) + "," + FormatNumber(y) + "h" + FormatNumber(width - 2 * radius) +
           corner(radius, radius) + "v" + FormatNumber(height - 2 * radius) + corner(-radius, radius) + "h" +
           FormatNumber(2 * radius - width) + corner(-radius, -radius) + "v" + FormatNumber(2 * radius - height) +
           corner(radius, -radius) + "Z";
}

/// `innerShare` is the radius of the corners between the points, as a share of `radius`. `rotation` is in degrees.
std::string StarPath(double cx, double cy, double radius, double innerShare, int pointCount, double rotation) {
    std::vector<Point> points;
    for (int i = 0; i < 2 * pointCount; i++) {
        double angle = (rotation - 90 + i * 180.0 / pointCount) * RADIANS_PER_DEGREE,
               pointRadius = i % 2 ? radius * innerShare : radius;
        points.push_back({cx + pointRadius * std::cos(angle), cy + pointRadius * std::sin(angle)});
    }
    return PolygonPath(points);
}

/// Returns the tapered arc that a weapon leaves in the air. The arc is thin at the first angle and widest near the
/// second one, where the blade is. `radius` is that of the outer edge. Angles are in degrees, 0 for up and 90 for left.
std::string SwingPath(double cx, double cy, double radius, double fromAngle, double toAngle, double width) {
    constexpr int STEPS = 18;
    std::vector<Point> points;
    for (int side : {0, 1}) {  // the outer edge, then the inner one back
        for (int i = 0; i <= STEPS; i++) {
            double progress = double(side ? STEPS - i : i) / STEPS,
                   angle = (fromAngle + (toAngle - fromAngle) * progress) * RADIANS_PER_DEGREE;
            // The last 7 % of the arc narrow to 40 % of the width.
            double tipWidth = progress < 0.93 ? 1 : (1 - progress) / 0.07 * 0.6 + 0.4;
            double pointRadius = radius - side * width * std::pow(progress, 0.8) * tipWidth;
            points.push_back({cx - pointRadius * std::sin(angle), cy - pointRadius * std::cos(angle)});
        }
    }
    return PolygonPath(points);
}

}  // namespace

LinearTransform operator*(const LinearTransform& a, const LinearTransform& b) {
    return {a.xx * b.xx + a.xy * b.yx, a.yx * b.xx + a.yy * b.yx, a.xx * b.xy + a.xy * b.yy, a.yx * b.xy + a.yy * b.yy};
}

/// Converts an SVG transform attribute, such as "translate(10,4) rotate(30)". Ignores translations.
LinearTransform LinearTransformOf(const std::string& transform) {
    LinearTransform result;
    std::string text = transform;
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == ',' || c == '('; }, ' ');
    std::istringstream functions(text);
    for (std::string function; std::getline(functions, function, ')');) {
        std::istringstream words(function);
        std::string name;
        std::vector<double> arguments;
        words >> name;
        for (double value; words >> value;) arguments.push_back(value);
        if (arguments.empty()) continue;
        if (name == "rotate") {
            double cosine = std::cos(arguments[0] * RADIANS_PER_DEGREE),
                   sine = std::sin(arguments[0] * RADIANS_PER_DEGREE);
            result = result * LinearTransform{cosine, sine, -sine, cosine};
        } else if (name == "scale") {
            result = result * LinearTransform{arguments[0], 0, 0, arguments.size() > 1 ? arguments[1] : arguments[0]};
        } else if (name == "skewX") {
            result = result * LinearTransform{1, 0, std::tan(arguments[0] * RADIANS_PER_DEGREE), 1};
        } else if (name == "skewY") {
            result = result * LinearTransform{1, std::tan(arguments[0] * RADIANS_PER_DEGREE), 0, 1};
        } else if (name == "matrix" && arguments.size() == 6) {
            result = result * LinearTransform{arguments[0], arguments[1], arguments[2], arguments[3]};
        }
    }
    return result;
}

/// The light always comes from the upper left of the screen, but the part may be turned. So the shift on the screen is
/// converted to the part's own coordinates, with the inverse of `transform`.
std::string ShiftTowardsLight(const LinearTransform& transform, double distance) {
    const double determinant = transform.xx * transform.yy - transform.xy * transform.yx;
    const bool isFlat = std::abs(determinant) < 1e-6;  // scaled to nothing, so that no inverse exists
    if (isFlat) return "";
    // The distance scales with the part, so that a larger figure has a wider shade.
    const double distanceInPart = std::sqrt(std::abs(determinant)) * distance / determinant,
                 x = SHIFT_TO_LIGHT_X * distanceInPart, y = SHIFT_TO_LIGHT_Y * distanceInPart;
    return "translate(" + FormatNumber(transform.yy * x - transform.xy * y) + "," +
           FormatNumber(transform.xx * y - transform.yx * x) + ")";
}

std::string OutlineFromMeasures(const std::function<double(const char*)>& measure) {
    const double cx = measure("cx"), cy = measure("cy");
    if (double swingRadius = measure("swing"))
        return SwingPath(cx, cy, swingRadius, measure("from"), measure("to"), measure("width"));
    if (double points = measure("points")) {
        return StarPath(cx, cy, measure("radius"), measure("inner"), int(points), measure("turned"));
    }
    if (double rx = measure("rx")) {
        double ry = measure("ry");
        return EllipsePath(cx, cy, rx, ry ? ry : rx);
    }
    if (double width = measure("width")) {
        double height = measure("height");
        return RoundBoxPath(measure("x"), measure("y"), width, height ? height : width, measure("r"));
    }
    return "";
}

std::string FormatNumber(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3f", value);
    std::string number = text;
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.') number.pop_back();
    return number == "-0" ? "0" : number;
}

std::optional<double> ParseNumber(const std::string& text) {
    char* end;
    const double value = std::strtod(text.c_str(), &end);
    if (text.empty() || *end) return {};
    return value;
}

}  // namespace bake
