#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/data/Space.h"

class Texture;
struct SDL_Texture;

/// A corner of a triangle: its position on the canvas, its tint, and its position in the texture, from (0, 0) in the
/// upper left to (1, 1) in the lower right corner.
struct Vertex {
    vec2 position;
    std::uint32_t color;
    vec2 uv;
};

enum class Blend : std::uint8_t { Over, Add };

/// Collects tinted, textured triangles, and sends them to the renderer in as few draw calls as possible. Textures must
/// therefore exist until the end of the frame. Positions are screen pixels from the lower left corner, y up, like those
/// of touches and cameras.
class Canvas {
public:
    /// Converts a colour to the format of `Vertex::color`.
    static std::uint32_t Pack(const Color& color);

    /// Limits drawing to an area. `std::nullopt` removes the limit. A new limit replaces the old one.
    void Clip(std::optional<Rect> limit);

    /// Draws triangles. If `texture` is null, they are filled with their tint.
    void DrawTriangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                       Blend blend = Blend::Over);
    /// Draws a part of a texture between four corners: upper left, upper right, lower right, lower left. `textureArea`
    /// is that part in pixels of the texture, y down.
    void DrawQuad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& textureArea, std::uint32_t color,
                  Blend blend = Blend::Over);

    /// Rounds a point to whole real pixels of the window, so that a picture that begins there is not blurred.
    vec2 SnapToPixel(vec2 point) const;
    /// Returns how many draw calls have been made since `StartDrawing`.
    int DrawCallCount() const { return drawCallCount_; }

private:
    friend class Painter;
    // A batch is one draw call. It remembers which cells of the screen it covers. New triangles can join an earlier
    // batch if no later batch covers the same cells.
    static constexpr int COLUMNS = 64, ROWS = 32;
    using Cells = std::array<std::uint64_t, ROWS>;
    struct Batch {
        Texture* texture = nullptr;
        SDL_Texture* bandTexture = nullptr;  // the band to draw, if the texture is split into several
        Blend blend = Blend::Over;
        Cells coveredCells{};
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };

    /// Prepares the canvas for a camera or the overlay. `pixelDensity` is the number of target pixels per screen pixel.
    void StartDrawing(int width, int height, float pixelDensity);
    /// Sets the part of the screen that the camera draws to. Nothing is drawn outside of it, whatever `Clip` says.
    void SetDrawingArea(const Rect& area);
    /// Sends all collected triangles to the renderer.
    void SendBatches();
    Batch& FindOrAddBatch(Texture* texture, SDL_Texture* bandTexture, Blend blend, vec2 minCorner, vec2 maxCorner);
    /// Adds triangles whose corners have been converted to pixels of the target. `bandTexture` is null if the texture
    /// is not split into bands.
    void AddToBatch(Texture* texture, SDL_Texture* bandTexture, std::span<const Vertex> vertices,
                    std::span<const int> indices, Blend blend);
    /// Adds the triangles of `DrawTriangles` to the bands of a large texture, cut at the borders of the bands.
    void AddToBands(Texture& texture, SDL_Texture* firstBand, std::span<const int> indices, Blend blend);
    /// Adds a triangle, split into parts that are small enough for SDL's software renderer.
    void AddSplitTriangle(Batch& batch, const std::array<int, 3>& corners, float longerTextureSide);
    void ApplyClip();

    std::vector<Batch> batches_;
    std::size_t batchCount_ = 0;
    std::optional<Rect> clip_;
    Rect drawingArea_;
    float pixelDensity_ = 1;
    vec2 targetSize_{1};  // of the target, in pixels
    bool usesPremultipliedAlpha_ = true;
    int drawCallCount_ = 0;
};
