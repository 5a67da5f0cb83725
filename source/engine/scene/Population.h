#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// All objects and behaviours that exist. Only the engine itself uses this.
struct Population {
    std::vector<Object*> roots;
    std::vector<Behaviour*> behaviours;             // oldest first
    std::vector<Behaviour*> behavioursWithOnFrame;  // those that override `OnFrame`
    std::vector<Behaviour*> behavioursToStart;      // those that are on, but whose `OnStarted` has not run yet
    std::vector<Object*> destroyedObjects;
    std::vector<Behaviour*> destroyedBehaviours;
    std::string nextScene;                 // loaded at the end of the frame, after the old scene has been destroyed
    std::uint32_t lastCreationNumber = 0;  // counts the behaviours, to tell older ones from newer ones
    std::uint64_t onFramePass = 0;         // how often World::CallOnFrame has run

    static Population& Current() {
        static auto* population = new Population;
        return *population;
    }
};

void ReportFailedStep(const Behaviour& behaviour, std::string_view step, const char* reason);

/// Runs a step of a behaviour. If the step throws, the error is logged with the path of the object.
template <class Step>
void RunStep(Behaviour& behaviour, std::string_view name, Step step) {
    try {
        step();
    } catch (const std::exception& error) {
        ReportFailedStep(behaviour, name, error.what());
    }
}
