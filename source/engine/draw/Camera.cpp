#include "engine/draw/Camera.h"

#include <algorithm>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Camera);

namespace {
constexpr float GROUND_UNITS_PER_ART_PIXEL = 0.25f;
constexpr float EDGE_ON_TOLERANCE = 1e-6f;  // fraction of an axis' squared length that is left on the screen

std::vector<Camera*>& Cameras() {
    static std::vector<Camera*> cameras;
    return cameras;
}

/// Removes the rounding errors of rotations by right angles. They would decide which of two objects at the same
/// distance is nearer to the camera.
vec3 RemoveRoundingErrors(vec3 direction) {
    for (int i = 0; i < 3; ++i)
        if (const float rounded = std::round(direction[i]); std::abs(direction[i] - rounded) < 1e-6f)
            direction[i] = rounded;
    return direction;
}
}  // namespace

/// Converts the x and y axis of a flat object to pixels on the screen. If the camera looks along the y axis, only the
/// thin edge of the object would be visible. Then the z axis replaces the y axis, so that the whole picture is visible.
void View::ProjectAxes(const mat4& toWorld, vec2& xOnScreen, vec2& yOnScreen) const {
    // The first three columns of `toWorld` are the x, y and z axis of the object.
    xOnScreen = ProjectDirection(vec3(toWorld[0]));
    const vec3 yAxis(toWorld[1]);
    yOnScreen = ProjectDirection(yAxis);

    // If the camera looks along the y axis, the axis has almost no length on the screen. So compare this length with
    // the length in the world, converted to pixels. All lengths are squared, which avoids square roots.
    const float squaredPixelsOnScreen = glm::dot(yOnScreen, yOnScreen);
    const float squaredUnitsInWorld = glm::dot(yAxis, yAxis);
    const float squaredPixelsPerUnit = glm::dot(up, up);  // the length of `up` is the number of pixels per world unit
    const bool isLookingAlongY =
        squaredPixelsOnScreen <= EDGE_ON_TOLERANCE * squaredUnitsInWorld * squaredPixelsPerUnit;
    if (isLookingAlongY) yOnScreen = ProjectDirection(vec3(toWorld[2]));
}

void Camera::OnCreated() {
    if (std::find(Cameras().begin(), Cameras().end(), this) == Cameras().end()) Cameras().push_back(this);
}
Camera::~Camera() { std::erase(Cameras(), this); }

const std::vector<Camera*>& Camera::All() { return Cameras(); }

/// Returns the camera of the battle. Only cameras of the interface list the layers that they show.
Camera* Camera::Main() {
    for (Camera* camera : Cameras())
        if (camera->IsOn() && !camera->layers) return camera;
    return nullptr;
}

std::uint32_t Camera::InterfaceLayers() {
    std::uint32_t interfaceLayers = 0;
    for (const Camera* camera : Cameras()) interfaceLayers |= camera->layers;
    return interfaceLayers;
}

float Camera::PixelsPerUnit() const {
    return viewport.height * static_cast<float>(Screen::Height()) / (2 * orthographicSize);
}

float Camera::Aspect() const {
    return viewport.width * static_cast<float>(Screen::Width()) /
           (viewport.height * static_cast<float>(Screen::Height()));
}

/// Returns how the camera projects the world onto the screen now.
View Camera::CurrentView() const {
    const vec2 screenSize(Screen::Width(), Screen::Height());
    const quat rotation = object->Rotation();
    const float pixelsPerUnit = PixelsPerUnit();
    const bool isInterfaceCamera = layers != 0u;  // only cameras of the interface list their layers
    View view;
    view.right = RemoveRoundingErrors(rotation * vec3(1, 0, 0)) * pixelsPerUnit;
    view.up = RemoveRoundingErrors(rotation * vec3(0, 1, 0)) * pixelsPerUnit;
    view.forward = RemoveRoundingErrors(rotation * vec3(0, 0, 1));
    view.unitsPerArtPixel = isInterfaceCamera ? 1 : GROUND_UNITS_PER_ART_PIXEL;
    view.screenArea = {viewport.x * screenSize.x, viewport.y * screenSize.y, viewport.width * screenSize.x,
                       viewport.height * screenSize.y};

    // The camera's own position appears in the center of its area. The point (0, 0, 0) appears at `origin`.
    const vec2 areaCenter(view.screenArea.x + view.screenArea.width / 2,
                          view.screenArea.y + view.screenArea.height / 2);
    const vec2 pixelsFromOriginToCamera = view.ProjectDirection(object->Position());
    view.origin = areaCenter - pixelsFromOriginToCamera;
    return view;
}

vec3 Camera::WorldToScreen(vec3 point) const {
    const View view = CurrentView();
    return {view.ProjectPoint(point), glm::dot(view.forward, point - object->Position())};
}

vec3 Camera::ScreenToWorld(vec3 pixel) const {
    const View view = CurrentView();
    const vec2 offset = (vec2(pixel) - view.ProjectPoint(object->Position())) / glm::dot(view.up, view.up);
    return object->Position() + view.right * offset.x + view.up * offset.y + view.forward * pixel.z;
}

Ray Camera::RayThrough(vec2 pixel) const { return {ScreenToWorld({pixel, 0}), CurrentView().forward}; }

std::uint32_t LayerOf(const Object* object) {
    static const std::uint32_t defaultLayer = Layer("Default");
    while (object && !object->layer) object = object->Parent();
    return object ? object->layer : defaultLayer;
}
