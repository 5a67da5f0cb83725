#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// For developers: shows a button for every clip of a figure that is to be tried out.
class Animanager : public Behaviour {
public:
    struct Anim {
        std::string Name;
        float speed = 0;  // in times of the clip's own; 0 is the same as 1
        DESCRIBE(Anim, (), Name, speed)
    };

    void OnStarted() override;

private:
    void OnOverlay();

    bool testAnimation = false;
    std::vector<Anim> anims;
    DESCRIBE(Animanager, (), testAnimation, anims)
};
