#include "core/AddMaths.h"

#include "core/Const.h"
#include "core/UiMenuController.h"
#include "engine/data/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"

namespace AddMaths {

namespace {
float Square(float value) { return value * value; }
void ReportZeroRadius() { Log::Error("The value of horRadius or verRadius shouldn't be 0!"); }

/// Returns the squared distance from the middle of the ellipse. It is 1 for points on the edge. An ellipse on the
/// ground extends along x and z, and an upright one along x and y.
float SquaredRelativeDistance(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround) {
    const vec3 offset = point - middle;
    const float verticalOffset = isOnGround ? offset.z : offset.y;
    return Square(offset.x) / Square(horizontalRadius) + Square(verticalOffset) / Square(verticalRadius);
}
}  // namespace

// ---- ranges

bool IsWithin2dEllipse(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround) {
    if (horizontalRadius == 0 || verticalRadius == 0) return false;
    return !IsSurelyOutside(point, middle, horizontalRadius) &&
           SquaredRelativeDistance(point, middle, horizontalRadius, verticalRadius, isOnGround) <= 1;
}

float Ellipse2d(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround) {
    if (horizontalRadius == 0 || verticalRadius == 0) {
        ReportZeroRadius();
        return 0;
    }
    return SquaredRelativeDistance(point, middle, horizontalRadius, verticalRadius, isOnGround);
}

/// Whether the point is in an ellipsoid with these three radii.
bool IsWithin3dEllipse(vec3 point, vec3 middle, float radiusX, float radiusY, float radiusZ) {
    if (radiusX == 0 || radiusY == 0 || radiusZ == 0) {
        ReportZeroRadius();
        return false;
    }
    const vec3 offsetInRadii = (point - middle) / vec3(radiusX, radiusY, radiusZ);
    return glm::dot(offsetInRadii, offsetInRadii) <= 1;
}

// ---- from the world

vec3 To2dPos(vec3 worldPosition) {
    const Ref<Camera> camera = Camera::Main();
    const vec3 pixel = camera->WorldToScreen(worldPosition);
    return {pixel.x, Screen::Height() - pixel.y, pixel.z};
}
/// Converts a position in the world into pixels from the upper left corner of the screen. Below this corner, y is
/// negative.
vec3 ToUiPos(vec3 worldPosition) { return To2dPos(worldPosition) * vec3(1, -1, 1); }
/// Converts a position in the world into units of the interface's design, which is 1024 x 768 units large.
vec3 ToUiPos_IPAD(vec3 worldPosition, UISide side) { return ConvertToRatio_IPAD(ToUiPos(worldPosition), side); }

// ---- from pixels

/// Converts a position on the screen from pixels into units of the interface's design. Both count from the upper left
/// corner, and y is negative. `side` is the side on which screen and design are aligned.
vec3 ConvertToRatio(vec3 uiPosition, float designWidth, float designHeight, UISide side) {
    const auto screenHeight = static_cast<float>(UiMenuController::ManualHeight());  // in units
    const float unitsPerPixel = screenHeight / Screen::Height();
    const vec2 screenSize(Screen::Width() * unitsPerPixel, screenHeight);

    // How far the design reaches beyond the left edge and the upper edge of the screen.
    const vec2 overhang = vec2(designWidth, designHeight) - screenSize;  // negative if the design is smaller
    const vec2 alignment = PointInBox(side);  // (0, 0) for the lower left corner, (1, 1) for the upper right one
    const float overhangLeft = overhang.x * alignment.x;
    const float overhangAbove = overhang.y * (1 - alignment.y);

    return {uiPosition.x * unitsPerPixel + overhangLeft, uiPosition.y * unitsPerPixel - overhangAbove, uiPosition.z};
}
vec3 ConvertToRatio_IPAD(vec3 uiPosition, UISide side) {
    return ConvertToRatio(uiPosition, Const::DESIGN_WIDTH, Const::DESIGN_HEIGHT, side);
}
vec3 ConvertToRatio_IPAD(vec2 uiPosition, UISide side) { return ConvertToRatio_IPAD(vec3(uiPosition, 0), side); }

/// Converts the position of a finger, in pixels from the lower left corner, into units of the interface's design.
vec3 InputToUiPos(vec3 fingerPosition, UISide side) {
    return ConvertToRatio_IPAD(vec3(fingerPosition.x, fingerPosition.y - Screen::Height(), fingerPosition.z), side);
}
vec3 InputToUiPos(vec2 fingerPosition, UISide side) { return InputToUiPos(vec3(fingerPosition, 0), side); }

/// Measures the y of a finger position from the upper edge of the screen instead of the lower edge.
vec3 Flip2dInputPos(vec3 fingerPosition) { return {fingerPosition.x, Screen::Height() - fingerPosition.y, 0}; }
vec2 Flip2dInputPos(vec2 fingerPosition) { return {fingerPosition.x, Screen::Height() - fingerPosition.y}; }

/// Scales a length that was chosen for a screen of the size `originalScreenSize` to the present screen.
float UniValue(float value, float originalScreenSize, bool isHorizontal) {
    const int screenSize = isHorizontal ? Screen::Width() : Screen::Height();
    return value / originalScreenSize * screenSize;
}
Rect UniValue(Rect rect, float originalWidth, float originalHeight) {
    return {UniValue(rect.x, originalWidth, /*isHorizontal=*/true),
            UniValue(rect.y, originalHeight, /*isHorizontal=*/false),
            UniValue(rect.width, originalWidth, /*isHorizontal=*/true),
            UniValue(rect.height, originalHeight, /*isHorizontal=*/false)};
}

}  // namespace AddMaths
