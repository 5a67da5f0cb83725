#include "engine/interface/Brush.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/Camera.h"
#include "engine/draw/Texture.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIWidget.h"
#include "engine/scene/Object.h"

Brush::Brush(Canvas& canvas, const View& view, const UIWidget& widget) : canvas_(canvas) {
    for (const UIPanel* panel = widget.Panel(); panel && alpha_ > 0; panel = panel->Outer()) {
        alpha_ *= panel->Enabled() ? panel->alpha : 0;
        if (!panel->Clips()) continue;
        const mat4& toWorld = panel->object->ToWorld();
        const Rect& range = panel->clipRange;
        const vec2 one = view.ProjectPoint(vec3(toWorld * glm::vec4(range.x, range.y, 0, 1)));
        const vec2 other =
            view.ProjectPoint(vec3(toWorld * glm::vec4(range.x + range.width, range.y + range.height, 0, 1)));
        vec2 low = glm::min(one, other), high = glm::max(one, other);
        if (window_) {
            low = glm::max(low, vec2(window_->x, window_->y));
            high = glm::min(high, vec2(window_->x + window_->width, window_->y + window_->height));
        } else {
            soft_ = panel->softness * glm::abs(other - one) / vec2(range.width, range.height);
        }
        window_ = Rect{low.x, low.y, high.x - low.x, high.y - low.y};
        if (high.x <= low.x || high.y <= low.y) alpha_ = 0;
    }
}

Brush::~Brush() {
    if (clips_) canvas_.Clip(std::nullopt);
}

void Brush::Quad(Texture* texture, const ScreenBox& box, const Rect& area, const Color& color) {
    const std::array<Knot, 2> across{{{0, area.x, 1}, {1, area.x + area.width, 1}}};
    const std::array<Knot, 2> upwards{{{0, area.y + area.height, 1}, {1, area.y, 1}}};
    Mesh(texture, box, across, upwards, color);
}

void Brush::NineSlice(Texture* texture, const ScreenBox& box, const Rect& area, const std::array<float, 4>& borders,
                      float scale, const Color& color) {
    // Borders that are too large for the box are squeezed. The middle begins half a pixel late, in the centre of its
    // first pixel. Otherwise the last pixel of the border would blur into it.
    const auto knots = [scale](float length, float first, float low, float high, float last, float way) {
        const float late = std::clamp((std::abs(last - first) - low - high) / 2, 0.0f, 0.5f);
        low += late, high += late;
        const float fit = length > (low + high) * scale ? scale / length : 1 / std::max(low + high, 1.0f);
        return std::array<Knot, 4>{
            {{0, first, 1}, {low * fit, first + way * low, 1}, {1 - high * fit, last - way * high, 1}, {1, last, 1}}};
    };
    const auto across = knots(glm::length(box.right), area.x, borders[0], borders[2], area.x + area.width, 1);
    const auto upwards = knots(glm::length(box.up), area.y + area.height, borders[3], borders[1], area.y, -1);
    Mesh(texture, box, across, upwards, color);
}

/// Removes everything outside of `low` and `high`, and adds knots where the fading begins and ends.
Brush::Knots Brush::Cut(std::span<const Knot> knots, float start, float way, float low, float high, float soft) {
    Knots kept;
    const auto shows = [&](float place) {
        return soft > 0 ? std::clamp(std::min(place - low, high - place) / soft, 0.0f, 1.0f) : 1.0f;
    };
    for (const Knot& knot : knots) {
        const float place = start + way * knot.at;
        if (place >= low && place <= high) kept.Add({knot.at, knot.pixel, shows(place)});
    }
    if (way == 0) return kept;
    const std::array<float, 4> edges{low, high, low + soft, high - soft};
    for (std::size_t i = 0; i < (soft > 0 ? 4u : 2u); ++i) {
        const float at = (edges[i] - start) / way;
        if (at <= 0 || at >= 1) continue;
        std::size_t next = 1;
        while (knots[next].at < at) ++next;
        const Knot &a = knots[next - 1], &b = knots[next];
        const float part = b.at > a.at ? (at - a.at) / (b.at - a.at) : 0;
        kept.Add({at, a.pixel + (b.pixel - a.pixel) * part, shows(edges[i])});
    }
    std::sort(kept.all.begin(), kept.all.begin() + kept.count,
              [](const Knot& a, const Knot& b) { return a.at < b.at; });
    return kept;
}

void Brush::Mesh(Texture* texture, const ScreenBox& box, std::span<const Knot> across, std::span<const Knot> upwards,
                 const Color& color) {
    Knots columns, rows;
    if (window_ && box.IsUpright()) {
        columns = Cut(across, box.corner.x, box.right.x, window_->x, window_->x + window_->width, soft_.x);
        rows = Cut(upwards, box.corner.y, box.up.y, window_->y, window_->y + window_->height, soft_.y);
        across = {columns.all.data(), columns.count};
        upwards = {rows.all.data(), rows.count};
        if (across.size() < 2 || upwards.size() < 2) return;
    } else if (window_ && !clips_) {
        canvas_.Clip(window_);
        clips_ = true;
    }

    std::array<Vertex, MOST_KNOTS * MOST_KNOTS> vertices;
    std::array<int, (MOST_KNOTS - 1) * (MOST_KNOTS - 1) * 6> indices;
    std::size_t corner = 0, next = 0;
    const vec2 size = texture ? vec2(texture->Width(), texture->Height()) : vec2(1);
    const int wide = static_cast<int>(across.size());
    for (const Knot& row : upwards)
        for (const Knot& column : across) {
            const float alpha = color.a * alpha_ * row.alpha * column.alpha;
            vertices[corner++] = {box.corner + box.right * column.at + box.up * row.at,
                                  Canvas::Pack({color.r, color.g, color.b, alpha}),
                                  vec2(column.pixel, row.pixel) / size};
        }
    // Boxes begin at their upper left corner, because SDL's software renderer draws such boxes much faster.
    for (int row = 0; row + 1 < static_cast<int>(upwards.size()); ++row)
        for (int column = 0; column + 1 < wide; ++column)
            for (const int step : {wide, wide + 1, 1, wide, 1, 0}) indices[next++] = row * wide + column + step;
    canvas_.DrawTriangles(texture, {vertices.data(), corner}, {indices.data(), next});
}
