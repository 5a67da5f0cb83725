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

    /// Draws what all cameras see, and then the boxes and buttons for developers.
    /// - lastCamera: if not null, drawing stops after this camera.
    /// - width, height: the size of the game's picture, in pixels of the window or screenshot.
    /// - pixelDensity: the factor that converts the game's screen pixels to pixels of the window or screenshot.
    /// - raisesDrawnEvents: whether `onDrawn` of each camera fires.
    void Paint(int width, int height, float pixelDensity, const Camera* lastCamera, bool raisesDrawnEvents);
    /// Fires `onDrawn` of all cameras without drawing. Used in frames that are not shown, because the game has no
    /// window, is in the background or is loading.
    void RaiseDrawnEvents();
    /// Returns the camera whose `onDrawn` is being fired, or null.
    const Camera* CameraRaisingEvent() const { return cameraRaisingEvent_; }
    /// Returns how many draw calls all cameras needed in the last frame.
    int DrawCallCount() const { return drawCallCount_; }
    /// Returns whether `drawable` is drawn in front of `other`.
    static bool IsInFront(Drawable* drawable, Drawable* other, const View& view);

private:
    /// A drawable with everything that decides its place in the drawing order.
    struct SortEntry {
        std::uint64_t layerAndOrder;     // the upper half is the sorting layer, the lower half the sorting order
        std::uint64_t nearnessAndDepth;  // the upper half is the nearness to the camera, the lower half `Depth()`
        std::uint32_t creationNumber;
        Drawable* drawable;

        SortEntry(Drawable* drawable, const View& view);
        bool operator<(const SortEntry& other) const;
    };
    /// Draws everything that the camera shows.
    void DrawCamera(const Camera& camera);
    void RaiseDrawnEvent(Camera& camera);
    /// Returns the camera that draws after `camera`, or null if this is the last one. If `camera` is null, returns the
    /// first one.
    static Camera* NextCamera(const Camera* camera);

    // All drawables. They stay in the order in which they were last drawn, so that the next frame needs little sorting.
    std::vector<Drawable*> drawables_;
    std::vector<SortEntry> visibleDrawables_;   // what the current camera shows
    std::vector<std::size_t> drawableIndices_;  // for each of `visibleDrawables_`, its index in `drawables_`
    Canvas canvas_;
    const Camera* cameraRaisingEvent_ = nullptr;
    std::uint32_t lastCreationNumber_ = 0;
    int drawCallCount_ = 0;
};
