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
/// Converts a position in the world into a position in the design of the interface, which is 1024 x 768 units large.
vec3 ToUiPos_IPAD(vec3 worldPosition, UISide side) { return ConvertToRatio_IPAD(ToUiPos(worldPosition), side); }

// ---- from pixels

/// Converts a position on the screen, in pixels, into a position in the design of an interface, in units. Both are
/// measured from the upper left corner, and y is negative below this corner.
///
/// `side` says where screen and design are aligned if they differ in size. Example: the screen is 1366 units wide, the
/// design is 1024 units wide, and `side` is Right. Then the screen's left edge is at x = 1024 - 1366 = -342 in the
/// design.
vec3 ConvertToRatio(vec3 uiPosition, float designWidth, float designHeight, UISide side) {
    const auto screenHeight = static_cast<float>(UiMenuController::ManualHeight());  // in units
    const float unitsPerPixel = screenHeight / Screen::Height();
    const float screenWidth = Screen::Width() * unitsPerPixel;

    // Find the left and the upper edge of the screen in the design.
    const vec2 alignment = PointInBox(side);  // x is 0 for the left side and 1 for the right; y is 1 for the top
    const float extraWidth = designWidth - screenWidth;  // negative if the screen is wider than the design
    const float screenLeft = extraWidth * alignment.x;
    const float screenTop = -(designHeight - screenHeight) * (1 - alignment.y);

    return {uiPosition.x * unitsPerPixel + screenLeft, uiPosition.y * unitsPerPixel + screenTop, uiPosition.z};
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
