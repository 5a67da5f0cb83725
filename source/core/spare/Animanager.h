#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// Lets developers try out animations: shows a button for each clip in `anims`, which plays the clip on the figure.
class Animanager : public Behaviour {
public:
    struct Anim {
        std::string Name;
        float speed = 0;  // factor for the clip's own speed; 0 means the same as 1
        DESCRIBE(Anim, (), Name, speed)
    };

    void OnStarted() override;

private:
    void OnOverlay();

    bool testAnimation = false;
    std::vector<Anim> anims;
    DESCRIBE(Animanager, (), testAnimation, anims)
};
