#pragma once

#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Behaviour.h"

/// The root of an interface. One unit is one pixel of a screen that is `manualHeight` high. The width of the screen in
/// units depends on its shape. The position of the root is the middle of the screen.
///
/// The root's object has a layer of its own, which everything below it inherits. The root's camera draws that layer.
class UIRoot final : public Behaviour {
public:
    int manualHeight = 768;
    /// The interface with the higher order is in front and is touched first.
    int order = 10;
    DESCRIBE(UIRoot, (), manualHeight, order)

    int ActiveHeight() const { return manualHeight; }
    /// Returns the screen's size in units.
    vec2 Size() const;
    /// Returns the first camera on this object or below it. The root creates one if there is none.
    ::Camera* Camera() const { return camera_; }
    /// Returns all interfaces, oldest first.
    static const std::vector<UIRoot*>& All();

    /// Converts screen pixels to units from the middle of the screen.
    vec2 ToUnits(vec2 pixel) const;

    ~UIRoot() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void UpdateCameraSize();
    Ref<::Camera> camera_;
};
