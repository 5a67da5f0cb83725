#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/draw/Drawable.h"

class Texture;

/// A line through points of its object's space. Its width on the screen does not depend on the camera. Changes of its
/// members are visible in the next picture.
class VectorLine : public Drawable {
public:
    /// Creates an object with a line.
    static VectorLine* Create(std::string name, Object* parent = nullptr);

    std::vector<vec3> points;
    /// In pixels of a screen that is 768 high.
    float width = 1;
    Color color;
    /// The path of a picture whose upper edge is the line's left side. If empty, the line is plain.
    std::string texture;
    /// 0 stretches the picture over each piece between two points. 1 repeats it along the line in its own proportions,
    /// 2 repeats it twice as long.
    float textureScale = 0;
    /// Closes the gaps at the corners between two pieces.
    bool welded = true;
    /// The indices of the first and last point that are joined; -1 is the last point.
    int firstShown = 0;
    int lastShown = -1;
    DESCRIBE(VectorLine, (Drawable), points, width, color, texture, textureScale, welded, firstShown, lastShown)

    /// Replaces the points by an ellipse on the ground. Its last point is equal to its first.
    void MakeEllipse(vec3 center, float radiusX, float radiusZ, int count);

    void Draw(Canvas& canvas, const View& view) override;

private:
    struct Piece;
    void DrawPlain(Canvas& canvas, const Piece& piece, float half) const;
    void DrawPictures(Canvas& canvas, const Piece& piece, float half, float walked) const;

    std::shared_ptr<Texture> loaded_;
    std::string loadedFrom_;
    std::vector<vec2> places_;  // on the screen; a member to avoid allocations
};
