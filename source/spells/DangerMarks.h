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
    float radius = 0;    // radius of the circle, or length of the cone, before the object is scaled
    float widening = 0;  // 0 for a circle; for a cone, half of its greatest width divided by its length
    std::vector<Ref<Object>> signs;
    DESCRIBE(DangerMarks, (), radius, widening)
};
