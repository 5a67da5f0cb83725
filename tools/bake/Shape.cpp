#include "Shape.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <vector>

namespace bake {
namespace {

constexpr double DEGREE = M_PI / 180;

/// The direction in which the lighter face of a part is moved, per pixel of its `shade`.
constexpr double LIGHT_X = -1, LIGHT_Y = -0.62;

struct Point {
    double x, y;
};

std::string Polygon(const std::vector<Point>& points) {
    std::string d;
    for (auto& point : points) d += (d.empty() ? "M" : "L") + Decimal(point.x) + "," + Decimal(point.y);
    return d + "Z";
}

std::string Ellipse(double cx, double cy, double rx, double ry) {
    std::string radii = "a" + Decimal(rx) + "," + Decimal(ry) + " 0 1 1 ";
    return "M" + Decimal(cx - rx) + "," + Decimal(cy) + radii + Decimal(2 * rx) + ",0" + radii + Decimal(-2 * rx) +
           ",0Z";
}

std::string RoundBox(double x, double y, double width, double height, double r) {
    r = std::min({r, width / 2, height / 2});
    auto corner = [&](double dx, double dy) {
        return "a" + Decimal(r) + "," + Decimal(r) + " 0 0 1 " + Decimal(dx) + "," + Decimal(dy);
    };
    return "M" + Decimal(x + r) + "," + Decimal(y) + "h" + Decimal(width - 2 * r) + corner(r, r) + "v" +
           Decimal(height - 2 * r) + corner(-r, r) + "h" + Decimal(2 * r - width) + corner(-r, -r) + "v" +
           Decimal(2 * r - height) + corner(r, -r) + "Z";
}

std::string Star(double cx, double cy, double radius, double inner, int count, double turned) {
    std::vector<Point> points;
    for (int i = 0; i < 2 * count; i++) {
        double angle = (turned - 90 + i * 180.0 / count) * DEGREE, r = i % 2 ? radius * inner : radius;
        points.push_back({cx + r * std::cos(angle), cy + r * std::sin(angle)});
    }
    return Polygon(points);
}

std::string Swing(double cx, double cy, double radius, double from, double to, double width) {
    constexpr int STEPS = 18;
    std::vector<Point> points;
    for (int side : {0, 1}) {
        for (int i = 0; i <= STEPS; i++) {
            double t = double(side ? STEPS - i : i) / STEPS, angle = (from + (to - from) * t) * DEGREE;
            double tip = t < 0.93 ? 1 : (1 - t) / 0.07 * 0.6 + 0.4;
            double r = radius - side * width * std::pow(t, 0.8) * tip;
            points.push_back({cx - r * std::sin(angle), cy - r * std::cos(angle)});
        }
    }
    return Polygon(points);
}

}  // namespace

Turn operator*(const Turn& a, const Turn& b) {
    return {a.xx * b.xx + a.xy * b.yx, a.yx * b.xx + a.yy * b.yx, a.xx * b.xy + a.xy * b.yy, a.yx * b.xy + a.yy * b.yy};
}

Turn TurnOf(const std::string& transform) {
    Turn turn;
    std::string text = transform;
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == ',' || c == '('; }, ' ');
    std::istringstream functions(text);
    for (std::string function; std::getline(functions, function, ')');) {
        std::istringstream words(function);
        std::string name;
        std::vector<double> n;
        words >> name;
        for (double value; words >> value;) n.push_back(value);
        if (n.empty()) continue;
        if (name == "rotate") {
            double c = std::cos(n[0] * DEGREE), s = std::sin(n[0] * DEGREE);
            turn = turn * Turn{c, s, -s, c};
        } else if (name == "scale") {
            turn = turn * Turn{n[0], 0, 0, n.size() > 1 ? n[1] : n[0]};
        } else if (name == "skewX") {
            turn = turn * Turn{1, 0, std::tan(n[0] * DEGREE), 1};
        } else if (name == "skewY") {
            turn = turn * Turn{1, std::tan(n[0] * DEGREE), 0, 1};
        } else if (name == "matrix" && n.size() == 6) {
            turn = turn * Turn{n[0], n[1], n[2], n[3]};
        }
    }
    return turn;
}

std::string TowardsLight(const Turn& turn, double distance) {
    const double area = turn.xx * turn.yy - turn.xy * turn.yx;
    if (std::abs(area) < 1e-6) return "";
    // The distance scales with the part, so that a larger figure has a wider shade.
    const double way = std::sqrt(std::abs(area)) * distance / area, x = LIGHT_X * way, y = LIGHT_Y * way;
    return "translate(" + Decimal(turn.yy * x - turn.xy * y) + "," + Decimal(turn.xx * y - turn.yx * x) + ")";
}

std::string OutlineOf(const std::function<double(const char*)>& number) {
    const double cx = number("cx"), cy = number("cy");
    if (double swing = number("swing")) return Swing(cx, cy, swing, number("from"), number("to"), number("width"));
    if (double points = number("points")) {
        return Star(cx, cy, number("radius"), number("inner"), int(points), number("turned"));
    }
    if (double rx = number("rx")) {
        double ry = number("ry");
        return Ellipse(cx, cy, rx, ry ? ry : rx);
    }
    if (double width = number("width")) {
        double height = number("height");
        return RoundBox(number("x"), number("y"), width, height ? height : width, number("r"));
    }
    return "";
}

std::string Decimal(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3f", value);
    std::string number = text;
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.') number.pop_back();
    return number == "-0" ? "0" : number;
}

std::optional<double> NumberIn(const std::string& text) {
    char* end;
    const double value = std::strtod(text.c_str(), &end);
    if (text.empty() || *end) return {};
    return value;
}

}  // namespace bake
