#include "engine/draw/Canvas.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/draw/Bands.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"

namespace {
constexpr std::size_t MOST_PIECES = 64;  // pieces that wait to be sent, so that later triangles can join them

constexpr std::array<int, 6> QUAD{0, 1, 2, 0, 2, 3};

// SDL's software renderer fails on large triangles of large textures, because its numbers overflow.
constexpr float LARGEST_TRIANGLE = 1 << 28;  // twice the triangle's area in pixels, times the texture's longer side

std::vector<Vertex> placed;  // in pixels of the target; a global to avoid allocations
std::vector<Vertex> cut;     // the parts of `placed` that lie on one band
std::vector<int> cutIndices;

std::uint32_t Multiplied(std::uint32_t color, Blend blend) {
    const std::uint32_t alpha = color >> 24;
    std::uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8) result |= ((color >> shift & 255) * alpha + 127) / 255 << shift;
    // With premultiplied colours, blending with alpha 0 adds the light.
    return blend == Blend::Add ? result : result | alpha << 24;
}

/// Whether a triangle is half of an upright rectangle of one tint. SDL copies such rectangles as a whole if both halves
/// begin in the upper left corner.
bool IsHalfABox(const Vertex& a, const Vertex& b, const Vertex& c) {
    const vec2 end = glm::max(b.at, c.at);
    const bool isUpper = b.at == vec2(end.x, a.at.y) && c.at == end,
               isLower = b.at == end && c.at == vec2(a.at.x, end.y);
    return (isUpper || isLower) && a.at.x < end.x && a.at.y < end.y && a.color == b.color && a.color == c.color;
}

std::uint32_t Mixed(std::uint32_t a, std::uint32_t b, float part) {
    std::uint32_t mixed = 0;
    for (int shift = 0; shift < 32 && a != b; shift += 8) {
        const auto from = static_cast<float>(a >> shift & 255), to = static_cast<float>(b >> shift & 255);
        mixed |= static_cast<std::uint32_t>(from + (to - from) * part + 0.5f) << shift;
    }
    return a == b ? a : mixed;
}

/// Returns the point where the side between two corners crosses the height `v` of the texture. The result is the same
/// for both triangles that share this side, so that there is no gap between them.
Vertex Crossing(const Vertex& one, const Vertex& other, float v) {
    const auto& [upper, lower] = one.uv.y < other.uv.y ? std::tie(one, other) : std::tie(other, one);
    const float part = (v - upper.uv.y) / (lower.uv.y - upper.uv.y);
    return {upper.at + (lower.at - upper.at) * part,
            Mixed(upper.color, lower.color, part),
            {upper.uv.x + (lower.uv.x - upper.uv.x) * part, v}};
}

/// What remains of a triangle that is cut above and below. It has at most five corners.
struct Polygon {
    std::array<Vertex, 5> corners;
    int count = 0;

    /// Returns the part that lies below the height `v` of the texture, or above it.
    Polygon Beyond(float v, bool isBelow) const {
        Polygon kept;
        const auto isKept = [&](const Vertex& corner) { return isBelow ? corner.uv.y >= v : corner.uv.y <= v; };
        for (int i = 0; i < count; ++i) {
            const Vertex &corner = corners[i], &next = corners[(i + 1) % count];
            if (isKept(corner)) kept.corners[kept.count++] = corner;
            if (isKept(corner) != isKept(next)) kept.corners[kept.count++] = Crossing(corner, next, v);
        }
        return kept;
    }
};

/// Fills `cut` with the parts of the placed triangles that lie between two heights of the texture.
void Cut(std::span<const int> indices, float begin, float end) {
    cut.clear();
    cutIndices.clear();
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Polygon whole{{placed[indices[i]], placed[indices[i + 1]], placed[indices[i + 2]]}, 3};
        const Polygon part = whole.Beyond(begin, true).Beyond(end, false);
        const int base = static_cast<int>(cut.size());
        cut.insert(cut.end(), part.corners.begin(), part.corners.begin() + part.count);
        for (int corner = 2; corner < part.count; ++corner)
            cutIndices.insert(cutIndices.end(), {base, base + corner - 1, base + corner});
    }
}

SDL_BlendMode Over() {
    static const SDL_BlendMode over =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    return over;
}
}  // namespace

std::uint32_t Canvas::Pack(const Color& color) {
    const auto byte = [](float value) {
        return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f);
    };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

void Canvas::Begin(int width, int height, float density) {
    size_ = {width, height};
    density_ = density;
    premultiplies_ = Renderer::Premultiplies();
    clip_.reset();
    sent_ = 0;
    Frame({0, 0, size_.x / density, size_.y / density});
}

