#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// Everybody who lives in the world, for those who keep the world going.
struct Population {
    std::vector<Object*> roots;
    std::vector<Behaviour*> behaviours;  // the older first
    std::vector<Behaviour*> framers;     // those with a frame step
    std::vector<Behaviour*> newcomers;   // on, but not started
    std::vector<Object*> dyingObjects;
    std::vector<Behaviour*> dyingBehaviours;
    std::string nextScene;  // comes when the frame ends and the old one has gone
    std::uint32_t births = 0;
    std::uint64_t frameSteps = 0;  // how often the frame steps have begun

    static Population& Now() {
        static auto* population = new Population;
        return *population;
    }
};

void ReportFailedStep(const Behaviour& behaviour, std::string_view step, const char* reason);

/// Runs a step of a behaviour; an error ends the step and is logged with its object.
template <class Step>
void RunStep(Behaviour& behaviour, std::string_view name, Step step) {
    try {
        step();
    } catch (const std::exception& error) {
        ReportFailedStep(behaviour, name, error.what());
    }
}
