#pragma once

#include <vector>

#include "engine/Engine.h"

/// Belongs to a picture on the ground that tells where a blow will come. Below a crowd nobody sees it, so whoever of
/// the player's stands there has a sign over the head.
class DangerMarks : public Behaviour {
public:
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool Reaches(vec3 place) const;

    // Both grow with the object.
    float radius = 0;
    float widening = 0;  // of a cone that looks ahead, to each side; 0: all around
    std::vector<Ref<Object>> signs;
    DESCRIBE(DangerMarks, (), radius, widening)
};
