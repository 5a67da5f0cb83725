#pragma once

#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Behaviour.h"

/// The root of an interface. It defines the unit of the interface: the screen is always `manualHeight` units high, and
/// its width in units depends on its shape. The root's object lies in the middle of the screen.
///
/// Each interface has its own camera and its own layer, which is a group of objects. The camera draws only the objects
/// on this layer. All objects below the root are on it.
class UIRoot final : public Behaviour {
public:
    int manualHeight = 768;
    /// Of two interfaces, the one with the higher order is in front and receives touches first.
    int order = 10;
    DESCRIBE(UIRoot, (), manualHeight, order)

    int ActiveHeight() const { return manualHeight; }
    /// Returns the screen's size in units of the interface. The height is always `manualHeight`.
    vec2 Size() const;
    /// Returns the camera that draws this interface.
    ::Camera* Camera() const { return camera_; }
    /// Returns the roots of all interfaces, the oldest first.
    static const std::vector<UIRoot*>& All();

    /// Converts a position in screen pixels to units of the interface, measured from the middle of the screen.
    vec2 ToUnits(vec2 pixel) const;

    ~UIRoot() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void UpdateCameraSize();
    Ref<::Camera> camera_;
};
