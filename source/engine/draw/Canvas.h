#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/data/Space.h"

class Texture;
struct SDL_Texture;

/// A corner of a triangle: its place on the canvas, its tint, and its place in the picture from (0, 0), upper left, to
/// (1, 1), lower right.
struct Vertex {
    vec2 at;
    std::uint32_t color;
    vec2 uv;
};

enum class Blend : std::uint8_t { Over, Add };

/// Takes tinted, textured triangles and hands them on in as few pieces as it can, so textures must last until the frame
/// is over. Places are screen pixels as fingers and cameras count them: from the lower left corner, y up.
class Canvas {
public:
    /// A tint as the corners carry it.
    static std::uint32_t Pack(const Color& color);

    /// From here on nothing is drawn outside; none takes the limit away. Limits do not add up.
    void Clip(std::optional<Rect> limit);

    /// Without a texture the triangles are plain.
    void Triangles(Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                   Blend blend = Blend::Over);
    /// Corners: upper left, upper right, lower right, lower left. `area` is the part of the texture in its pixels, y
    /// down.
    void Quad(Texture* texture, const std::array<vec2, 4>& corners, const Rect& area, std::uint32_t color,
              Blend blend = Blend::Over);

    /// The nearest point that does not blur what begins there.
    vec2 Snapped(vec2 point) const;
    /// How many pieces went to the renderer for this picture.
    int Pieces() const { return sent_; }

private:
    friend class Painter;
    // Which cells of the picture a piece covers. What touches no cell of the later pieces may join an earlier one.
    static constexpr int COLUMNS = 64, ROWS = 32;
    using Cells = std::array<std::uint64_t, ROWS>;
    struct Piece {
        Texture* texture = nullptr;
        SDL_Texture* band = nullptr;  // of a large one
        Blend blend = Blend::Over;
        Cells cells{};
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };

    /// `density`: how many pixels of the target a screen pixel takes.
    void Begin(int width, int height, float density);
    /// What the clipping adds up with: the camera's part of the screen.
    void Frame(const Rect& frame);
    void Flush();
    Piece& PieceFor(Texture* texture, SDL_Texture* band, Blend blend, vec2 low, vec2 high);
    /// Adds triangles whose corners are in their places on the target.
    void Add(Texture* texture, SDL_Texture* band, std::span<const Vertex> vertices, std::span<const int> indices,
             Blend blend);
    /// Adds what was placed to the bands of a large texture: each draws what it has.
    void AddToBands(Texture& texture, SDL_Texture* first, std::span<const int> indices, Blend blend);
    /// Adds a triangle in as many parts as SDL can draw in memory.
    void AddInParts(Piece& piece, const std::array<int, 3>& corners, float side);
    void SetClip();

    std::vector<Piece> pieces_;
    std::size_t count_ = 0;
    std::optional<Rect> clip_;
    Rect frame_;
    float density_ = 1;
    vec2 size_{1};  // of the target
    bool premultiplies_ = true;
    int sent_ = 0;
};
