#include "engine/draw/Line.h"

#include <algorithm>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(VectorLine);

namespace {
constexpr float DESIGN_HEIGHT = 768;
constexpr float SHARPEST = 0.35f;  // beyond this a welded corner would grow into a spike

vec2 Side(vec2 from, vec2 to) {
    const vec2 way = to - from;
    const float length = glm::length(way);
    return length > 0 ? vec2(-way.y, way.x) / length : vec2(0);
}

/// From the middle of the line to its left edge where two pieces meet.
vec2 Corner(vec2 before, vec2 after) {
    const vec2 sum = before + after;
    const float length = glm::length(sum);
    if (length < 1e-4f) return after;
    const vec2 middle = sum / length;
    return middle / std::max(glm::dot(middle, after), SHARPEST);
}
}  // namespace

VectorLine* VectorLine::Create(std::string name, Object* parent) {
    return Object::Create(std::move(name), parent)->Add<VectorLine>();
}

void VectorLine::MakeEllipse(vec3 center, float radiusX, float radiusZ, int count) {
    points.clear();
    for (int i = 0; i < count; ++i) {
        const float angle = glm::two_pi<float>() * static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1));
        points.push_back(center + vec3(radiusX * std::sin(angle), 0, radiusZ * std::cos(angle)));
    }
    if (!points.empty()) points.back() = points.front();
}

void VectorLine::Draw(Canvas& canvas, const View& view) {
    const int end = static_cast<int>(points.size()) - 1;
    const int first = std::max(firstShown, 0), last = lastShown < 0 ? end : std::min(lastShown, end);
    if (last <= first || color.a <= 0) return;
    if (!texture.empty() && (!loaded_ || loaded_->Name() != texture)) loaded_ = Texture::Load(texture);

    places_.clear();
    for (int i = first; i <= last; ++i) places_.push_back(view.At(object->PointToWorld(points[i])));
    const std::size_t pieces = places_.size() - 1;
    const bool isClosed = pieces > 2 && glm::distance(places_.front(), places_.back()) < 0.01f;
    const auto side = [&](std::size_t piece) { return Side(places_[piece], places_[piece + 1]); };

    const float half = width / 2 * static_cast<float>(Screen::Height()) / DESIGN_HEIGHT;
    const vec2 picture = loaded_ ? vec2(loaded_->Width(), loaded_->Height()) : vec2(1);
    const float repeat = loaded_ && textureScale > 0 ? 2 * half * picture.x / picture.y * textureScale : 0;
    const std::uint32_t tint = Canvas::Pack(color);
    float walked = 0;
    for (std::size_t i = 0; i < pieces; ++i) {
        const vec2 own = side(i);
        vec2 begin = own, finish = own;
        if (welded && (i > 0 || isClosed)) begin = Corner(side(i > 0 ? i - 1 : pieces - 1), own);
        if (welded && (i + 1 < pieces || isClosed)) finish = Corner(side(i + 1 < pieces ? i + 1 : 0), own);
        const vec2 from = places_[i], to = places_[i + 1];
        const float length = glm::distance(from, to);
        if (length <= 0) continue;
        // A picture cannot be repeated within a quad, so the piece is cut where the picture begins anew.
        for (float done = 0; done < length;) {
            const float start = repeat > 0 ? std::fmod(walked + done, repeat) : 0;
            const float next = repeat > 0 ? std::min(length, done + std::max(repeat - start, 0.01f)) : length;
            const float a = done / length, b = next / length;
            const vec2 low = glm::mix(from, to, a), high = glm::mix(from, to, b);
            const vec2 wide = glm::mix(begin, finish, a) * half, wider = glm::mix(begin, finish, b) * half;
            const float left = repeat > 0 ? start / repeat : 0;
            const float part = repeat > 0 ? (next - done) / repeat : 1;
            canvas.Quad(loaded_.get(), {low + wide, high + wider, high - wider, low - wide},
                        {left * picture.x, 0, part * picture.x, picture.y}, tint);
            done = next;
        }
        walked += length;
    }
}
