#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

/// Plays a sound from beside the road now and then, while the summoner walks and no enemy is active.
class RoadVoices : public Behaviour {
public:
    void OnFrame() override;

private:
    std::vector<std::string> cues;  // names of the sounds, which are played in turn
    DESCRIBE(RoadVoices, (), cues)

    std::size_t playedCount = 0;  // number of sounds that have been played
    float quietSeconds = 0;       // seconds of undisturbed walking since the last sound
};
