#include "engine/draw/Canvas.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/draw/Bands.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"

namespace {
constexpr std::size_t MAX_WAITING_BATCHES = 64;  // batches wait to be sent, so that later triangles can join them

constexpr std::array<int, 6> QUAD_INDICES{0, 1, 2, 0, 2, 3};

// SDL's software renderer fails on large triangles of large textures, because its numbers overflow. This is the limit
// for twice the triangle's area in pixels, times the texture's longer side.
constexpr float SOFTWARE_TRIANGLE_LIMIT = 1 << 28;

// Global variables, to avoid allocations.
std::vector<Vertex> targetVertices;  // the corners of the triangles to draw, in real pixels
std::vector<Vertex> bandVertices;    // the corners of their parts that lie on one horizontal band of the texture
std::vector<int> bandIndices;

/// Multiplies the red, green and blue of a colour by its alpha.
std::uint32_t PremultipliedColor(std::uint32_t color, Blend blend) {
    const std::uint32_t alpha = color >> 24;
    std::uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8) result |= ((color >> shift & 255) * alpha + 127) / 255 << shift;
    // With premultiplied colours, blending with alpha 0 adds the light.
    return blend == Blend::Add ? result : result | alpha << 24;
}

/// `DrawQuad` divides a rectangle into two triangles, from the upper left to the lower right corner. Returns whether a
/// triangle is such a half of an upright rectangle. `a` must be the upper left corner of the rectangle, and all corners
/// must have the same colour.
bool IsHalfOfRectangle(const Vertex& a, const Vertex& b, const Vertex& c) {
    const bool hasOneColor = a.color == b.color && a.color == c.color;
    // x grows to the right, and y grows downwards. So the lower right corner has the highest x and y.
    const vec2 upperLeft = a.position, lowerRight = glm::max(b.position, c.position);
    const bool isCornerAUpperLeft = upperLeft.x < lowerRight.x && upperLeft.y < lowerRight.y;
    if (!hasOneColor || !isCornerAUpperLeft) return false;

    const vec2 upperRight(lowerRight.x, upperLeft.y), lowerLeft(upperLeft.x, lowerRight.y);
    const bool isUpperRightHalf = b.position == upperRight && c.position == lowerRight;
    const bool isLowerLeftHalf = b.position == lowerRight && c.position == lowerLeft;
    return isUpperRightHalf || isLowerLeftHalf;
}

/// Mixes two colours. `fraction` 0 gives the colour `a`, and 1 gives `b`.
std::uint32_t MixColors(std::uint32_t a, std::uint32_t b, float fraction) {
    if (a == b) return a;
    std::uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const auto from = static_cast<float>(a >> shift & 255), to = static_cast<float>(b >> shift & 255);
        mixed |= static_cast<std::uint32_t>(from + (to - from) * fraction + 0.5f) << shift;
    }
    return mixed;
}

/// Returns the point on a side of a triangle that shows the height `v` of the texture.
Vertex CrossingAtV(const Vertex& firstCorner, const Vertex& secondCorner, float v) {
    // Two triangles that share this side may name its corners in a different order. Always starting from the upper one
    // gives both exactly the same point, so that there is no gap between them.
    const auto& [upper, lower] = firstCorner.uv.y < secondCorner.uv.y ? std::tie(firstCorner, secondCorner)
                                                                      : std::tie(secondCorner, firstCorner);
    const float fraction = (v - upper.uv.y) / (lower.uv.y - upper.uv.y);
    return {upper.position + (lower.position - upper.position) * fraction,
            MixColors(upper.color, lower.color, fraction),
            {upper.uv.x + (lower.uv.x - upper.uv.x) * fraction, v}};
}

enum class KeptPart : std::uint8_t { Above, Below };

/// What remains of a triangle that is cut above and below. It has at most five corners.
struct Polygon {
    std::array<Vertex, 5> corners;
    int count = 0;

    /// Cuts the polygon along a horizontal line of the texture, and returns the part above or below. `v` is the height
    /// of the line: 0 at the upper edge of the texture, 1 at the lower edge.
    Polygon CutAtV(float v, KeptPart keptPart) const {
        Polygon kept;
        const auto isKept = [&](const Vertex& corner) {
            return keptPart == KeptPart::Below ? corner.uv.y >= v : corner.uv.y <= v;
        };
        for (int i = 0; i < count; ++i) {
            const Vertex &corner = corners[i], &next = corners[(i + 1) % count];
            const bool isSideCut = isKept(corner) != isKept(next);
            if (isKept(corner)) kept.corners[kept.count++] = corner;
            if (isSideCut) kept.corners[kept.count++] = CrossingAtV(corner, next, v);
        }
        return kept;
    }
};

