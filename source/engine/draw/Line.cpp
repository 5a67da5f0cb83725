#include "engine/draw/Line.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(VectorLine);

namespace {
constexpr float SHARPEST = 0.35f;  // limits the length of a welded corner, which would be a spike at a sharp angle

vec2 Side(vec2 from, vec2 to) {
    const vec2 way = to - from;
    const float length = glm::length(way);
    return length > 0 ? vec2(-way.y, way.x) / length : vec2(0);
}

/// Returns the offset from the middle of the line to its left edge, where two pieces meet.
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

/// A piece between two points. `begin` and `end` are the offsets from there to the left edge, for a line of two pixels.
struct VectorLine::Piece {
    vec2 from, to, begin, end;
    vec2 At(float part) const { return glm::mix(from, to, part); }
    vec2 Edge(float part) const { return glm::mix(begin, end, part); }
};

void VectorLine::Draw(Canvas& canvas, const View& view) {
    const int end = static_cast<int>(points.size()) - 1;
    const int first = std::max(firstShown, 0), last = lastShown < 0 ? end : std::min(lastShown, end);
    if (last <= first || color.a <= 0) return;
    if (texture != loadedFrom_) {
        loadedFrom_ = texture;
        loaded_ = texture.empty() ? nullptr : Texture::Load(texture);
    }
    const float half = width / 2 * static_cast<float>(Screen::Height()) / Screen::DESIGN_HEIGHT;

    places_.clear();
    for (int i = first; i <= last; ++i) places_.push_back(view.At(object->PointToWorld(points[i])));
    const std::size_t count = places_.size() - 1;
    const bool isClosed = count > 2 && glm::distance(places_.front(), places_.back()) < 0.01f;
    const auto side = [&](std::size_t piece) { return Side(places_[piece], places_[piece + 1]); };
    float walked = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const vec2 own = side(i);
        if (own == vec2(0)) continue;
        Piece piece{places_[i], places_[i + 1], own, own};
        if (welded && (i > 0 || isClosed)) piece.begin = Corner(side(i > 0 ? i - 1 : count - 1), own);
        if (welded && (i + 1 < count || isClosed)) piece.end = Corner(side(i + 1 < count ? i + 1 : 0), own);
        if (loaded_)
            DrawPictures(canvas, piece, half, walked);
        else
            DrawPlain(canvas, piece, half);
        walked += glm::distance(piece.from, piece.to);
    }
}

/// The edges fade over one pixel, so that slanting lines look smooth.
void VectorLine::DrawPlain(Canvas& canvas, const Piece& piece, float half) const {
    static constexpr std::array<int, 18> INDICES{0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6};
    const std::uint32_t tint = Canvas::Pack(color), clear = Canvas::Pack({color.r, color.g, color.b, 0});
    const float out = half + 0.5f, in = std::max(half - 0.5f, 0.0f);
    std::array<Vertex, 8> vertices;
    for (const int side : {0, 1}) {
        const vec2 at = piece.At(side), edge = piece.Edge(side);
        vertices[side * 4] = {at + edge * out, clear, {}};
        vertices[side * 4 + 1] = {at + edge * in, tint, {}};
        vertices[side * 4 + 2] = {at - edge * in, tint, {}};
        vertices[side * 4 + 3] = {at - edge * out, clear, {}};
    }
    canvas.Triangles(nullptr, vertices, INDICES);
}

/// A picture cannot be repeated within a quad, so the piece is cut wherever the picture begins again.
void VectorLine::DrawPictures(Canvas& canvas, const Piece& piece, float half, float walked) const {
    const vec2 size(loaded_->Width(), loaded_->Height());
    const float length = glm::distance(piece.from, piece.to);
    const float repeat = textureScale > 0 ? 2 * half * size.x / size.y * textureScale : length;
    for (float done = 0; done < length;) {
        const float start = textureScale > 0 ? std::fmod(walked + done, repeat) : 0;
        const float next = std::min(length, done + std::max(repeat - start, 0.01f));
        const float a = done / length, b = next / length;
        const vec2 low = piece.At(a), high = piece.At(b), wide = piece.Edge(a) * half, wider = piece.Edge(b) * half;
        canvas.Quad(loaded_.get(), {low + wide, high + wider, high - wider, low - wide},
                    {start / repeat * size.x, 0, (next - done) / repeat * size.x, size.y}, Canvas::Pack(color));
        done = next;
    }
}
