#include <cmath>
#include <glm/gtc/constants.hpp>

#include "core/Helper.h"

namespace Helper {

namespace {
constexpr float SAME_PLACE = 0.00001f;

vec3 Direction(vec3 way) {
    const float length = glm::length(way);
    return length > SAME_PLACE ? way / length : vec3(0);
}
float FullTurn(float degrees) {
    const float turned = std::fmod(degrees, 360.0f);
    return turned < 0 ? turned + 360 : turned;
}
float Known(float value) { return std::isnan(value) ? 0 : value; }
}  // namespace

void reposX(Object* value, float x) { value->Position({x, value->Position().y, value->Position().z}); }
void reposY(Object* value, float y) { value->Position({value->Position().x, y, value->Position().z}); }
void reposZ(Object* value, float z) { value->Position({value->Position().x, value->Position().y, z}); }
void reposLocalX(Object* value, float x) {
    value->LocalPosition({x, value->LocalPosition().y, value->LocalPosition().z});
}
void reposLocalY(Object* value, float y) {
    value->LocalPosition({value->LocalPosition().x, y, value->LocalPosition().z});
}
void reposLocalZ(Object* value, float z) {
    value->LocalPosition({value->LocalPosition().x, value->LocalPosition().y, z});
}
vec3 addPosZ(const Object* value, float zAdd) { return value->Position() + vec3(0, 0, zAdd); }

void rescale(Object* value, vec3 scale) { value->LocalScale(scale); }
void rescaleX(Object* value, float x) { value->LocalScale({Known(x), value->LocalScale().y, value->LocalScale().z}); }
void rescaleY(Object* value, float y) { value->LocalScale({value->LocalScale().x, Known(y), value->LocalScale().z}); }

void rerotateX(Object* value, float degrees) {
    const vec3 angles = value->EulerAngles();
    value->EulerAngles({degrees, angles.y, angles.z});
}
void rerotateY(Object* value, float degrees) {
    const vec3 angles = value->EulerAngles();
    value->EulerAngles({angles.x, degrees, angles.z});
}
void rerotateZ(Object* value, float degrees) {
    const vec3 angles = value->EulerAngles();
    value->EulerAngles({angles.x, angles.y, degrees});
}

// ---- directions

vec3 DirectionXZ(vec3 startPos, vec3 endPos) { return Direction(yZeroed(endPos - startPos)); }

int ViewDirectionXZ(vec3 callerPos, vec3 targetPos) { return DirectionXZ(callerPos, targetPos).x < 0 ? -1 : 1; }
int ViewDirectionXZ(vec3 callerPos, vec3 targetPos, float offset) {
    const float x = DirectionXZ(callerPos, targetPos).x;
    return x < -offset ? -1 : x > offset ? 1 : 0;
}
int ViewDirectionXZUp(vec3 callerPos, vec3 targetPos) { return DirectionXZ(callerPos, targetPos).z < 0 ? -1 : 1; }

vec3 LookEulerAngle(vec3 value, vec3 caller) {
    const vec3 look = Direction(value - caller);
    return {FullTurn(glm::degrees(std::asin(-look.y))), FullTurn(glm::degrees(std::atan2(look.x, look.z))), 0};
}
vec3 LookEulerAngle(const Object* value, const Object* caller) {
    return LookEulerAngle(value->Position(), caller->Position());
}

std::vector<vec3> CirclePositions(vec3 value, int posAmt, float radius) {
    std::vector<vec3> positions;
    for (int i = 0; i < posAmt; ++i) {
        const float angle = glm::radians(360.0f / posAmt * i);
        const float sine = std::sin(angle), cosine = std::cos(angle);
        positions.push_back(value + radius * vec3(sine - cosine, 0, sine + cosine));
    }
    positions.push_back(positions.front());
    return positions;
}

}  // namespace Helper
