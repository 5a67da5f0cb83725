#include "engine/draw/Painter.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/data/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Object.h"

namespace {
constexpr float NEARNESS_STEPS = 1024;  // steps per unit; finer differences are rounding errors

/// Converts a value to an unsigned number that sorts in the same order.
std::uint32_t ToSortableBits(std::int32_t value) { return static_cast<std::uint32_t>(value) ^ 0x80000000u; }
std::uint32_t ToSortableBits(float value) {
    return ToSortableBits(static_cast<std::int32_t>(std::lround(value * NEARNESS_STEPS)));
}

/// Returns 0, the layer at the back, if there is no layer of this name.
std::uint64_t SortingLayerIndex(const std::string& layer) {
    if (layer.empty()) return 0;
    const auto& layers = Drawable::SortingLayers();
    const auto found = std::find(layers.begin(), layers.end(), layer);
    return found == layers.end() ? 0 : found - layers.begin();
}
}  // namespace

Painter& Painter::Get() {
    static Painter painter;
    return painter;
}

void Painter::Add(Drawable* drawable) {
    if (drawable->creationNumber_) return;
    drawable->creationNumber_ = ++lastCreationNumber_;
    drawables_.push_back(drawable);
}

void Painter::Remove(Drawable* drawable) {
    if (!drawable->creationNumber_) return;
    drawable->creationNumber_ = 0;
    std::erase(drawables_, drawable);
}

/// Returns the camera that draws after `camera`, or the first one if `camera` is null. Returns null after the last one.
Camera* Painter::NextCamera(const Camera* camera) {
    const std::vector<Camera*>& all = Camera::All();
    // Cameras with the same `order` draw in the order in which they were created.
    const auto drawingOrder = [&](const Camera* otherCamera) {
        return std::pair(otherCamera->order, std::find(all.begin(), all.end(), otherCamera));
    };
    Camera* next = nullptr;
    for (Camera* candidate : all) {
        const bool isLater = !camera || drawingOrder(candidate) > drawingOrder(camera);
        if (!candidate->IsOn() || !isLater) continue;
        if (!next || drawingOrder(candidate) < drawingOrder(next)) next = candidate;
    }
    return next;
}

/// Draws what all cameras see, and then the overlay of developers. If `lastCamera` is not null, stops after this
/// camera. For screenshots, `raisesDrawnEvents` is false, so that `onDrawn` of each camera fires only once a frame.
void Painter::Paint(int width, int height, float pixelDensity, const Camera* lastCamera, bool raisesDrawnEvents) {
    SDL_Renderer* renderer = Renderer::Get();
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);  // black
    SDL_RenderSetClipRect(renderer, /*rect=*/nullptr);
    SDL_RenderClear(renderer);
    drawCallCount_ = 0;
    for (Camera* camera = NextCamera(/*camera=*/nullptr); camera; camera = NextCamera(camera)) {
        canvas_.StartDrawing(width, height, pixelDensity);
        DrawCamera(*camera);
        canvas_.SendBatches();
        drawCallCount_ += canvas_.DrawCallCount();
        if (raisesDrawnEvents) RaiseDrawnEvent(*camera);
        if (camera == lastCamera) break;
    }
    if (!lastCamera) {
        canvas_.StartDrawing(width, height, pixelDensity);
        Overlay::Paint(canvas_);
        canvas_.SendBatches();
    }
}

void Painter::RaiseDrawnEvents() {
    for (Camera* camera = NextCamera(nullptr); camera; camera = NextCamera(camera)) RaiseDrawnEvent(*camera);
}

void Painter::RaiseDrawnEvent(Camera& camera) {
    cameraRaisingEvent_ = &camera;
    camera.onDrawn(&camera);
    cameraRaisingEvent_ = nullptr;
}

