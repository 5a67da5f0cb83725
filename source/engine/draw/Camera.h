#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

struct Ray {
    vec3 origin{0};
    vec3 direction{0, 0, 1};
};

/// Describes how a camera projects the world onto the screen at this moment.
struct View {
    vec2 origin{0};              // the screen pixel of the world's origin
    vec3 right{0}, up{0};        // the camera's axes in the world, times the pixels per unit
    vec3 forward{0, 0, 1};       // the viewing direction
    Rect screenArea;             // the part of the screen that the camera draws to, in pixels
    float unitsPerArtPixel = 1;  // world units per pixel of the art, for sprites at scale `PIXEL_PERFECT`

    /// Converts a direction in the world to pixels on the screen.
    vec2 ProjectDirection(vec3 direction) const { return {glm::dot(right, direction), glm::dot(up, direction)}; }
    /// Converts a point in the world to a pixel of the screen.
    vec2 ProjectPoint(vec3 point) const { return origin + ProjectDirection(point); }
    /// Calculates how the x and y axes of a flat object run on the screen. The object lies in its own x-y plane. If the
    /// camera sees that plane edge-on, as with upright figures on the ground, the object's z axis replaces its y axis.
    void ProjectAxes(const mat4& toWorld, vec2& xOnScreen, vec2& yOnScreen) const;
};

/// A camera without perspective. It looks along its object's z axis, and the y axis points up on the screen. Rotated by
/// (90, 0, 0) it looks straight down on the ground.
class Camera : public Behaviour {
public:
    /// Half of the visible height, in units.
    float orthographicSize = 96;
    /// The part of the screen that the camera draws to, in fractions from the lower left corner. It may extend beyond
    /// the screen.
    Rect viewport{0, 0, 1, 1};
    /// The colour of the bars on both sides of the viewport. If it is transparent, the camera also draws behind the
    /// bars.
    Color bars{0, 0, 0, 1};
    /// Cameras with a lower order draw first.
    int order = 0;
    /// The layers that this camera shows. If it names none, it shows all layers that no other camera names.
    LayerMask layers;
    /// Fills the viewport before the camera draws. With alpha 0 the picture of earlier cameras stays.
    Color background{0, 0, 0, 0};
    DESCRIBE(Camera, (), orthographicSize, viewport, bars, order, layers, background)

    /// Fires when this camera has drawn everything, before the next camera draws.
    Event<Camera*> onDrawn;

    /// Returns the first camera that is on and names no layers, or null. This is the camera that shows the battle.
    static Camera* Main();
    static const std::vector<Camera*>& All();
    /// Returns the layers that cameras name. Only cameras of the interface do that. The ground and its figures are on
    /// other layers.
    static std::uint32_t InterfaceLayers();

    /// Converts a point in the world to screen pixels from the lower left corner. z is the distance from the camera.
    vec3 WorldToScreen(vec3 point) const;
    /// Returns the point in the world that is seen at a pixel. `pixel.z` is its distance from the camera.
    vec3 ScreenToWorld(vec3 pixel) const;
    Ray RayThrough(vec2 pixel) const;
    /// How many screen pixels a unit takes.
    float PixelsPerUnit() const;
    /// Returns the width of the viewport divided by its height.
    float Aspect() const;
    /// Returns the layers that this camera shows, also if `layers` names none.
    std::uint32_t VisibleLayers() const { return layers ? std::uint32_t(layers) : ~InterfaceLayers(); }
    View CurrentView() const;

    ~Camera() override;
    void OnCreated() override;
};

/// Returns the layer of an object: its own, else that of the nearest parent that has one, else "Default".
std::uint32_t LayerOf(const Object* object);
