#pragma once

#include <cmath>

#include "core/Const.h"
#include "engine/data/Space.h"
#include "engine/interface/UIWidget.h"

/// Checks ranges on the ground, and converts positions. There are four kinds of positions on the screen:
///
///     Name                Unit             Origin                Direction of y
///     finger position     pixels           lower left corner     upward
///     2d position         pixels           upper left corner     downward
///     UI position         pixels           upper left corner     upward, so y is negative
///     design position     design units     upper left corner     upward, so y is negative
///
/// The interface is designed for a screen of 1024 x 768 design units.
namespace AddMaths {

// ---- ranges. Points on the edge are inside. If a radius is 0, no point is inside
/// Whether a point is in an ellipse that lies on the ground, or that stands upright if `isOnGround` is false.
bool IsWithin2dEllipse(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround);
/// Whether a point on the battle's ground is within `radius` of `middle`. The ground is seen at a slant, so the range
/// is an ellipse.
inline bool IsInRange(vec3 point, vec3 middle, float radius) {
    return IsWithin2dEllipse(point, middle, radius, radius * Const::IsoPercentage, /*isOnGround=*/true);
}
/// A quick first test: returns true if the point is too far to the left or right of `middle` to be in the ellipse. If
/// the result is false, the point can be inside or outside. Then use an exact test, such as `IsInRange`.
inline bool IsSurelyOutside(vec3 point, vec3 middle, float horizontalRadius) {
    constexpr float ROUNDING_TOLERANCE = 1.001f;
    return std::abs(point.x - middle.x) > ROUNDING_TOLERANCE * std::abs(horizontalRadius);
}
/// Tells where a point lies: returns 0 for the middle of the ellipse, 1 for its edge, and more for points outside. Also
/// returns 0 if a radius is 0, and logs an error.
float Ellipse2d(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround);
bool IsWithin3dEllipse(vec3 point, vec3 middle, float radiusX, float radiusY, float radiusZ);
/// Returns the position on the ground, without the height.
inline vec2 Vector2XZ(vec3 position) { return {position.x, position.z}; }
inline float GroundDistance(vec3 a, vec3 b) { return glm::distance(Vector2XZ(a), Vector2XZ(b)); }

// ---- from the world
/// Converts a position in the world into pixels from the upper left corner of the screen. y counts downward, and z is
/// the distance from the camera.
vec3 To2dPos(vec3 worldPosition);
/// Converts a position in the world into pixels from the upper left corner of the screen. y is 0 at the upper edge of
/// the screen and negative below it.
vec3 ToUiPos(vec3 worldPosition);
/// Converts a position in the world into a position in the design of the interface, which is 1024 x 768 units large.
/// The result is measured from the upper left corner of the design, and y is negative below this corner. `side` says
/// where on the screen the design is placed, for example at the left edge.
vec3 ToUiPos_IPAD(vec3 worldPosition, UISide side);

// ---- from pixels
/// Converts a position on the screen, in pixels, into a position in an interface design of the given size, in units.
/// Both are measured from the upper left corner, and y is negative below this corner. `side` says where on the screen
/// the design is placed, for example at the left edge.
vec3 ConvertToRatio(vec3 uiPosition, float designWidth, float designHeight, UISide side);
/// Converts a position on the screen, in pixels, into a position in the design of the interface, which is 1024 x 768
/// units large. Both are measured from the upper left corner, and y is negative below this corner. `side` says where on
/// the screen the design is placed, for example at the left edge.
vec3 ConvertToRatio_IPAD(vec3 uiPosition, UISide side);
vec3 ConvertToRatio_IPAD(vec2 uiPosition, UISide side);
/// Converts the position of a finger into a position in the design of the interface, which is 1024 x 768 units large.
/// The finger position is in pixels from the lower left corner of the screen. The result is in units from the upper
/// left corner of the design, and y is negative below this corner. `side` says where on the screen the design is
/// placed, for example at the left edge.
vec3 InputToUiPos(vec3 fingerPosition, UISide side);
vec3 InputToUiPos(vec2 fingerPosition, UISide side);
/// Converts the position of a finger, whose y is measured from the lower edge of the screen. In the result, y is
/// measured from the upper edge.
vec3 Flip2dInputPos(vec3 fingerPosition);
vec2 Flip2dInputPos(vec2 fingerPosition);

/// Adapts a length to the size of the present screen. `originalScreenSize` is the width of the screen for which the
/// length was chosen, or the height of that screen if `isHorizontal` is false.
float UniValue(float value, float originalScreenSize, bool isHorizontal);
/// Adapts a rectangle to the size of the present screen. The rectangle was chosen for a screen of `originalWidth` x
/// `originalHeight`.
Rect UniValue(Rect rect, float originalWidth, float originalHeight);

}  // namespace AddMaths
