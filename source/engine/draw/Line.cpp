#include "engine/draw/Line.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(VectorLine);

namespace {
/// Limits the length of welded corners, which would be spikes at sharp angles.
constexpr float MIN_CORNER_COSINE = 0.35f;
constexpr float MAX_GAP_OF_CLOSED_LINE = 0.01f;  // pixels between the first and the last point
constexpr float MIN_QUAD_LENGTH = 0.01f;         // pixels; less could be lost by rounding, and the loop would never end

vec2 LeftNormal(vec2 from, vec2 to) {
    const vec2 direction = to - from;
    const float length = glm::length(direction);
    return length > 0 ? vec2(-direction.y, direction.x) / length : vec2(0);
}

/// Returns the offset from the middle of the line to its left edge, where two segments meet. This is for a line that is
/// 2 pixels wide.
vec2 CornerOffset(vec2 previousNormal, vec2 nextNormal) {
    const vec2 sum = previousNormal + nextNormal;
    const float length = glm::length(sum);
    if (length < 1e-4f) return nextNormal;
    const vec2 averageNormal = sum / length;
    return averageNormal / std::max(glm::dot(averageNormal, nextNormal), MIN_CORNER_COSINE);
}
}  // namespace

VectorLine* VectorLine::Create(std::string name, Object* parent) {
    return Object::Create(std::move(name), parent)->Add<VectorLine>();
}

/// Replaces the points by an ellipse on the ground. The last of the `count` points is equal to the first.
void VectorLine::MakeEllipse(vec3 center, float radiusX, float radiusZ, int count) {
    points.clear();
    for (int i = 0; i < count; ++i) {
        const float angle = glm::two_pi<float>() * static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1));
        points.push_back(center + vec3(radiusX * std::sin(angle), 0, radiusZ * std::cos(angle)));
    }
    if (!points.empty()) points.back() = points.front();  // without the rounding errors
}

/// The line between two neighbouring points. The offsets lead from its ends to the left edge, for a line that is 2
/// pixels wide.
struct VectorLine::Segment {
    vec2 start, end, startOffset, endOffset;
    vec2 PointAt(float fraction) const { return glm::mix(start, end, fraction); }
    vec2 EdgeOffsetAt(float fraction) const { return glm::mix(startOffset, endOffset, fraction); }
};

/// Draws the line segment by segment, from the point `firstShown` to the point `lastShown`, or to the end if that is
/// negative. If the line is `welded`, neighbouring segments meet at a slanted edge without a gap.
void VectorLine::Draw(Canvas& canvas, const View& view) {
    const int lastPoint = static_cast<int>(points.size()) - 1;
    const int first = std::max(firstShown, 0), last = lastShown < 0 ? lastPoint : std::min(lastShown, lastPoint);
    if (last <= first || color.a <= 0) return;
    if (texture != loadedPath_) {
        loadedPath_ = texture;
        loadedTexture_ = texture.empty() ? nullptr : Texture::Load(texture);
    }
    // `width` is meant for a screen of the height DESIGN_HEIGHT. On larger screens the line is wider.
    const float halfWidth = width / 2 * static_cast<float>(Screen::Height()) / Screen::DESIGN_HEIGHT;

    screenPoints_.clear();
    for (int i = first; i <= last; ++i) screenPoints_.push_back(view.ProjectPoint(object->PointToWorld(points[i])));
    const std::size_t segmentCount = screenPoints_.size() - 1;
    const bool isClosed =
        segmentCount > 2 && glm::distance(screenPoints_.front(), screenPoints_.back()) < MAX_GAP_OF_CLOSED_LINE;
    const auto normalOf = [&](std::size_t segmentIndex) {
        return LeftNormal(screenPoints_[segmentIndex], screenPoints_[segmentIndex + 1]);
    };
    float distanceFromStart = 0;
    for (std::size_t i = 0; i < segmentCount; ++i) {
        const vec2 normal = normalOf(i);
        if (normal == vec2(0)) continue;  // both ends are at the same point
        // Both ends are at right angles to the segment, until they are welded below.
        Segment segment{screenPoints_[i], screenPoints_[i + 1], normal, normal};
        const bool isFirst = i == 0, isLast = i + 1 == segmentCount;
        if (welded && (!isFirst || isClosed))
            segment.startOffset = CornerOffset(normalOf(isFirst ? segmentCount - 1 : i - 1), normal);
        if (welded && (!isLast || isClosed)) segment.endOffset = CornerOffset(normalOf(isLast ? 0 : i + 1), normal);
        if (loadedTexture_)
            DrawTextured(canvas, segment, halfWidth, distanceFromStart);
        else
            DrawColored(canvas, segment, halfWidth);
        distanceFromStart += glm::distance(segment.start, segment.end);
    }
}

