#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// What lives beside the road: now and then one hears it, as long as the summoner walks and nobody is near.
class RoadVoices : public Behaviour {
public:
    void OnFrame() override;

private:
    std::vector<std::string> cues;  // in turn
    DESCRIBE(RoadVoices, (), cues)

    std::size_t heard = 0;
    float silence = 0;  // seconds
};
