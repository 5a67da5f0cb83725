#pragma once
#include <functional>
#include <optional>
#include <string>

namespace bake {

/// How a piece of a drawing is turned, mirrored and scaled on the screen, without its place: the light comes from the
/// screen's upper left however a part lies.
struct Turn {
    double xx = 1, yx = 0, xy = 0, yy = 1;
};
Turn operator*(const Turn& outer, const Turn& inner);

/// The turning part of an SVG transform attribute.
Turn TurnOf(const std::string& transform);

/// The transform that moves a part's light face, as seen from inside the turned drawing.
std::string TowardsLight(const Turn& turn, double distance);

/// Path data of a <part> that is given by measures, or nothing. `number` reads an attribute; absent ones are 0.
///   rx ry cx cy                        ellipse
///   width height x y r                 box with round corners
///   points radius inner cx cy turned   star; inner: share of the radius between the points
///   swing from to width cx cy          tapered arc of a blow, widest under the blade; angles as for weapons
std::string OutlineOf(const std::function<double(const char*)>& number);

/// A number as it stands in SVG.
std::string Decimal(double value);
/// The number that a text is; none if it is anything else.
std::optional<double> NumberIn(const std::string& text);

}  // namespace bake
