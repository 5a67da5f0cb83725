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
    vec2 origin{0};              // the screen pixel of the point (0, 0, 0) in the world
    vec3 right{0};               // the camera's x axis in the world; its length is the number of pixels per unit
    vec3 up{0};                  // the camera's y axis in the world; its length is the number of pixels per unit
    vec3 forward{0, 0, 1};       // the viewing direction
    Rect screenArea;             // the part of the screen that the camera draws to, in pixels
    float unitsPerArtPixel = 1;  // world units per pixel of a low-resolution (SD) picture in its original size

    /// Converts a distance in the world, as a vector, to pixels on the screen.
    vec2 ProjectDirection(vec3 direction) const { return {glm::dot(right, direction), glm::dot(up, direction)}; }
    /// Converts a point in the world to a pixel of the screen.
    vec2 ProjectPoint(vec3 point) const { return origin + ProjectDirection(point); }
    /// Calculates the steps on the screen, in pixels, for one unit along the x axis and one along the y axis of a flat
    /// object. `toWorld` is the object's matrix. If the camera sees only the thin edge of the object, `yOnScreen` is
    /// the step along its z axis instead, so that the picture stays visible.
    void ProjectAxes(const mat4& toWorld, vec2& xOnScreen, vec2& yOnScreen) const;
};

/// A camera without perspective. It looks along its object's z axis, and the y axis points up on the screen. Rotated by
/// (90, 0, 0) it looks straight down on the ground.
class Camera : public Behaviour {
public:
    /// Half of the height that the camera shows, in world units.
    float orthographicSize = 96;
    /// The part of the screen that the camera draws to, in fractions of the screen's size. (0, 0) is the lower left
    /// corner. The viewport may extend beyond the screen.
    Rect viewport{0, 0, 1, 1};
    /// The colour of the bars to the left and right of the viewport. If its alpha is below 1, the camera also draws the
    /// world there, behind the bars. If its alpha is 1, the camera leaves this part of the screen unchanged.
    Color bars{0, 0, 0, 1};
    /// Cameras with a lower order draw first.
    int order = 0;
    /// The layers (groups of objects) that this camera shows. If empty, the camera shows all layers that are not
    /// assigned to another camera.
    LayerMask layers;
    /// Fills the viewport before the camera draws. With alpha 0, the pictures of earlier cameras stay visible.
    Color background{0, 0, 0, 0};
    DESCRIBE(Camera, (), orthographicSize, viewport, bars, order, layers, background)

    /// Fires when this camera has drawn everything, before the next camera draws. Also fires in frames that are not
    /// drawn.
    Event<Camera*> onDrawn;

    /// Returns the camera that shows the battle, or null. This is the first enabled camera whose `layers` are empty.
    static Camera* Main();
    static const std::vector<Camera*>& All();
    /// Returns the layers of the interface: all layers that are in `layers` of any camera. Only cameras of the
    /// interface set `layers`.
    static std::uint32_t InterfaceLayers();

    /// Converts a point in the world to screen pixels from the lower left corner. The result's z is the distance of the
    /// point from the camera in the viewing direction, in world units.
    vec3 WorldToScreen(vec3 point) const;
    /// Returns the point in the world that is seen at a pixel of the screen, and whose distance from the camera is
    /// `pixel.z`. This distance is in world units, in the viewing direction.
    vec3 ScreenToWorld(vec3 pixel) const;
    /// Returns the ray from the camera through a pixel of the screen.
    Ray RayThrough(vec2 pixel) const;
    /// Returns how many screen pixels a unit of the world takes.
    float PixelsPerUnit() const;
    /// Returns the width of the viewport divided by its height.
    float Aspect() const;
    /// Returns the layers that this camera shows, even if `layers` is empty.
    std::uint32_t VisibleLayers() const { return layers ? std::uint32_t(layers) : ~InterfaceLayers(); }
    View CurrentView() const;

    ~Camera() override;
    void OnCreated() override;
};

/// Returns the object's own layer. If it has none, returns the layer of the nearest parent with one, or "Default".
std::uint32_t LayerOf(const Object* object);
