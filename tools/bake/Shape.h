#pragma once
#include <functional>
#include <optional>
#include <string>

namespace bake {

/// The rotation, mirroring and scale of a part on the screen, without its position, as a 2x2 matrix. It is needed
/// because the light always comes from the upper left of the screen, however a part is turned.
struct LinearTransform {
    double xx = 1, yx = 0, xy = 0, yy = 1;
};
LinearTransform operator*(const LinearTransform& outer, const LinearTransform& inner);

/// Converts an SVG transform attribute. Ignores its translation.
LinearTransform LinearTransformOf(const std::string& transform);

/// Returns the SVG transform that moves the lighter face of a part towards the light, in the part's own coordinates.
/// `transform` is the part's own transform on the screen.
std::string ShiftTowardsLight(const LinearTransform& transform, double distance);

/// Returns the path data of a <part> that has measures instead of a path. Returns an empty text if it has neither.
/// `measure` returns the value of an attribute, or 0 if it is absent.
///   rx ry cx cy                        ellipse
///   width height x y r                 box with round corners
///   points radius inner cx cy turned   star; inner: radius between the points, as a share of the radius
///   swing from to width cx cy          tapered arc of an attack, widest at the blade; angles as for weapons
std::string OutlineFromMeasures(const std::function<double(const char*)>& measure);

/// Formats a number for SVG, with up to three decimals.
std::string FormatNumber(double value);
/// Converts a text to a number. Returns an empty value if the text is not a number.
std::optional<double> ParseNumber(const std::string& text);

}  // namespace bake
