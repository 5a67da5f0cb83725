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

/// Returns the squared distance from the middle of the ellipse, where its edge has the distance 1.
float SquaredRelativeDistance(vec3 point, vec3 middle, float horizontalRadius, float verticalRadius, bool isOnGround) {
    const vec3 offset = point - middle;
    return Square(offset.x) / Square(horizontalRadius) +
           Square(isOnGround ? offset.z : offset.y) / Square(verticalRadius);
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
/// Returns pixels from the upper left corner, with y counting upward.
vec3 ToUiPos(vec3 worldPosition) { return To2dPos(worldPosition) * vec3(1, -1, 1); }
vec3 ToUiPos_IPAD(vec3 worldPosition, UISide side) { return ConvertToRatio_IPAD(ToUiPos(worldPosition), side); }

// ---- from pixels

/// Converts pixels from the upper left corner into units of a design that is aligned to this side of the screen.
vec3 ConvertToRatio(vec3 uiPosition, float designWidth, float designHeight, UISide side) {
    const auto screenHeight = static_cast<float>(UiMenuController::ManualHeight());
    const float unitsPerPixel = screenHeight / Screen::Height();
    const vec2 sizeDifference = vec2(designWidth, designHeight) - vec2(Screen::Width() * unitsPerPixel, screenHeight);
    const vec2 alignment = PointInBox(side);
    return {uiPosition.x * unitsPerPixel + sizeDifference.x * alignment.x,
            uiPosition.y * unitsPerPixel - sizeDifference.y * (1 - alignment.y), uiPosition.z};
}
vec3 ConvertToRatio_IPAD(vec3 uiPosition, UISide side) {
    return ConvertToRatio(uiPosition, Const::DESIGN_WIDTH, Const::DESIGN_HEIGHT, side);
}
vec3 ConvertToRatio_IPAD(vec2 uiPosition, UISide side) { return ConvertToRatio_IPAD(vec3(uiPosition, 0), side); }

vec3 InputToUiPos(vec3 fingerPosition, UISide side) {
    return ConvertToRatio_IPAD(vec3(fingerPosition.x, fingerPosition.y - Screen::Height(), fingerPosition.z), side);
}
vec3 InputToUiPos(vec2 fingerPosition, UISide side) { return InputToUiPos(vec3(fingerPosition, 0), side); }

vec3 Flip2dInputPos(vec3 fingerPosition) { return {fingerPosition.x, Screen::Height() - fingerPosition.y, 0}; }
vec2 Flip2dInputPos(vec2 fingerPosition) { return {fingerPosition.x, Screen::Height() - fingerPosition.y}; }

/// Scales a length that was chosen for a screen of this width or height to the present screen.
float UniValue(float value, float originalScreenSize, bool isHorizontal) {
    return value / originalScreenSize * (isHorizontal ? Screen::Width() : Screen::Height());
}
Rect UniValue(Rect rect, float originalWidth, float originalHeight) {
    return {UniValue(rect.x, originalWidth, /*isHorizontal=*/true),
            UniValue(rect.y, originalHeight, /*isHorizontal=*/false),
            UniValue(rect.width, originalWidth, /*isHorizontal=*/true),
            UniValue(rect.height, originalHeight, /*isHorizontal=*/false)};
}

}  // namespace AddMaths
