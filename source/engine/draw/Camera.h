#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Event.h"

/// A line into the world.
struct Ray {
    vec3 from{0};
    vec3 direction{0, 0, 1};
};

/// How a camera sees at this moment: where things lie on the screen.
struct View {
    vec2 origin{0};         // the pixel of the world's origin
    vec3 right{0}, up{0};   // a unit's way on the screen
    vec3 forward{0, 0, 1};  // away from the camera
    Rect frame;             // the camera's part of the screen
    float artPixel = 1;     // units for a pixel of the art at its own size

    vec2 Along(vec3 direction) const { return {glm::dot(right, direction), glm::dot(up, direction)}; }
    vec2 At(vec3 point) const { return origin + Along(point); }
    /// Where the x and y axis of a flat thing run on the screen. It lies in its object's x-y plane; but where that is
    /// seen edge-on, as with figures on the ground that nobody has laid down, its y axis runs along the object's z
    /// axis.
    void Plane(const mat4& toWorld, vec2& x, vec2& y) const;
};

/// Shows what stands before it, without perspective. It looks along its object's z axis, with the y axis up on the
/// screen; turned by (90, 0, 0) it looks straight down on the ground.
class Camera : public Behaviour {
public:
    /// Half of the height that is seen.
    float orthographicSize = 96;
    /// The part of the screen that it fills, in fractions from the lower left corner. It may reach beyond the screen.
    Rect viewport{0, 0, 1, 1};
    /// What lies over the bars beside that part. Where it lets light through, the picture goes on below it.
    Color bars{0, 0, 0, 1};
    /// Cameras draw one after the other, the lowest first.
    int order = 0;
    /// The layers that it shows. A camera that names none shows whatever no other camera names.
    LayerMask layers;
    /// Fills its part of the screen before it draws; with alpha 0 what is there stays.
    Color background{0, 0, 0, 0};
    DESCRIBE(Camera, (), orthographicSize, viewport, bars, order, layers, background)

    /// Everything that it shows has been drawn; the next camera has not begun.
    Event<Camera*> onDrawn;

    /// The first camera that is on and names no layers: the one that sees the battle.
    static Camera* Main();
    static const std::vector<Camera*>& All();
    /// The layers that cameras name: interfaces, which have nothing to do with the ground and its figures.
    static std::uint32_t NamedLayers();

    /// Screen pixels from the lower left corner; z is the distance from the camera.
    vec3 WorldToScreen(vec3 point) const;
    /// The point that is seen at a pixel, at the distance z from the camera.
    vec3 ScreenToWorld(vec3 pixel) const;
    Ray RayThrough(vec2 pixel) const;
    /// How many screen pixels a unit takes.
    float PixelsPerUnit() const;
    /// Width over height of what it shows.
    float Aspect() const;
    std::uint32_t Mask() const { return layers ? std::uint32_t(layers) : ~NamedLayers(); }
    View Look() const;

    ~Camera() override;
    void OnCreated() override;
};

/// The layer that an object belongs to: its own, else that of the nearest parent that has one, else "Default".
std::uint32_t LayerOf(const Object* object);
