#pragma once
#include <functional>
#include <optional>
#include <string>

namespace bake {

/// How a part is turned, mirrored and scaled on the screen, as a 2x2 matrix without the position. Shading needs this
/// matrix, because the light always comes from the upper left of the screen, however a part is turned. The matrix moves
/// a point (x, y) to (xx * x + xy * y, yx * x + yy * y).
struct LinearTransform {
    double xx = 1, yx = 0, xy = 0, yy = 1;
};
/// Returns the matrix that applies `inner` first and then `outer`.
LinearTransform operator*(const LinearTransform& outer, const LinearTransform& inner);

/// Converts an SVG transform attribute. Ignores its translation.
LinearTransform LinearTransformOf(const std::string& transform);

/// Returns the SVG transform that moves the lighter face of a part towards the light, in the part's own coordinates.
/// `transform` is the part's own transform on the screen, and `distance` its attribute `shade`. Returns an empty text
/// if the part is scaled to nothing.
std::string ShiftTowardsLight(const LinearTransform& transform, double distance);

/// Returns the path data of a <part> that has measures instead of a path. Returns an empty text if there are no
/// measures. `measure` returns the value of an attribute, or 0 if the part does not have the attribute.
///   rx ry cx cy                        ellipse; without ry a circle
///   width height x y r                 box with round corners of the radius r; without height a square
///   points radius inner cx cy turned   star with this number of points; inner: radius between the points, as a
///                                      share of the radius; turned: clockwise, in degrees
///   swing from to width cx cy          tapered arc of an attack with the radius `swing`; from, to: angles in degrees,
///                                      where 0 is up and 90 is left; the arc is widest near `to`, where the blade is
std::string OutlineFromMeasures(const std::function<double(const char*)>& measure);

/// Formats a number for SVG, with up to three decimals.
std::string FormatNumber(double value);
/// Converts a text to a number. Returns an empty value if the text is not a number.
std::optional<double> ParseNumber(const std::string& text);

}  // namespace bake
