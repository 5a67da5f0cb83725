#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// For developers: shows a button for each clip in `anims`, which plays the clip on the figure.
class Animanager : public Behaviour {
public:
    struct Anim {
        std::string Name;
        float speed = 0;  // a factor for the clip's own speed; 0 means 1
        DESCRIBE(Anim, (), Name, speed)
    };

    void OnStarted() override;

private:
    void OnOverlay();

    bool testAnimation = false;
    std::vector<Anim> anims;
    DESCRIBE(Animanager, (), testAnimation, anims)
};