/// Draws a segment in the colour of the line. Its left and right edge fade out over one pixel, so that slanting lines
/// look smooth.
void VectorLine::DrawColored(Canvas& canvas, const Segment& segment, float halfWidth) const {
    const std::uint32_t lineColor = Canvas::Pack(color),
                        transparentColor = Canvas::Pack({color.r, color.g, color.b, 0});
    // The line begins to fade at the inner distance from its middle, and is transparent at the outer distance.
    const float innerDistance = std::max(halfWidth - 0.5f, 0.0f), outerDistance = halfWidth + 0.5f;

    // The vertices 0 to 3 lie side by side at the start of the segment, from left to right. The vertices 4 to 7 lie in
    // the same order at its end.
    std::array<Vertex, 8> vertices;
    for (const int segmentEnd : {0, 1}) {
        const vec2 middle = segment.PointAt(segmentEnd);
        const vec2 leftPerPixel = segment.EdgeOffsetAt(segmentEnd);  // the offset for a distance of 1 pixel to the left
        const int first = segmentEnd * 4;
        vertices[first] = {middle + leftPerPixel * outerDistance, transparentColor, {}};
        vertices[first + 1] = {middle + leftPerPixel * innerDistance, lineColor, {}};
        vertices[first + 2] = {middle - leftPerPixel * innerDistance, lineColor, {}};
        vertices[first + 3] = {middle - leftPerPixel * outerDistance, transparentColor, {}};
    }

    // Each line of this list is a strip along the segment. A strip consists of two triangles, and each triangle of
    // three vertices.
    static constexpr std::array<int, 18> TRIANGLE_CORNERS{
        0, 1, 5, 0, 5, 4,  // the left edge, which fades out
        1, 2, 6, 1, 6, 5,  // the line between the edges
        2, 3, 7, 2, 7, 6   // the right edge, which fades out
    };
    canvas.DrawTriangles(/*texture=*/nullptr, vertices, TRIANGLE_CORNERS);
}

/// Draws the texture along one segment of the line. `distanceFromStart` is the length of the line before this segment.
/// All lengths are in pixels of the screen.
void VectorLine::DrawTextured(Canvas& canvas, const Segment& segment, float halfWidth, float distanceFromStart) const {
    const vec2 textureSize(loadedTexture_->Width(), loadedTexture_->Height());
    const float segmentLength = glm::distance(segment.start, segment.end), lineWidth = 2 * halfWidth;
    // The texture is either repeated along the whole line, or stretched over each segment. The texture is always drawn
    // as high as the line is wide.
    const bool isRepeated = textureScale > 0;
    const float repeatLength = isRepeated ? lineWidth * textureSize.x / textureSize.y * textureScale : segmentLength;

    // Draw one quad after the other, each with one repetition of the texture. The first repetition may have begun on
    // the previous segment. Example: the texture is repeated every 100 pixels, and 130 pixels of the line lie before
    // this segment. Then 30 pixels of the repetition are drawn already, and the first quad shows the other 70.
    for (float quadStart = 0; quadStart < segmentLength;) {
        const float drawnAlready = isRepeated ? std::fmod(distanceFromStart + quadStart, repeatLength) : 0;
        const float notDrawnYet = std::max(repeatLength - drawnAlready, MIN_QUAD_LENGTH);  // never 0, so the loop ends
        const float quadEnd = std::min(segmentLength, quadStart + notDrawnYet);

        // The part of the texture that the quad shows, in pixels of the texture.
        const Rect textureArea{drawnAlready / repeatLength * textureSize.x, 0,
                               (quadEnd - quadStart) / repeatLength * textureSize.x, textureSize.y};

        // The upper edge of the texture lies on the left edge of the line, and the lower edge on the right one.
        const float startFraction = quadStart / segmentLength, endFraction = quadEnd / segmentLength;
        const vec2 startMiddle = segment.PointAt(startFraction), endMiddle = segment.PointAt(endFraction);
        const vec2 startToLeftEdge = segment.EdgeOffsetAt(startFraction) * halfWidth,
                   endToLeftEdge = segment.EdgeOffsetAt(endFraction) * halfWidth;
        canvas.DrawQuad(loadedTexture_.get(),
                        {startMiddle + startToLeftEdge, endMiddle + endToLeftEdge, endMiddle - endToLeftEdge,
                         startMiddle - startToLeftEdge},
                        textureArea, Canvas::Pack(color));
        quadStart = quadEnd;
    }
}