void Canvas::Frame(const Rect& frame) {
    Flush();
    frame_ = frame;
    clip_.reset();
    SetClip();
}

void Canvas::Clip(std::optional<Rect> limit) {
    if (limit == clip_) return;
    Flush();
    clip_ = limit;
    SetClip();
}

void Canvas::SetClip() {
    vec2 low{frame_.x, frame_.y}, high = low + vec2(frame_.width, frame_.height);
    if (clip_) {
        low = glm::max(low, vec2(clip_->x, clip_->y));
        high = glm::min(high, vec2(clip_->x + clip_->width, clip_->y + clip_->height));
    }
    low = glm::round(glm::clamp(low * density_, vec2(0), size_));
    high = glm::round(glm::clamp(high * density_, vec2(0), size_));
    const vec2 extent = glm::max(high - low, vec2(0));
    const SDL_Rect rect{int(low.x), int(size_.y - low.y - extent.y), int(extent.x), int(extent.y)};
    SDL_RenderSetClipRect(Renderer::Get(), &rect);
}

vec2 Canvas::Snapped(vec2 point) const { return glm::round(point * density_) / density_; }

Canvas::Piece& Canvas::PieceFor(Texture* texture, SDL_Texture* band, Blend blend, vec2 low, vec2 high) {
    const vec2 cell = size_ / vec2(COLUMNS, ROWS);
    const auto column = [&](float x) { return std::clamp(int(x / cell.x), 0, COLUMNS - 1); };
    const auto row = [&](float y) { return std::clamp(int(y / cell.y), 0, ROWS - 1); };
    const int first = row(low.y), last = row(high.y);
    const std::uint64_t covered = (~0ull >> (COLUMNS - 1 - column(high.x))) & (~0ull << column(low.x));
    const auto covers = [&](const Piece& piece) {
        std::uint64_t both = 0;
        for (int i = first; i <= last; ++i) both |= piece.cells[i] & covered;
        return both != 0;
    };

    Piece* found = nullptr;
    for (std::size_t i = count_; i-- > 0 && !found;) {
        if (pieces_[i].texture == texture && pieces_[i].band == band && pieces_[i].blend == blend)
            found = &pieces_[i];
        else if (covers(pieces_[i]))
            break;
    }
    if (!found) {
        if (count_ == MOST_PIECES) Flush();
        if (count_ == pieces_.size()) pieces_.emplace_back();
        found = &pieces_[count_++];
        found->texture = texture;
        found->band = band;
        found->blend = blend;
        found->cells = {};
        found->vertices.clear();
        found->indices.clear();
    }
    for (int i = first; i <= last; ++i) found->cells[i] |= covered;
    return *found;
}

void Canvas::Triangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices, Blend blend) {
    if (vertices.empty()) return;
    SDL_Texture* first = texture ? texture->Handle() : nullptr;
    if (texture && !first) return;
    placed.clear();
    std::uint32_t color = 0, tint = 0;  // mostly the same for all corners, so it is converted only when it changes
    for (const Vertex& vertex : vertices) {
        if (vertex.color != color) {
            color = vertex.color;
            tint = premultiplies_ ? Multiplied(color, blend) : color;
        }
        const vec2 at(vertex.at.x * density_, size_.y - vertex.at.y * density_);
        placed.push_back({at, tint, glm::clamp(vertex.uv, vec2(0), vec2(1))});
    }
    if (!first || Bands::IsOnlyOne(first))
        Add(texture, nullptr, placed, indices, blend);
    else
        AddToBands(*texture, first, indices, blend);
}

void Canvas::AddToBands(Texture& texture, SDL_Texture* first, std::span<const int> indices, Blend blend) {
    const auto rows = static_cast<float>(texture.Height());
    const auto [upper, lower] = std::ranges::minmax(placed, {}, [](const Vertex& vertex) { return vertex.uv.y; });
    // Triangles without any height in the texture still show the row that they lie on.
    const float low = std::min(upper.uv.y, 1 - 0.5f / rows), high = std::max(lower.uv.y, low + 0.5f / rows);
    for (Bands::Band band = Bands::First(first); band.texture; band = Bands::Next(band)) {
        const float begin = static_cast<float>(band.begin) / rows, end = static_cast<float>(band.end) / rows;
        if (low >= end) continue;
        if (high <= begin) return;
        if (low >= begin && high <= end) {
            cut = placed;
            cutIndices.assign(indices.begin(), indices.end());
        } else {
            Cut(indices, begin, end);
        }
        for (Vertex& vertex : cut)
            vertex.uv.y = (vertex.uv.y * rows - static_cast<float>(band.top)) / static_cast<float>(band.height);
        if (!cut.empty()) Add(&texture, band.texture, cut, cutIndices, blend);
    }
}

