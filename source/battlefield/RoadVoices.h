#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// Plays a sound from beside the road now and then, while the summoner walks and no enemy is active.
class RoadVoices : public Behaviour {
public:
    void OnFrame() override;

private:
    std::vector<std::string> cues;  // played in turn
    DESCRIBE(RoadVoices, (), cues)

    std::size_t heard = 0;
    float silence = 0;  // seconds
};
