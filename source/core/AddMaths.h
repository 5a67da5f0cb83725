#pragma once

#include <cmath>

#include "core/Const.h"
#include "engine/data/Space.h"
#include "engine/interface/UIWidget.h"

/// Range checks on the ground, and conversions between the game's coordinates:
/// - the world
/// - pixels of the screen. For fingers, y counts upward from the lower edge, otherwise downward from the upper edge.
/// - design units, in which the interface is laid out: 1024 x 768. They start at the upper left corner. y counts
///   upward, so everything on the screen has a negative y.
namespace AddMaths {

// ---- ranges. The edge counts as inside. With a radius of 0 nothing is inside. `isOnGround` measures on the ground.
bool IsWithin2dEllipse(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround);
/// Whether a point on the battle's ground is in range. The ground is seen at a slant, so the range is an ellipse.
inline bool IsInRange(vec3 point, vec3 middle, float radius) {
    return IsWithin2dEllipse(point, middle, radius, radius * Const::IsoPercentage, true);
}
/// A quick first test that only compares x. A point for which it returns false may still be outside.
inline bool IsSurelyOutside(vec3 point, vec3 middle, float horizontalRadius) {
    constexpr float ROUNDING_TOLERANCE = 1.001f;
    return std::abs(point.x - middle.x) > ROUNDING_TOLERANCE * std::abs(horizontalRadius);
}
/// Returns 0 for the middle, 1 for the edge, and more for points outside.
float Ellipse2d(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround);
bool IsWithin3dEllipse(vec3 point, vec3 middle, float radiusX, float radiusY, float radiusZ);
/// Returns the position on the ground, without the height.
inline vec2 Vector2XZ(vec3 position) { return {position.x, position.z}; }
inline float GroundDistance(vec3 a, vec3 b) { return glm::distance(Vector2XZ(a), Vector2XZ(b)); }

// ---- from the world
/// Returns the position in pixels from the upper left corner, with y downward. z is the distance from the camera.
vec3 To2dPos(vec3 worldPosition);
/// The same with y upward, so y is negative on the screen.
vec3 ToUiPos(vec3 worldPosition);
/// Returns the position in design units. `side` is the side of the screen to which the design is aligned.
vec3 ToUiPos_IPAD(vec3 worldPosition, UISide side);

// ---- from pixels
/// Converts a position in pixels, as `ToUiPos` returns it, into units of a design of this size.
vec3 ConvertToRatio(vec3 uiPosition, float designWidth, float designHeight, UISide side);
/// The same for design units.
vec3 ConvertToRatio_IPAD(vec3 uiPosition, UISide side);
vec3 ConvertToRatio_IPAD(vec2 uiPosition, UISide side);
/// Converts the position of a finger into design units.
vec3 InputToUiPos(vec3 fingerPosition, UISide side);
vec3 InputToUiPos(vec2 fingerPosition, UISide side);
/// Converts the position of a finger, so that y counts downward from the upper edge.
vec3 Flip2dInputPos(vec3 fingerPosition);
vec2 Flip2dInputPos(vec2 fingerPosition);

/// Scales a length from a screen with the width (`isHorizontal`) or the height `originalScreenSize` to the present
/// screen.
float UniValue(float value, float originalScreenSize, bool isHorizontal);
Rect UniValue(Rect rect, float originalWidth, float originalHeight);

}  // namespace AddMaths
