#include "engine/interface/UIRoot.h"

#include <algorithm>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UITouch.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UIRoot);

namespace {
constexpr float ROOT_CAMERA_Z = -10000;

std::vector<UIRoot*>& Roots() {
    static std::vector<UIRoot*> roots;
    return roots;
}
}  // namespace

const std::vector<UIRoot*>& UIRoot::All() { return Roots(); }
UIRoot::~UIRoot() { std::erase(Roots(), this); }

/// Adds the interface to the list of all interfaces, gives it a layer and a camera of its own, and lets it receive
/// touches.
void UIRoot::OnCreated() {
    // `OnCreated` runs again if the object is reused from a pool. The root is in the list already then.
    if (std::find(Roots().begin(), Roots().end(), this) == Roots().end()) Roots().push_back(this);
    if (!object->layer) object->layer = Layer(object->name);
    camera_ = object->GetBelow<::Camera>(Inactive::Include);
    if (!camera_) {
        camera_ = Object::Create("Camera", object)->Add<::Camera>();
        camera_->object->LocalPosition({0, 0, ROOT_CAMERA_Z});
    }
    camera_->layers = LayerOf(object);
    camera_->order = order;
    UpdateCameraSize();
    UITouch::ConnectToInput();
}

void UIRoot::OnFrame() { UpdateCameraSize(); }

void UIRoot::UpdateCameraSize() {
    if (camera_) camera_->orthographicSize = static_cast<float>(manualHeight) / 2;
}

vec2 UIRoot::Size() const {
    const float height = static_cast<float>(manualHeight);
    return {height * static_cast<float>(Screen::Width()) / static_cast<float>(Screen::Height()), height};
}

vec2 UIRoot::ToUnits(vec2 pixel) const {
    const vec2 screen(Screen::Width(), Screen::Height());
    return (pixel - screen / 2.0f) * static_cast<float>(manualHeight) / screen.y;
}
