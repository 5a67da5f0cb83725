#pragma once

#include <vector>

#include "engine/Engine.h"

/// Belongs to a mark on the ground, such as a ring, that warns of an attack. Shows a sign above each player character
/// that stands in the marked area, because a crowd can hide the mark itself.
class DangerMarks : public Behaviour {
public:
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool IsInDangerArea(vec3 position) const;

    // The marked area: a circle or a cone.
    float radius = 0;    // radius of the circle, or length of the cone, in the object's own scale
    float widening = 0;  // half the width of the cone's wide end, divided by the cone's length; 0 for a circle
    std::vector<Ref<Object>> signs;
    DESCRIBE(DangerMarks, (), radius, widening)
};
