#pragma once

#include <cmath>

#include "core/Const.h"
#include "engine/data/Space.h"
#include "engine/interface/UIWidget.h"

/// Ranges on the ground, and the ways between the game's coordinates: the world, screen pixels with y upward (fingers)
/// or downward from the top edge, and the interface's units in the 1024 x 768 design, from its upper left corner with y
/// upward, so that everything on the screen has a negative y.
namespace AddMaths {

// ---- ranges. The edge counts as inside; an ellipse without a radius has no inside. `useZasY` measures on the ground.
bool IsWithin2dEllipse(vec3 targetPoint, vec3 midPoint, float horRadius, float verRadius, bool useZasY);
/// On the battle's ground, which is seen at a slant.
inline bool IsInRange(vec3 point, vec3 middle, float radius) {
    return IsWithin2dEllipse(point, middle, radius, radius * Const::IsoPercentage, true);
}
/// Soon said of nearly all in a crowd, by their distance to one side. Whoever is not may still stand outside.
inline bool IsSurelyOutside(vec3 targetPoint, vec3 midPoint, float horRadius) {
    constexpr float WHATEVER_IS_ROUNDED = 1.001f;
    return std::abs(targetPoint.x - midPoint.x) > WHATEVER_IS_ROUNDED * std::abs(horRadius);
}
/// 0 in the middle, 1 on the edge.
float Ellipse2d(vec3 targetPoint, vec3 midPoint, float horRadius, float verRadius, bool useZasY);
bool IsWithin3dEllipse(vec3 targetPoint, vec3 midPoint, float radiusX, float radiusY, float radiusZ);
/// The place on the ground.
inline vec2 Vector2XZ(vec3 value) { return {value.x, value.z}; }
inline float GroundDistance(vec3 a, vec3 b) { return glm::distance(Vector2XZ(a), Vector2XZ(b)); }

// ---- from the world
/// Pixels from the upper left corner, y downward; z is the distance from the camera.
vec3 To2dPos(vec3 value);
vec3 ToUiPos(vec3 value);
/// Units of the design, of which the given side keeps to that side of the screen.
vec3 ToUiPos_IPAD(vec3 value, UISide side);

// ---- from pixels
/// Takes pixels from the upper left corner with y upward.
vec3 ConvertToRatio(vec3 value, float intendedWidth, float intendedHeight, UISide side);
vec3 ConvertToRatio_IPAD(vec3 value, UISide side);
vec3 ConvertToRatio_IPAD(vec2 value, UISide side);
/// Takes a finger's place.
vec3 InputToUiPos(vec3 value, UISide side);
vec3 InputToUiPos(vec2 value, UISide side);
/// A finger's place with y downward.
vec3 Flip2dInputPos(vec3 inputPosition);
vec2 Flip2dInputPos(vec2 inputPosition);

/// What was measured on a screen of another size, on this one.
float UniValue(float value, float originalScreenSize, bool isWidth);
Rect UniValue(Rect rect, float originalWidth, float originalHeight);

}  // namespace AddMaths
