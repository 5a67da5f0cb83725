#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/draw/Drawable.h"

class Texture;

/// A line through several points. Its width on the screen does not depend on the camera.
class VectorLine : public Drawable {
public:
    /// Creates an object with a line.
    static VectorLine* Create(std::string name, Object* parent = nullptr);

    /// The points of the line, in the coordinates of its object.
    std::vector<vec3> points;
    /// The width in pixels on a screen that is 768 pixels high. On larger screens the line is wider.
    float width = 1;
    Color color;
    /// The path of a picture to draw along the line. The upper edge of the picture lies on the left, seen in the
    /// direction from the first point to the last. If the path is empty, the line has only its colour.
    std::string texture;
    /// How the picture is drawn along the line. With 0, it is stretched from each point to the next. With a higher
    /// value, it is repeated along the line: 1 keeps its proportions, and 2 makes each repetition twice as long.
    float textureScale = 0;
    /// Whether the gaps at the corners of the line are closed.
    bool welded = true;
    /// The index of the first point that is drawn.
    int firstShown = 0;
    /// The index of the last point that is drawn. -1 draws the line to its end.
    int lastShown = -1;
    DESCRIBE(VectorLine, (Drawable), points, width, color, texture, textureScale, welded, firstShown, lastShown)

    /// Replaces the points by an ellipse on the ground with `count` points. The last point is equal to the first.
    void MakeEllipse(vec3 center, float radiusX, float radiusZ, int count);

    void Draw(Canvas& canvas, const View& view) override;

private:
    struct Segment;
    void DrawColored(Canvas& canvas, const Segment& segment, float halfWidth) const;
    void DrawTextured(Canvas& canvas, const Segment& segment, float halfWidth, float distanceFromStart) const;

    std::shared_ptr<Texture> loadedTexture_;  // null if `texture` is empty or there is no such file
    std::string loadedPath_;                  // the value of `texture` when `loadedTexture_` was loaded
    std::vector<vec2> screenPoints_;          // `points` on the screen; only a member to avoid allocations
};
