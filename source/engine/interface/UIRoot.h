#pragma once

#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Behaviour.h"

/// The top of an interface. One unit is one pixel of a screen that is `manualHeight` high; how many units the screen is
/// wide depends on its shape. The root's own place is the middle of the screen.
///
/// Its object has a layer of its own, which it lends to everything below it; its camera draws that layer.
class UIRoot : public Behaviour {
public:
    int manualHeight = 768;
    /// Of several interfaces the one with the higher order lies in front, and is touched first.
    int order = 10;
    DESCRIBE(UIRoot, (), manualHeight, order)

    int ActiveHeight() const { return manualHeight; }
    /// The screen's size in units.
    vec2 Size() const;
    /// The first camera on this object or below it; one is made if there is none.
    ::Camera* Camera() const { return camera_; }
    /// Every interface, the oldest first.
    static const std::vector<UIRoot*>& All();

    /// From screen pixels to units from the middle of the screen.
    vec2 ToUnits(vec2 pixel) const;

    ~UIRoot() override;
    void OnCreated() override;
    void OnFrame() override;

private:
    void Fit();
    Ref<::Camera> camera_;
};
