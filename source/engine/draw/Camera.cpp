#include "engine/draw/Camera.h"

#include <algorithm>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Camera);

namespace {
constexpr float GROUND_PIXEL = 0.25f;
constexpr float EDGE_ON = 1e-6f;  // fraction of an axis' squared length that is left on the screen

std::vector<Camera*>& Cameras() {
    static std::vector<Camera*> cameras;
    return cameras;
}

/// Removes the rounding errors of rotations by right angles. They would decide which of two things is nearer to the
/// camera.
vec3 Clean(vec3 direction) {
    for (int i = 0; i < 3; ++i)
        if (const float whole = std::round(direction[i]); std::abs(direction[i] - whole) < 1e-6f) direction[i] = whole;
    return direction;
}
}  // namespace

void View::Plane(const mat4& toWorld, vec2& x, vec2& y) const {
    x = Along(vec3(toWorld[0]));
    const vec3 standing(toWorld[1]);
    y = Along(standing);
    if (glm::dot(y, y) <= EDGE_ON * glm::dot(standing, standing) * glm::dot(up, up)) y = Along(vec3(toWorld[2]));
}

void Camera::OnCreated() {
    if (std::find(Cameras().begin(), Cameras().end(), this) == Cameras().end()) Cameras().push_back(this);
}
Camera::~Camera() { std::erase(Cameras(), this); }

const std::vector<Camera*>& Camera::All() { return Cameras(); }

Camera* Camera::Main() {
    for (Camera* camera : Cameras())
        if (camera->IsOn() && !camera->layers) return camera;
    return nullptr;
}

std::uint32_t Camera::NamedLayers() {
    std::uint32_t named = 0;
    for (const Camera* camera : Cameras()) named |= camera->layers;
    return named;
}

float Camera::PixelsPerUnit() const {
    return viewport.height * static_cast<float>(Screen::Height()) / (2 * orthographicSize);
}

float Camera::Aspect() const {
    return viewport.width * static_cast<float>(Screen::Width()) /
           (viewport.height * static_cast<float>(Screen::Height()));
}

View Camera::Look() const {
    const vec2 screen(Screen::Width(), Screen::Height());
    const quat turn = object->Rotation();
    const float scale = PixelsPerUnit();
    View view;
    view.right = Clean(turn * vec3(1, 0, 0)) * scale;
    view.up = Clean(turn * vec3(0, 1, 0)) * scale;
    view.forward = Clean(turn * vec3(0, 0, 1));
    view.artPixel = layers ? 1 : GROUND_PIXEL;
    view.frame = {viewport.x * screen.x, viewport.y * screen.y, viewport.width * screen.x, viewport.height * screen.y};
    const vec2 middle(view.frame.x + view.frame.width / 2, view.frame.y + view.frame.height / 2);
    view.origin = middle - view.Along(object->Position());
    return view;
}

vec3 Camera::WorldToScreen(vec3 point) const {
    const View view = Look();
    return {view.At(point), glm::dot(view.forward, point - object->Position())};
}

vec3 Camera::ScreenToWorld(vec3 pixel) const {
    const View view = Look();
    const vec2 way = (vec2(pixel) - view.At(object->Position())) / glm::dot(view.up, view.up);
    return object->Position() + view.right * way.x + view.up * way.y + view.forward * pixel.z;
}

Ray Camera::RayThrough(vec2 pixel) const { return {ScreenToWorld({pixel, 0}), Look().forward}; }

std::uint32_t LayerOf(const Object* object) {
    static const std::uint32_t common = Layer("Default");
    while (object && !object->layer) object = object->Parent();
    return object ? object->layer : common;
}