/// Fills `bandVertices` and `bandIndices` with the parts of triangles that show one horizontal band of the texture. The
/// band lies between the heights `beginV` and `endV`. `indices` name the corners of the triangles in `targetVertices`.
void CutTrianglesToBand(std::span<const int> indices, float beginV, float endV) {
    bandVertices.clear();
    bandIndices.clear();
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Polygon triangle{
            {targetVertices[indices[i]], targetVertices[indices[i + 1]], targetVertices[indices[i + 2]]}, 3};
        // Keep what is below the upper edge of the band and above its lower edge.
        const Polygon polygon = triangle.CutAtV(beginV, KeptPart::Below).CutAtV(endV, KeptPart::Above);
        const int firstVertex = static_cast<int>(bandVertices.size());
        bandVertices.insert(bandVertices.end(), polygon.corners.begin(), polygon.corners.begin() + polygon.count);
        // The polygon becomes a fan of triangles around its first corner.
        for (int corner = 2; corner < polygon.count; ++corner)
            bandIndices.insert(bandIndices.end(), {firstVertex, firstVertex + corner - 1, firstVertex + corner});
    }
}

SDL_BlendMode PremultipliedBlendMode() {
    static const SDL_BlendMode blendMode =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    return blendMode;
}
}  // namespace

std::uint32_t Canvas::Pack(const Color& color) {
    const auto byte = [](float value) {
        return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f);
    };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

/// Prepares the canvas for the next camera, which at first may draw to the whole screen. `width` and `height` are in
/// real pixels; `pixelDensity` is the number of real pixels per screen pixel.
void Canvas::StartDrawing(int width, int height, float pixelDensity) {
    targetSize_ = {width, height};
    pixelDensity_ = pixelDensity;
    usesPremultipliedAlpha_ = Renderer::UsesPremultipliedAlpha();
    drawCallCount_ = 0;
    SetDrawingArea({0, 0, targetSize_.x / pixelDensity, targetSize_.y / pixelDensity});
}

void Canvas::SetDrawingArea(const Rect& area) {
    SendBatches();
    drawingArea_ = area;
    clip_.reset();
    ApplyClip();
}

void Canvas::Clip(std::optional<Rect> limit) {
    if (limit == clip_) return;
    SendBatches();
    clip_ = limit;
    ApplyClip();
}

/// Makes the renderer draw only inside the drawing area of the camera and, if there is one, the limit of `Clip`.
void Canvas::ApplyClip() {
    vec2 minCorner{drawingArea_.x, drawingArea_.y},
        maxCorner = minCorner + vec2(drawingArea_.width, drawingArea_.height);
    if (clip_) {
        minCorner = glm::max(minCorner, vec2(clip_->x, clip_->y));
        maxCorner = glm::min(maxCorner, vec2(clip_->x + clip_->width, clip_->y + clip_->height));
    }
    // Convert the game's screen pixels to real pixels of the window or screenshot. A small window has fewer of them.
    minCorner = glm::round(glm::clamp(minCorner * pixelDensity_, vec2(0), targetSize_));
    maxCorner = glm::round(glm::clamp(maxCorner * pixelDensity_, vec2(0), targetSize_));
    const vec2 clipSize = glm::max(maxCorner - minCorner, vec2(0));
    // SDL counts y from the top.
    const SDL_Rect clipRect{int(minCorner.x), int(targetSize_.y - minCorner.y - clipSize.y), int(clipSize.x),
                            int(clipSize.y)};
    SDL_RenderSetClipRect(Renderer::Get(), &clipRect);
}

vec2 Canvas::SnapToPixel(vec2 point) const { return glm::round(point * pixelDensity_) / pixelDensity_; }