/// Collects the numbers that decide which drawables are in front: those with the higher numbers. The sorting layer is
/// compared first, then the sorting order, the nearness to the camera, the depth, and the creation number.
Painter::SortEntry::SortEntry(Drawable* drawable, const View& view)
    : creationNumber(drawable->creationNumber_), drawable(drawable) {
    // `ToSortableBits` converts numbers that may be negative to unsigned numbers, which sort in the same order.
    const std::uint64_t layer = SortingLayerIndex(drawable->sortingLayer);
    const std::uint64_t order = ToSortableBits(drawable->sortingOrder);
    const float distance = glm::dot(view.forward, drawable->SortingPoint());
    const std::uint64_t nearness = ToSortableBits(-distance);
    const std::uint64_t depth = ToSortableBits(drawable->depth);

    // Put two numbers with 32 bits into one with 64 bits, so that a single comparison is enough for both.
    layerAndOrder = layer << 32 | order;
    nearnessAndDepth = nearness << 32 | depth;
}

/// Returns whether this drawable is behind the other one. The first number that differs decides.
bool Painter::SortEntry::operator<(const SortEntry& other) const {
    return std::tie(layerAndOrder, nearnessAndDepth, creationNumber) <
           std::tie(other.layerAndOrder, other.nearnessAndDepth, other.creationNumber);
}

bool Painter::IsInFront(Drawable* drawable, Drawable* other, const View& view) {
    return SortEntry(other, view) < SortEntry(drawable, view);
}

/// Draws the background of a camera, everything on its layers from back to front, and the bars beside its viewport.
void Painter::DrawCamera(const Camera& camera) {
    const View view = camera.CurrentView();
    const float viewLeft = view.screenArea.x, viewRight = viewLeft + view.screenArea.width,
                screenWidth = static_cast<float>(Screen::Width());
    const float viewBottom = view.screenArea.y, viewTop = viewBottom + view.screenArea.height;
    const auto fill = [&](float leftEdge, float rightEdge, const Color& color) {
        if (color.a <= 0 || leftEdge >= rightEdge) return;
        canvas_.DrawQuad(/*texture=*/nullptr,
                         {vec2(leftEdge, viewTop), vec2(rightEdge, viewTop), vec2(rightEdge, viewBottom),
                          vec2(leftEdge, viewBottom)},
                         {}, Canvas::Pack(color));
    };
    // Bars that are not opaque cover a part of the world that the camera also draws.
    const bool drawsBehindBars = camera.bars.a < 1;
    canvas_.SetDrawingArea(drawsBehindBars ? Rect{0, viewBottom, screenWidth, viewTop - viewBottom} : view.screenArea);
    fill(viewLeft, viewRight, camera.background);

    const std::uint32_t visibleLayers = camera.VisibleLayers();
    visibleDrawables_.clear();
    drawableIndices_.clear();
    for (std::size_t i = 0; i < drawables_.size(); ++i) {
        Drawable* drawable = drawables_[i];
        if (!drawable->visible || !drawable->IsOn() || !(LayerOf(drawable->object) & visibleLayers)) continue;
        visibleDrawables_.emplace_back(drawable, view);
        drawableIndices_.push_back(i);
    }
    // Sort them from back to front. `drawables_` keeps the new order, so that little sorting is needed next time.
    if (!std::is_sorted(visibleDrawables_.begin(), visibleDrawables_.end())) {
        std::sort(visibleDrawables_.begin(), visibleDrawables_.end());
        for (std::size_t i = 0; i < visibleDrawables_.size(); ++i)
            drawables_[drawableIndices_[i]] = visibleDrawables_[i].drawable;
    }

    for (const SortEntry& entry : visibleDrawables_) {
        try {
            entry.drawable->Draw(canvas_, view);
        } catch (const std::exception& error) {
            Log::Error("Drawing \"{}\" failed: {}", entry.drawable->object->Path(), error.what());
            entry.drawable->visible = false;
        }
    }
    if (!drawsBehindBars) return;
    fill(0, viewLeft, camera.bars);
    fill(viewRight, screenWidth, camera.bars);
}