void Canvas::Add(Texture* texture, SDL_Texture* band, std::span<const Vertex> vertices, std::span<const int> indices,
                 Blend blend) {
    vec2 low = vertices[0].at, high = low;
    for (const Vertex& vertex : vertices) {
        low = glm::min(low, vertex.at);
        high = glm::max(high, vertex.at);
    }
    if (high.x < 0 || high.y < 0 || low.x > size_.x || low.y > size_.y) return;

    Piece& piece = PieceFor(texture, band, premultiplies_ ? Blend::Over : blend, low, high);
    const int base = static_cast<int>(piece.vertices.size());
    piece.vertices.insert(piece.vertices.end(), vertices.begin(), vertices.end());
    if (!texture || premultiplies_) {
        const std::size_t first = piece.indices.size();
        piece.indices.resize(first + indices.size());
        for (std::size_t i = 0; i < indices.size(); ++i) piece.indices[first + i] = base + indices[i];
        return;
    }
    const auto side = static_cast<float>(std::max(texture->Width(), texture->Height()));
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
        AddInParts(piece, {base + indices[i], base + indices[i + 1], base + indices[i + 2]}, side);
}

void Canvas::AddInParts(Piece& piece, const std::array<int, 3>& corners, float side) {
    const auto corner = [&](int i) { return piece.vertices[corners[i % 3]]; };
    const vec2 one = corner(1).at - corner(0).at, other = corner(2).at - corner(0).at;
    const bool isSmall = std::abs(one.x * other.y - one.y * other.x) * side < LARGEST_TRIANGLE;
    if (isSmall || IsHalfABox(corner(0), corner(1), corner(2))) {
        piece.indices.insert(piece.indices.end(), corners.begin(), corners.end());
        return;
    }
    const int middle = static_cast<int>(piece.vertices.size());
    for (int i = 0; i < 3; ++i) {
        const Vertex a = corner(i), b = corner(i + 1);
        const std::uint32_t color = (a.color & b.color) + ((a.color ^ b.color) >> 1 & 0x7f7f7f7f);
        piece.vertices.push_back({(a.at + b.at) / 2.0f, color, (a.uv + b.uv) / 2.0f});
    }
    for (int i = 0; i < 3; ++i) AddInParts(piece, {corners[i], middle + i, middle + (i + 2) % 3}, side);
    AddInParts(piece, {middle, middle + 1, middle + 2}, side);
}

void Canvas::Quad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& area, std::uint32_t color,
                  Blend blend) {
    // SDL's software renderer copies upright rectangles and ignores fractions of pixels. That would leave gaps between
    // neighbours.
    std::array<vec2, 4> places = corners;
    const bool isCopied = !premultiplies_ && corners[0].y == corners[1].y && corners[0].x == corners[3].x;
    if (isCopied)
        for (vec2& place : places) place = Snapped(place);
    const vec2 size = texture ? vec2(texture->Width(), texture->Height()) : vec2(1);
    const vec2 low = vec2(area.x, area.y) / size, high = low + vec2(area.width, area.height) / size;
    const std::array<Vertex, 4> vertices{{{places[0], color, low},
                                          {places[1], color, {high.x, low.y}},
                                          {places[2], color, high},
                                          {places[3], color, {low.x, high.y}}}};
    Triangles(texture, vertices, QUAD, blend);
}

void Canvas::Flush() {
    SDL_Renderer* renderer = Renderer::Get();
    for (std::size_t i = 0; i < count_; ++i) {
        const Piece& piece = pieces_[i];
        const SDL_BlendMode mode = premultiplies_              ? Over()
                                   : piece.blend == Blend::Add ? SDL_BLENDMODE_ADD
                                                               : SDL_BLENDMODE_BLEND;
        SDL_Texture* texture = piece.band ? piece.band : piece.texture ? piece.texture->Handle() : nullptr;
        if (texture)
            SDL_SetTextureBlendMode(texture, mode);
        else
            SDL_SetRenderDrawBlendMode(renderer, mode);
        const Vertex* vertices = piece.vertices.data();
        SDL_RenderGeometryRaw(renderer, texture, &vertices->at.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&vertices->color), sizeof(Vertex), &vertices->uv.x,
                              sizeof(Vertex), static_cast<int>(piece.vertices.size()), piece.indices.data(),
                              static_cast<int>(piece.indices.size()), sizeof(int));
        ++sent_;
    }
    count_ = 0;
}