/// Each batch of triangles is one draw call. Returns the latest batch with this texture and blending, so that new
/// triangles between the two corners can join it. Adds a new batch if a later one covers the same part of the screen:
/// otherwise the new triangles would be drawn too early, and lie behind that one.
Canvas::Batch& Canvas::FindOrAddBatch(Texture* texture, SDL_Texture* bandTexture, Blend blend, vec2 minCorner,
                                      vec2 maxCorner) {
    const vec2 cellSize = targetSize_ / vec2(COLUMNS, ROWS);
    const auto columnAt = [&](float x) { return std::clamp(int(x / cellSize.x), 0, COLUMNS - 1); };
    const auto rowAt = [&](float y) { return std::clamp(int(y / cellSize.y), 0, ROWS - 1); };
    const int firstRow = rowAt(minCorner.y), lastRow = rowAt(maxCorner.y);
    // One bit for each column between the corners.
    const std::uint64_t columnBits =
        (~0ull >> (COLUMNS - 1 - columnAt(maxCorner.x))) & (~0ull << columnAt(minCorner.x));
    const auto coversSameCells = [&](const Batch& batch) {
        std::uint64_t sharedCells = 0;
        for (int i = firstRow; i <= lastRow; ++i) sharedCells |= batch.coveredCells[i] & columnBits;
        return sharedCells != 0;
    };

    Batch* batch = nullptr;
    for (std::size_t i = batchCount_; i-- > 0 && !batch;) {  // from the latest to the oldest
        const bool hasSameTexture = batches_[i].texture == texture && batches_[i].bandTexture == bandTexture;
        if (hasSameTexture && batches_[i].blend == blend)
            batch = &batches_[i];
        else if (coversSameCells(batches_[i]))
            break;
    }
    if (!batch) {
        if (batchCount_ == MAX_WAITING_BATCHES) SendBatches();
        if (batchCount_ == batches_.size()) batches_.emplace_back();
        batch = &batches_[batchCount_++];
        batch->texture = texture;
        batch->bandTexture = bandTexture;
        batch->blend = blend;
        batch->coveredCells = {};
        batch->vertices.clear();
        batch->indices.clear();
    }
    for (int i = firstRow; i <= lastRow; ++i) batch->coveredCells[i] |= columnBits;
    return *batch;
}

/// Collects triangles, which are sent to the renderer later. `vertices` are in the game's screen pixels, and y counts
/// up. The renderer needs real pixels of the window or screenshot, and y counts down.
void Canvas::DrawTriangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                           Blend blend) {
    if (vertices.empty()) return;
    // A large texture is split into horizontal bands, each with an SDL texture of its own.
    SDL_Texture* firstBand = texture ? texture->RequestSdlTexture() : nullptr;
    const bool isTextureMissing = texture && !firstBand;  // still loading, or broken
    if (isTextureMissing) return;
    targetVertices.clear();  // a global variable at the top of this file; `AddToBands` reads it, too
    // Most triangles have the same colour at all corners. So a colour is converted only if the last corner had another.
    std::uint32_t lastColor = 0, targetColor = 0;
    for (const Vertex& vertex : vertices) {
        if (vertex.color != lastColor) {
            lastColor = vertex.color;
            targetColor = usesPremultipliedAlpha_ ? PremultipliedColor(lastColor, blend) : lastColor;
        }
        const vec2 targetPosition(vertex.position.x * pixelDensity_, targetSize_.y - vertex.position.y * pixelDensity_);
        // SDL refuses positions that lie outside of the texture, even if only by a rounding error.
        const vec2 uvInTexture = glm::clamp(vertex.uv, vec2(0), vec2(1));
        targetVertices.push_back({targetPosition, targetColor, uvInTexture});
    }
    if (!firstBand || Bands::HasSingleBand(firstBand))
        AddToBatch(texture, /*bandTexture=*/nullptr, targetVertices, indices, blend);
    else
        AddToBands(*texture, firstBand, indices, blend);
}

