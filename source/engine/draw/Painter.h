#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Canvas.h"

class Camera;
class Drawable;
struct View;

/// Keeps a list of all drawables and draws them in the right order.
class Painter {
public:
    static Painter& Get();

    void Add(Drawable* drawable);
    void Remove(Drawable* drawable);

    /// Draws all cameras one after the other, then the overlay. If `lastCamera` is given, stops after that camera and
    /// leaves out the overlay. Width and height are in real pixels, and `pixelDensity` is the number of real pixels per
    /// screen pixel. If `raisesEvents` is true, each camera raises `onDrawn`.
    void Paint(int width, int height, float pixelDensity, const Camera* lastCamera, bool raisesEvents);
    /// Raises `onDrawn` of all cameras without drawing. Used in frames that are not shown.
    void RaiseDrawnEvents();
    /// Returns the camera that is raising `onDrawn` right now, or null.
    const Camera* CameraRaisingEvent() const { return cameraRaisingEvent_; }
    /// Returns how many draw calls the last picture took.
    int DrawCallCount() const { return drawCallCount_; }
    /// Returns whether a drawable is drawn over another one.
    static bool IsInFront(Drawable* drawable, Drawable* other, const View& view);

private:
    /// A drawable with everything that decides its place in the drawing order.
    struct SortEntry {
        std::uint64_t layerAndOrder;     // sorting layer, then sorting order
        std::uint64_t nearnessAndDepth;  // nearness to the camera, then depth
        std::uint32_t creationNumber;
        Drawable* drawable;

        SortEntry(Drawable* drawable, const View& view);
        bool operator<(const SortEntry& other) const;
    };
    void DrawCamera(const Camera& camera);
    void RaiseDrawnEvent(Camera& camera);
    /// Returns the camera that draws after `camera`, or the first one if `camera` is null. Returns null after the last
    /// one.
    static Camera* NextCamera(const Camera* camera);

    std::vector<Drawable*> drawables_;  // in the order of the last picture, so that little sorting is needed
    std::vector<SortEntry> visibleDrawables_;
    std::vector<std::size_t> drawableIndices_;  // indices of these drawables in `drawables_`
    Canvas canvas_;
    const Camera* cameraRaisingEvent_ = nullptr;
    std::uint32_t lastCreationNumber_ = 0;
    int drawCallCount_ = 0;
};
