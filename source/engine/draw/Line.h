#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/draw/Drawable.h"

class Texture;

/// A line through points, which are in its object's coordinates. Its width on the screen does not depend on the camera.
/// Changes of its members are visible in the next picture.
class VectorLine : public Drawable {
public:
    /// Creates an object with a line.
    static VectorLine* Create(std::string name, Object* parent = nullptr);

    std::vector<vec3> points;
    /// In pixels of a screen that is 768 high.
    float width = 1;
    Color color;
    /// The path of a picture to draw along the line. Its upper edge lies on the left side of the line. If empty, the
    /// line has only its colour.
    std::string texture;
    /// 0 stretches the picture over each segment. 1 repeats it along the line in its own proportions, 2 does so with
    /// twice its length.
    float textureScale = 0;
    /// Closes the gaps at the corners between two segments.
    bool welded = true;
    /// The part of the line that is drawn: the indices of its first and last point. -1 means the last of all points.
    int firstShown = 0;
    int lastShown = -1;
    DESCRIBE(VectorLine, (Drawable), points, width, color, texture, textureScale, welded, firstShown, lastShown)

    /// Replaces the points by an ellipse on the ground with `count` points. The last point is equal to the first.
    void MakeEllipse(vec3 center, float radiusX, float radiusZ, int count);

    void Draw(Canvas& canvas, const View& view) override;

private:
    struct Segment;
    void DrawColored(Canvas& canvas, const Segment& segment, float halfWidth) const;
    void DrawTextured(Canvas& canvas, const Segment& segment, float halfWidth, float distanceFromStart) const;

    std::shared_ptr<Texture> loadedTexture_;
    std::string loadedPath_;
    std::vector<vec2> screenPoints_;  // a member to avoid allocations
};
