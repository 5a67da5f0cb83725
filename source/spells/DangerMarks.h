#pragma once

#include <vector>

#include "engine/Engine.h"

/// Shows a sign above each player character that stands in a marked danger area, because a crowd can hide the mark on
/// the ground.
class DangerMarks : public Behaviour {
public:
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool IsInDangerArea(vec3 position) const;

    // Both scale with the object.
    float radius = 0;
    float widening = 0;  // for a cone: half its width at a distance of 1 from its tip; 0 for a circle
    std::vector<Ref<Object>> signs;
    DESCRIBE(DangerMarks, (), radius, widening)
};
