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
std::uint32_t Ordered(std::int32_t value) { return static_cast<std::uint32_t>(value) ^ 0x80000000u; }
std::uint32_t Ordered(float value) { return Ordered(static_cast<std::int32_t>(std::lround(value * NEARNESS_STEPS))); }

std::uint64_t Rank(const std::string& layer) {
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

void Painter::Join(Drawable* drawable) {
    if (drawable->age_) return;
    drawable->age_ = ++ages_;
    drawables_.push_back(drawable);
}

void Painter::Leave(Drawable* drawable) {
    if (!drawable->age_) return;
    drawable->age_ = 0;
    std::erase(drawables_, drawable);
}

Camera* Painter::Next(const Camera* camera) {
    const std::vector<Camera*>& all = Camera::All();
    const auto turn = [&](const Camera* it) { return std::pair(it->order, std::find(all.begin(), all.end(), it)); };
    Camera* next = nullptr;
    for (Camera* other : all)
        if (other->IsOn() && (!camera || turn(other) > turn(camera)) && (!next || turn(other) < turn(next)))
            next = other;
    return next;
}

void Painter::Paint(int width, int height, float density, const Camera* last, bool tell) {
    SDL_Renderer* renderer = Renderer::Get();
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderSetClipRect(renderer, nullptr);
    SDL_RenderClear(renderer);
    pieces_ = 0;
    for (Camera* camera = Next(nullptr); camera; camera = Next(camera)) {
        canvas_.Begin(width, height, density);
        Show(*camera);
        canvas_.Flush();
        pieces_ += canvas_.Pieces();
        if (tell) Raise(*camera);
        if (camera == last) break;
    }
    if (!last) {
        canvas_.Begin(width, height, density);
        Overlay::Paint(canvas_);
        canvas_.Flush();
    }
}

void Painter::Tell() {
    for (Camera* camera = Next(nullptr); camera; camera = Next(camera)) Raise(*camera);
}

void Painter::Raise(Camera& camera) {
    telling_ = &camera;
    camera.onDrawn(&camera);
    telling_ = nullptr;
}

Painter::Entry::Entry(Drawable* drawable, const View& view)
    : order(Rank(drawable->sortingLayer) << 32 | Ordered(drawable->sortingOrder)),
      nearness(std::uint64_t(Ordered(-glm::dot(view.forward, drawable->SortingPoint()))) << 32 |
               Ordered(drawable->depth)),
      age(drawable->age_),
      drawable(drawable) {}

bool Painter::Entry::operator<(const Entry& other) const {
    return std::tie(order, nearness, age) < std::tie(other.order, other.nearness, other.age);
}

bool Painter::Covers(Drawable* one, Drawable* other, const View& view) { return Entry(other, view) < Entry(one, view); }

void Painter::Show(const Camera& camera) {
    const View view = camera.Look();
    const float left = view.frame.x, right = left + view.frame.width, edge = static_cast<float>(Screen::Width());
    const float low = view.frame.y, high = low + view.frame.height;
    const auto fill = [&](float from, float to, const Color& color) {
        if (color.a <= 0 || from >= to) return;
        canvas_.Quad(nullptr, {vec2(from, high), vec2(to, high), vec2(to, low), vec2(from, low)}, {},
                     Canvas::Pack(color));
    };
    const bool goesOn = camera.bars.a < 1;
    canvas_.Frame(goesOn ? Rect{0, low, edge, high - low} : view.frame);
    fill(left, right, camera.background);

    const std::uint32_t mask = camera.Mask();
    entries_.clear();
    places_.clear();
    for (std::size_t i = 0; i < drawables_.size(); ++i) {
        Drawable* drawable = drawables_[i];
        if (!drawable->visible || !drawable->IsOn() || !(LayerOf(drawable->object) & mask)) continue;
        entries_.emplace_back(drawable, view);
        places_.push_back(i);
    }
    if (!std::is_sorted(entries_.begin(), entries_.end())) {
        std::sort(entries_.begin(), entries_.end());
        for (std::size_t i = 0; i < entries_.size(); ++i) drawables_[places_[i]] = entries_[i].drawable;
    }

    for (const Entry& entry : entries_) {
        try {
            entry.drawable->Draw(canvas_, view);
        } catch (const std::exception& error) {
            Log::Error("Drawing \"{}\" failed: {}", entry.drawable->object->Path(), error.what());
            entry.drawable->visible = false;
        }
    }
    if (!goesOn) return;
    fill(0, left, camera.bars);
    fill(right, edge, camera.bars);
}
