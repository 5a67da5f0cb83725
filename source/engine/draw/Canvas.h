#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/data/Space.h"

class Texture;
struct SDL_Texture;

/// A corner of a triangle.
struct Vertex {
    vec2 position;        // for `Canvas::DrawTriangles`: in screen pixels from the lower left corner of the screen
    std::uint32_t color;  // multiplies the colours of the texture; made by `Canvas::Pack`
    vec2 uv;              // in the texture: (0, 0) is its upper left corner, (1, 1) the lower right one
};

/// `Over` covers what is behind a picture, `Add` adds the light of the picture to it.
enum class Blend : std::uint8_t { Over, Add };

/// Draws triangles with colours and textures. First collects them, so that few draw calls are needed. Textures must
/// exist until the current camera has drawn everything. Positions are in screen pixels from the lower left corner of
/// the screen.
class Canvas {
public:
    /// Converts a colour to the format of `Vertex::color`.
    static std::uint32_t Pack(const Color& color);

    /// Limits drawing to an area, in screen pixels from the lower left corner of the screen. A new limit replaces the
    /// old one. `std::nullopt` removes the limit.
    void Clip(std::optional<Rect> limit);

    /// Draws triangles. `indices` contains three numbers for each triangle: the indices of its corners in `vertices`.
    /// If `texture` is null, the triangles are filled with the colours of their corners.
    void DrawTriangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                       Blend blend = Blend::Over);
    /// Draws the part `textureArea` of a texture between four corners: upper left, upper right, lower right, lower
    /// left. `textureArea` is in pixels from the upper left corner of the texture.
    void DrawQuad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& textureArea, std::uint32_t color,
                  Blend blend = Blend::Over);

    /// Moves a point to the nearest corner of a pixel of the window, so that a picture that begins there is not
    /// blurred.
    vec2 SnapToPixel(vec2 point) const;
    /// Returns how many draw calls the current camera has needed.
    int DrawCallCount() const { return drawCallCount_; }

private:
    friend class Painter;
    static constexpr int COLUMNS = 64, ROWS = 32;
    /// Marks the area of the screen in which the triangles of a batch lie, in a grid of 64 columns and 32 rows. Each
    /// number is a row of the grid, and each bit of the number is a column.
    using Cells = std::array<std::uint64_t, ROWS>;
    /// Triangles that are drawn with one draw call. New triangles with the same texture can join a batch, unless a
    /// later batch draws to the same part of the screen.
    struct Batch {
        Texture* texture = nullptr;
        SDL_Texture* bandTexture = nullptr;  // if the texture is split into horizontal bands: the band to draw
        Blend blend = Blend::Over;
        Cells coveredCells{};
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };

    /// Prepares the canvas for the next camera. `width` and `height` are the size of the game's picture, in pixels of
    /// the window or screenshot. `pixelDensity` is the factor that converts the game's screen pixels to these pixels.
    void StartDrawing(int width, int height, float pixelDensity);
    /// Sets the part of the screen that the camera draws to. `Clip` can only make it smaller.
    void SetDrawingArea(const Rect& area);
    /// Sends all collected triangles to the renderer.
    void SendBatches();
    /// Returns a batch that new triangles can join, and adds one if necessary. The triangles lie between `minCorner`
    /// and `maxCorner`, in pixels of the window or screenshot from its upper left corner. `bandTexture` is null if the
    /// texture is not split into horizontal bands.
    Batch& FindOrAddBatch(Texture* texture, SDL_Texture* bandTexture, Blend blend, vec2 minCorner, vec2 maxCorner);
    /// Adds triangles to a batch, which is drawn with one call. The positions of `vertices` are in pixels of the window
    /// or screenshot, from its upper left corner. `bandTexture` is null if the texture is not split into horizontal
    /// bands.
    void AddToBatch(Texture* texture, SDL_Texture* bandTexture, std::span<const Vertex> vertices,
                    std::span<const int> indices, Blend blend);
    /// Adds triangles with a large texture, which is split into horizontal bands. Cuts the triangles where a band ends.
    /// The corners of the triangles are in the global list `targetVertices`, and `indices` are indices into this list.
    void AddToBands(Texture& texture, SDL_Texture* firstBand, std::span<const int> indices, Blend blend);
    /// Adds a triangle to a batch. Splits the triangle if it is too large for SDL's software renderer. `corners` are
    /// indices into the vertices of the batch. `longerTextureSide` is the width or height of the texture in pixels,
    /// whichever is larger.
    void AddSplitTriangle(Batch& batch, const std::array<int, 3>& corners, float longerTextureSide);
    /// Makes the renderer draw only inside the drawing area and the limit of `Clip`.
    void ApplyClip();

    std::vector<Batch> batches_;  // the first `batchCount_` are in use; the others are kept to avoid allocations
    std::size_t batchCount_ = 0;
    std::optional<Rect> clip_;
    Rect drawingArea_;
    float pixelDensity_ = 1;
    vec2 targetSize_{1};  // the size of the game's picture, in pixels of the window or screenshot
    bool usesPremultipliedAlpha_ = true;
    int drawCallCount_ = 0;
};
