#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/draw/Drawable.h"

class Texture;

/// A line through points of its object's space, as wide everywhere, however near the camera is. Change its values and
/// points as you like: the next picture shows them.
class VectorLine : public Drawable {
public:
    /// A line on an object of its own.
    static VectorLine* Create(std::string name, Object* parent = nullptr);

    std::vector<vec3> points;
    /// In pixels of the design, of which a screen is 768 high.
    float width = 1;
    Color color;
    /// A picture by its path; its upper edge is the line's left side. None: the line is plain.
    std::string texture;
    /// 0 shows the picture once for every piece between two points; 1 repeats it along the line in its own shape, 2
    /// twice as long.
    float textureScale = 0;
    /// Closes the corners between the pieces.
    bool welded = true;
    /// Only the points from the first to the last of these are joined; -1 is the last there is.
    int firstShown = 0;
    int lastShown = -1;
    DESCRIBE(VectorLine, (Drawable), points, width, color, texture, textureScale, welded, firstShown, lastShown)

    /// An oval on the ground; its last point is its first.
    void MakeEllipse(vec3 center, float radiusX, float radiusZ, int count);

    void Draw(Canvas& canvas, const View& view) override;

private:
    struct Piece;
    void DrawPlain(Canvas& canvas, const Piece& piece, float half) const;
    void DrawPictures(Canvas& canvas, const Piece& piece, float half, float walked) const;

    std::shared_ptr<Texture> loaded_;
    std::string loadedFrom_;
    std::vector<vec2> places_;  // on the screen; kept for the next picture
};
