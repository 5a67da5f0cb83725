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
    vec2 at;
    std::uint32_t color;
    vec2 uv;
};

enum class Blend : std::uint8_t { Over, Add };

/// Collects tinted, textured triangles and sends them to the renderer in as few draw calls as possible. Textures must
/// therefore exist until the end of the frame. Positions are screen pixels from the lower left corner, y up, like those
/// of touches and cameras.
class Canvas {
public:
    /// Converts a colour to the format of `Vertex::color`.
    static std::uint32_t Pack(const Color& color);

    /// Limits drawing to an area. `std::nullopt` removes the limit. A new limit replaces the old one.
    void Clip(std::optional<Rect> limit);

    /// Draws triangles. If `texture` is null, they are filled with their tint.
    void Triangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                   Blend blend = Blend::Over);
    /// Draws a part of a texture between four corners: upper left, upper right, lower right, lower left. `area` is that
    /// part in pixels of the texture, y down.
    void Quad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& area, std::uint32_t color,
              Blend blend = Blend::Over);

    /// Rounds a point to whole real pixels, so that a picture that begins there is not blurred.
    vec2 Snapped(vec2 point) const;
    /// Returns how many draw calls have been made since `Begin`.
    int Pieces() const { return sent_; }

private:
    friend class Painter;
    // A piece is one draw call. It notes which cells of the screen it covers. New triangles can join an earlier piece
    // if they touch no cell of the pieces after it.
    static constexpr int COLUMNS = 64, ROWS = 32;
    using Cells = std::array<std::uint64_t, ROWS>;
    struct Piece {
        Texture* texture = nullptr;
        SDL_Texture* band = nullptr;  // the band to draw, if the texture is split into several
        Blend blend = Blend::Over;
        Cells cells{};
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };

    /// Starts a new picture. `density` is the number of target pixels per screen pixel.
    void Begin(int width, int height, float density);
    /// Sets the camera's part of the screen. Nothing is drawn outside of it, whatever `Clip` says.
    void Frame(const Rect& frame);
    void Flush();
    Piece& PieceFor(Texture* texture, SDL_Texture* band, Blend blend, vec2 low, vec2 high);
    /// Adds triangles whose corners have been converted to pixels of the target.
    void Add(Texture* texture, SDL_Texture* band, std::span<const Vertex> vertices, std::span<const int> indices,
             Blend blend);
    /// Adds the triangles of `Triangles` to the bands of a large texture, cut at the borders of the bands.
    void AddToBands(Texture& texture, SDL_Texture* first, std::span<const int> indices, Blend blend);
    /// Adds a triangle, split into parts that are small enough for SDL's software renderer.
    void AddInParts(Piece& piece, const std::array<int, 3>& corners, float side);
    void SetClip();

    std::vector<Piece> pieces_;
    std::size_t count_ = 0;
    std::optional<Rect> clip_;
    Rect frame_;
    float density_ = 1;
    vec2 size_{1};  // of the target, in pixels
    bool premultiplies_ = true;
    int sent_ = 0;
};
