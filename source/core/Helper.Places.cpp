/*
 * Sets single coordinates, scales and angles of objects, and calculates directions and points on
 * the ground, where y is the height. The setters for one axis read the other two values from the
 * object and write all three back. The direction functions build on `Normalized`, which turns a
 * vector of almost no length into zero, so that equal positions do not lead to a division by 0.
 */
#include <cmath>
#include <glm/gtc/constants.hpp>

#include "core/Helper.h"

namespace Helper {

namespace {
constexpr float MIN_DIRECTION_LENGTH = 0.00001f;  // shorter vectors count as 0

vec3 Normalized(vec3 vector) {
    const float length = glm::length(vector);
    return length > MIN_DIRECTION_LENGTH ? vector / length : vec3(0);
}
// Brings an angle into the range from 0 to 360. `std::fmod` keeps the sign of its first argument,
// so a negative rest needs another turn: -450 becomes -90 and then 270.
float WrapDegrees(float degrees) {
    const float wrapped = std::fmod(degrees, 360.0f);
    return wrapped < 0 ? wrapped + 360 : wrapped;
}
// A NaN, such as the result of 0.0f / 0.0f, would otherwise end up in the object's scale. Only the
// setters for one axis use this; `rescale` passes its vector on as it is.
float ZeroIfNan(float value) { return std::isnan(value) ? 0 : value; }
}  // namespace

void reposX(Object* object, float x) { object->Position({x, object->Position().y, object->Position().z}); }
void reposY(Object* object, float y) { object->Position({object->Position().x, y, object->Position().z}); }
void reposZ(Object* object, float z) { object->Position({object->Position().x, object->Position().y, z}); }
void reposLocalX(Object* object, float x) {
    object->LocalPosition({x, object->LocalPosition().y, object->LocalPosition().z});
}
void reposLocalY(Object* object, float y) {
    object->LocalPosition({object->LocalPosition().x, y, object->LocalPosition().z});
}
void reposLocalZ(Object* object, float z) {
    object->LocalPosition({object->LocalPosition().x, object->LocalPosition().y, z});
}
/// Returns the object's position with `addedZ` added to its z. The object does not move.
vec3 addPosZ(const Object* object, float addedZ) { return object->Position() + vec3(0, 0, addedZ); }

void rescale(Object* target, vec3 scale) { target->LocalScale(scale); }
void rescaleX(Object* target, float x) {
    target->LocalScale({ZeroIfNan(x), target->LocalScale().y, target->LocalScale().z});
}
void rescaleY(Object* target, float y) {
    target->LocalScale({target->LocalScale().x, ZeroIfNan(y), target->LocalScale().z});
}

void rerotateX(Object* object, float degrees) {
    const vec3 angles = object->EulerAngles();
    object->EulerAngles({degrees, angles.y, angles.z});
}
void rerotateY(Object* object, float degrees) {
    const vec3 angles = object->EulerAngles();
    object->EulerAngles({angles.x, degrees, angles.z});
}
void rerotateZ(Object* object, float degrees) {
    const vec3 angles = object->EulerAngles();
    object->EulerAngles({angles.x, angles.y, degrees});
}

// ---- directions

vec3 DirectionXZ(vec3 startPos, vec3 endPos) { return Normalized(yZeroed(endPos - startPos)); }

// Heights do not count. If both positions are the same or one is straight above the other on the
// screen, x is 0 and the result is 1.
int ViewDirectionXZ(vec3 from, vec3 to) { return DirectionXZ(from, to).x < 0 ? -1 : 1; }
int ViewDirectionXZ(vec3 from, vec3 to, float threshold) {
    // This is the sideways share of the distance, not the distance itself: for a target 3 to the
    // right and 4 up the screen, it is 3 / 5 = 0.6.
    const float x = DirectionXZ(from, to).x;
    return x < -threshold ? -1 : x > threshold ? 1 : 0;
}
int ViewDirectionXZUp(vec3 from, vec3 to) { return DirectionXZ(from, to).z < 0 ? -1 : 1; }

// The angles are the pitch around x and the heading around y; the roll is 0. A target at (1, 0, 0)
// seen from (0, 0, 0) gives a heading of 90, and one at (0, 1, 1) gives a pitch of -45, which is
// wrapped to 315. Equal positions give (0, 0, 0).
vec3 LookEulerAngle(vec3 target, vec3 viewer) {
    const vec3 direction = Normalized(target - viewer);
    return {WrapDegrees(glm::degrees(std::asin(-direction.y))),
            WrapDegrees(glm::degrees(std::atan2(direction.x, direction.z))), 0};
}
vec3 LookEulerAngle(const Object* target, const Object* viewer) {
    return LookEulerAngle(target->Position(), viewer->Position());
}

/// Returns points on a circle, clockwise from the upper left. The first point is repeated at the end, so that a line
/// through all points is closed.
///
/// Example: for 4 points around (0, 0, 0) and a `firstPointOffset` of 10, the points are (-10, 0, 10), (10, 0, 10),
/// (10, 0, -10), (-10, 0, -10) and again (-10, 0, 10).
std::vector<vec3> CirclePositions(vec3 centre, int pointCount, float firstPointOffset) {
    std::vector<vec3> positions;
    for (int i = 0; i < pointCount; ++i) {
        const float angle = glm::radians(360.0f / pointCount * i);
        const float sine = std::sin(angle), cosine = std::cos(angle);
        // Its length is the square root of 2, which is why the radius is 1.41 times
        // `firstPointOffset`. For the second of 4 points, the angle is 90 degrees, the sine 1 and
        // the cosine 0, which gives (1, 0, 1).
        const vec3 direction(sine - cosine, 0, sine + cosine);  // the vector (-1, 0, 1), turned clockwise by `angle`
        positions.push_back(centre + firstPointOffset * direction);
    }
    positions.push_back(positions.front());
    return positions;
}

}  // namespace Helper