/// Adds triangles whose texture is so large that it is split into horizontal bands. Each band is a texture of its own,
/// so the triangles are cut where one band ends and the next one begins. The corners of the triangles are in the global
/// list `targetVertices`. The parts on the current band are in the global lists `bandVertices` and `bandIndices`.
void Canvas::AddToBands(Texture& texture, SDL_Texture* firstBand, std::span<const int> indices, Blend blend) {
    const auto pictureHeight = static_cast<float>(texture.Height());  // of all bands together, in rows
    const auto [topVertex, bottomVertex] =
        std::ranges::minmax(targetVertices, {}, [](const Vertex& vertex) { return vertex.uv.y; });

    // The triangles show the part of the picture from `shownBegin` to `shownEnd`: 0 is the upper edge of the picture,
    // and 1 its lower edge. A part without height could lie exactly between two bands, and neither would be drawn. So
    // the part is at least half a row high.
    const float halfRow = 0.5f / pictureHeight;
    const float shownBegin = std::min(topVertex.uv.y, 1 - halfRow);  // leaves half a row above the lower edge
    const float shownEnd = std::max(bottomVertex.uv.y, shownBegin + halfRow);

    for (Bands::Band band = Bands::FirstBand(firstBand); band.texture; band = Bands::NextBand(band)) {
        const float bandBegin = static_cast<float>(band.beginRow) / pictureHeight,
                    bandEnd = static_cast<float>(band.endRow) / pictureHeight;
        if (bandEnd <= shownBegin) continue;  // the triangles show only bands below this one
        if (bandBegin >= shownEnd) return;    // the triangles show only bands above this one

        const bool isWholePartInBand = bandBegin <= shownBegin && bandEnd >= shownEnd;
        if (isWholePartInBand) {
            bandVertices = targetVertices;
            bandIndices.assign(indices.begin(), indices.end());
        } else {
            CutTrianglesToBand(indices, bandBegin, bandEnd);
        }

        // So far, `uv.y` is a height in the whole picture. Convert it to a height in the texture of this band.
        for (Vertex& vertex : bandVertices) {
            const float rowInPicture = vertex.uv.y * pictureHeight;
            const float rowInBandTexture = rowInPicture - static_cast<float>(band.textureBeginRow);
            vertex.uv.y = rowInBandTexture / static_cast<float>(band.textureHeight);
        }
        if (!bandVertices.empty()) AddToBatch(&texture, band.texture, bandVertices, bandIndices, blend);
    }
}

/// Adds triangles to a batch, which is drawn with one call. Leaves them out if they lie outside of the screen.
/// Some textures are split into horizontal bands. For these, `bandTexture` is the band to draw. Otherwise it is null.
void Canvas::AddToBatch(Texture* texture, SDL_Texture* bandTexture, std::span<const Vertex> vertices,
                        std::span<const int> indices, Blend blend) {
    vec2 minCorner = vertices[0].position, maxCorner = minCorner;
    for (const Vertex& vertex : vertices) {
        minCorner = glm::min(minCorner, vertex.position);
        maxCorner = glm::max(maxCorner, vertex.position);
    }
    const bool isBesideScreen = maxCorner.x < 0 || minCorner.x > targetSize_.x,
               isAboveOrBelowScreen = maxCorner.y < 0 || minCorner.y > targetSize_.y;
    if (isBesideScreen || isAboveOrBelowScreen) return;

    // Premultiplied colours already contain `blend`, so `Over` and `Add` can share a batch.
    const Blend batchBlend = usesPremultipliedAlpha_ ? Blend::Over : blend;
    // An older batch can be used only if no later batch draws in the same area. So the corners are needed.
    Batch& batch = FindOrAddBatch(texture, bandTexture, batchBlend, minCorner, maxCorner);
    const int firstVertex = static_cast<int>(batch.vertices.size());
    batch.vertices.insert(batch.vertices.end(), vertices.begin(), vertices.end());

    // SDL's software renderer, the only one without premultiplied alpha, fails on large triangles with a texture.
    const bool canDrawLargeTriangles = !texture || usesPremultipliedAlpha_;
    if (canDrawLargeTriangles) {
        const std::size_t firstIndex = batch.indices.size();
        batch.indices.resize(firstIndex + indices.size());
        for (std::size_t i = 0; i < indices.size(); ++i) batch.indices[firstIndex + i] = firstVertex + indices[i];
        return;
    }
    const auto longerTextureSide = static_cast<float>(std::max(texture->Width(), texture->Height()));
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
        AddSplitTriangle(batch, {firstVertex + indices[i], firstVertex + indices[i + 1], firstVertex + indices[i + 2]},
                         longerTextureSide);
}

