#include "core/AddMaths.h"

#include "core/Const.h"
#include "core/UiMenuController.h"
#include "engine/data/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"

namespace AddMaths {

namespace {
float Square(float value) { return value * value; }
void ReportNoRadius() { Log::Error("The value of horRadius or verRadius shouldn't be 0!"); }

float EllipseValue(vec3 targetPoint, vec3 midPoint, float horRadius, float verRadius, bool useZasY) {
    const vec3 away = targetPoint - midPoint;
    return Square(away.x) / Square(horRadius) + Square(useZasY ? away.z : away.y) / Square(verRadius);
}
}  // namespace

// ---- ranges

bool IsWithin2dEllipse(vec3 targetPoint, vec3 midPoint, float horRadius, float verRadius, bool useZasY) {
    if (horRadius == 0 || verRadius == 0) return false;
    return !IsSurelyOutside(targetPoint, midPoint, horRadius) &&
           EllipseValue(targetPoint, midPoint, horRadius, verRadius, useZasY) <= 1;
}

float Ellipse2d(vec3 targetPoint, vec3 midPoint, float horRadius, float verRadius, bool useZasY) {
    if (horRadius == 0 || verRadius == 0) {
        ReportNoRadius();
        return 0;
    }
    return EllipseValue(targetPoint, midPoint, horRadius, verRadius, useZasY);
}

bool IsWithin3dEllipse(vec3 targetPoint, vec3 midPoint, float radiusX, float radiusY, float radiusZ) {
    if (radiusX == 0 || radiusY == 0 || radiusZ == 0) {
        ReportNoRadius();
        return false;
    }
    const vec3 away = (targetPoint - midPoint) / vec3(radiusX, radiusY, radiusZ);
    return glm::dot(away, away) <= 1;
}

// ---- from the world

vec3 To2dPos(vec3 value) {
    const Ref<Camera> camera = Camera::Main();
    const vec3 pixel = camera->WorldToScreen(value);
    return {pixel.x, Screen::Height() - pixel.y, pixel.z};
}
vec3 ToUiPos(vec3 value) { return To2dPos(value) * vec3(1, -1, 1); }
vec3 ToUiPos_IPAD(vec3 value, UISide side) { return ConvertToRatio_IPAD(ToUiPos(value), side); }

// ---- from pixels

vec3 ConvertToRatio(vec3 value, float intendedWidth, float intendedHeight, UISide side) {
    const auto height = static_cast<float>(UiMenuController::ManualHeight());
    const float unitsPerPixel = height / Screen::Height();
    const vec2 missing = vec2(intendedWidth, intendedHeight) - vec2(Screen::Width() * unitsPerPixel, height);
    const vec2 place = PointInBox(side);
    return {value.x * unitsPerPixel + missing.x * place.x, value.y * unitsPerPixel - missing.y * (1 - place.y),
            value.z};
}
vec3 ConvertToRatio_IPAD(vec3 value, UISide side) {
    return ConvertToRatio(value, Const::DESIGN_WIDTH, Const::DESIGN_HEIGHT, side);
}
vec3 ConvertToRatio_IPAD(vec2 value, UISide side) { return ConvertToRatio_IPAD(vec3(value, 0), side); }

vec3 InputToUiPos(vec3 value, UISide side) {
    return ConvertToRatio_IPAD(vec3(value.x, value.y - Screen::Height(), value.z), side);
}
vec3 InputToUiPos(vec2 value, UISide side) { return InputToUiPos(vec3(value, 0), side); }

vec3 Flip2dInputPos(vec3 inputPosition) { return {inputPosition.x, Screen::Height() - inputPosition.y, 0}; }
vec2 Flip2dInputPos(vec2 inputPosition) { return {inputPosition.x, Screen::Height() - inputPosition.y}; }

float UniValue(float value, float originalScreenSize, bool isWidth) {
    return value / originalScreenSize * (isWidth ? Screen::Width() : Screen::Height());
}
Rect UniValue(Rect rect, float originalWidth, float originalHeight) {
    return {UniValue(rect.x, originalWidth, true), UniValue(rect.y, originalHeight, false),
            UniValue(rect.width, originalWidth, true), UniValue(rect.height, originalHeight, false)};
}

}  // namespace AddMaths
