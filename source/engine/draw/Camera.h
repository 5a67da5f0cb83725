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
    // Where the point (0, 0, 0) of the world is on the screen, in pixels from the lower left corner.
    vec2 origin{0};
    // The directions in the world that point to the right and to the top of the screen. The length of each vector is
    // the number of screen pixels per world unit.
    vec3 right{0};
    vec3 up{0};
    vec3 forward{0, 0, 1};  // the viewing direction
    Rect screenArea;        // the part of the screen that the camera draws to, in pixels
    // How wide one pixel of a low-resolution picture is in the world, if the picture has its original size. In world
    // units: 0.25 in the battle, 1 in the interface.
    float unitsPerArtPixel = 1;

    /// Converts a distance in the world, as a vector, to pixels on the screen.
    vec2 ProjectDirection(vec3 direction) const { return {glm::dot(right, direction), glm::dot(up, direction)}; }
    /// Converts a point in the world to a pixel of the screen.
    vec2 ProjectPoint(vec3 point) const { return origin + ProjectDirection(point); }
    /// Calculates how a flat object lies on the screen. The results are the steps, in pixels, for one unit along the
    /// object's x axis and y axis. `toWorld` is the object's matrix. If the camera sees only the thin edge of the
    /// object, `yOnScreen` belongs to the z axis instead, so that the picture stays visible.
    void ProjectAxes(const mat4& toWorld, vec2& xOnScreen, vec2& yOnScreen) const;
};

/// A camera without perspective. It looks along its object's z axis, and the y axis points up on the screen. With the
/// rotation (90, 0, 0), in degrees, the camera looks straight down on the ground.
class Camera : public Behaviour {
public:
    /// Half of the height that the camera shows, in world units.
    float orthographicSize = 96;
    /// The part of the screen that the camera draws to, in fractions of the screen's size. (0, 0) is the lower left
    /// corner. The viewport may extend beyond the screen.
    Rect viewport{0, 0, 1, 1};
    /// The colour of transparent bars to the left and right of the viewport. The camera also draws the world behind
    /// them. With alpha 1, the camera draws nothing outside of the viewport, not even bars.
    Color bars{0, 0, 0, 1};
    /// Cameras with a lower order draw first.
    int order = 0;
    /// The layers (groups of objects) that this camera shows. If empty, the camera shows all layers that are not
    /// assigned to another camera.
    LayerMask layers;
    /// Fills the viewport before the camera draws. With alpha 0, the pictures of earlier cameras stay visible.
    Color background{0, 0, 0, 0};
    DESCRIBE(Camera, (), orthographicSize, viewport, bars, order, layers, background)

    /// Fires in each game frame when this camera has drawn everything, before the next camera draws. Also fires if the
    /// game draws nothing, for example in the background.
    Event<Camera*> onDrawn;

    /// Returns the camera that shows the battle, or null if there is none. Only cameras of the interface set `layers`,
    /// so this is the first enabled camera that does not set them.
    static Camera* Main();
    static const std::vector<Camera*>& All();
    /// Returns the layers (groups of objects) that belong to the interface, with one bit for each layer.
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
    /// Returns the layers (groups of objects) that this camera shows, with one bit for each layer. If `layers` is not
    /// set, these are all layers except those of the interface.
    std::uint32_t VisibleLayers() const { return layers ? std::uint32_t(layers) : ~InterfaceLayers(); }
    View CurrentView() const;

    ~Camera() override;
    void OnCreated() override;
};

/// Returns the bit of the layer (group of objects) to which an object belongs. An object without a layer of its own
/// belongs to the layer of its parent. If no parent has one, either, the layer is "Default".
std::uint32_t LayerOf(const Object* object);