/// Adds a triangle that SDL's software renderer will draw. This renderer fails on large triangles with a texture. So a
/// large triangle is divided into four, and these are divided again until they are small enough. `corners` are indices
/// into the vertices of the batch.
void Canvas::AddSplitTriangle(Batch& batch, const std::array<int, 3>& corners, float longerTextureSide) {
    const Vertex a = batch.vertices[corners[0]], b = batch.vertices[corners[1]], c = batch.vertices[corners[2]];

    // When SDL draws the triangle, it multiplies twice the triangle's area by positions in the texture. The largest
    // possible position is the longer side of the texture. If this product is too large, the calculation overflows.
    const vec2 ab = b.position - a.position, ac = c.position - a.position;
    const float doubledArea = std::abs(ab.x * ac.y - ab.y * ac.x);
    const float largestProduct = doubledArea * longerTextureSide;
    const bool isSmallEnough = largestProduct < SOFTWARE_TRIANGLE_LIMIT;
    // Halves of upright rectangles may have any size, because SDL copies such rectangles as a whole.
    if (isSmallEnough || IsHalfOfRectangle(a, b, c)) {
        batch.indices.insert(batch.indices.end(), corners.begin(), corners.end());
        return;
    }

    // Adds the vertex in the middle between two corners, and returns its index.
    const auto addMidpoint = [&batch](const Vertex& from, const Vertex& to) {
        std::uint32_t averageColor = 0;
        for (int shift = 0; shift < 32; shift += 8)  // red, green, blue and alpha take 8 bits each
            averageColor |= ((from.color >> shift & 255) + (to.color >> shift & 255)) / 2 << shift;
        batch.vertices.push_back({(from.position + to.position) / 2.0f, averageColor, (from.uv + to.uv) / 2.0f});
        return static_cast<int>(batch.vertices.size()) - 1;
    };
    const int middleOfAB = addMidpoint(a, b);
    const int middleOfBC = addMidpoint(b, c);
    const int middleOfCA = addMidpoint(c, a);

    // Add a triangle at each corner, and one between the three midpoints.
    AddSplitTriangle(batch, {corners[0], middleOfAB, middleOfCA}, longerTextureSide);
    AddSplitTriangle(batch, {corners[1], middleOfBC, middleOfAB}, longerTextureSide);
    AddSplitTriangle(batch, {corners[2], middleOfCA, middleOfBC}, longerTextureSide);
    AddSplitTriangle(batch, {middleOfAB, middleOfBC, middleOfCA}, longerTextureSide);
}

/// Draws the part `textureArea` of a texture between four corners: upper left, upper right, lower right, lower left.
void Canvas::DrawQuad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& textureArea,
                      std::uint32_t color, Blend blend) {
    std::array<vec2, 4> drawnCorners = corners;
    const bool isUpright = corners[0].y == corners[1].y && corners[0].x == corners[3].x;
    const bool isSoftwareRenderer = !usesPremultipliedAlpha_;  // the only one without premultiplied alpha
    // SDL's software renderer ignores fractions of pixels in upright rectangles. Rounding avoids gaps between them.
    if (isUpright && isSoftwareRenderer)
        for (vec2& corner : drawnCorners) corner = SnapToPixel(corner);
    const vec2 textureSize = texture ? vec2(texture->Width(), texture->Height()) : vec2(1);
    const vec2 minUv = vec2(textureArea.x, textureArea.y) / textureSize,
               maxUv = minUv + vec2(textureArea.width, textureArea.height) / textureSize;
    const std::array<Vertex, 4> vertices{{{drawnCorners[0], color, minUv},
                                          {drawnCorners[1], color, {maxUv.x, minUv.y}},
                                          {drawnCorners[2], color, maxUv},
                                          {drawnCorners[3], color, {minUv.x, maxUv.y}}}};
    DrawTriangles(texture, vertices, QUAD_INDICES, blend);
}

/// Sends the collected triangles to the renderer, with one draw call for each batch.
void Canvas::SendBatches() {
    SDL_Renderer* renderer = Renderer::Get();
    for (std::size_t i = 0; i < batchCount_; ++i) {
        const Batch& batch = batches_[i];
        const SDL_BlendMode blendMode = usesPremultipliedAlpha_     ? PremultipliedBlendMode()
                                        : batch.blend == Blend::Add ? SDL_BLENDMODE_ADD
                                                                    : SDL_BLENDMODE_BLEND;
        // A texture that is split into bands is drawn band by band.
        SDL_Texture* texture = batch.bandTexture ? batch.bandTexture
                               : batch.texture   ? batch.texture->RequestSdlTexture()
                                                 : nullptr;
        if (texture)
            SDL_SetTextureBlendMode(texture, blendMode);
        else
            SDL_SetRenderDrawBlendMode(renderer, blendMode);
        const Vertex* vertices = batch.vertices.data();
        SDL_RenderGeometryRaw(renderer, texture, &vertices->position.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&vertices->color), sizeof(Vertex), &vertices->uv.x,
                              sizeof(Vertex), static_cast<int>(batch.vertices.size()), batch.indices.data(),
                              static_cast<int>(batch.indices.size()), sizeof(int));
        ++drawCallCount_;
    }
    batchCount_ = 0;  // `batches_` keeps its elements, which are used again
}
